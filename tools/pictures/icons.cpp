// Icons on buttons: cream, flat, all drawn with the same round pen for one style. Tint them as needed.
#include "picture.h"

namespace pictures {
namespace {

// Fills cream shapes on a canvas of 96 by 96, with y growing upward. Line gives the thick round
// stroke that most of the simple signs are made of; finer ones pass a thinner width to Stroke or
// Arc. Angles of arcs are in degrees, counterclockwise from the right. Gaps are cut out of a shape
// before it is filled, as a later Fill can only add color.
constexpr float Pen = 11;
constexpr Vec2Int Size{96, 96};
constexpr Vec2 Middle{48, 48};

Shape Line(std::vector<Vec2> points) { return Stroke(std::move(points), Pen); }

const Picture up("icons/arrow_up", Size,
                 [](Brush& b) { b.Fill(Line({{48, 20}, {48, 74}}) | Line({{26, 52}, {48, 75}, {70, 52}}), Cream); });
// The up arrow mirrored about y = 48: each y becomes 96 - y.
const Picture down("icons/arrow_down", Size,
                   [](Brush& b) { b.Fill(Line({{48, 76}, {48, 22}}) | Line({{26, 44}, {48, 21}, {70, 44}}), Cream); });

const Picture pause("icons/pause", Size, [](Brush& b) {
  for (const float x : {24.f, 55.f}) b.Fill(Box({x, 20, 17, 56}, 6), Cream);
});
const Picture play("icons/play", Size, [](Brush& b) { b.Fill(Polygon({{35, 72}, {35, 24}, {72, 48}}, 7), Cream); });
const Picture back("icons/back", Size, [](Brush& b) { b.Fill(Line({{58, 74}, {32, 48}, {58, 22}}), Cream); });
const Picture close("icons/close", Size,
                    [](Brush& b) { b.Fill(Line({{27, 27}, {69, 69}}) | Line({{27, 69}, {69, 27}}), Cream); });
const Picture check("icons/check", Size, [](Brush& b) { b.Fill(Line({{22, 48}, {41, 29}, {75, 66}}), Cream); });

const Picture retry("icons/retry", Size, [](Brush& b) {
  // The gap is at the upper right; the arrowhead sits on the end at 65 degrees, near (59, 72), and
  // points clockwise.
  b.Fill(Arc(Middle, 26, 65, 355, Pen), Cream);
  b.Fill(Polygon({{56, 84}, {56, 58}, {75, 71}}, 3), Cream);
});

// Shared, so that the speaker stays in place when the sound is switched. It has to stand above the
// pictures that use it, because objects in a file are initialized in order.
const Shape Speaker = Polygon({{18, 39}, {18, 57}, {29, 57}, {45, 71}, {45, 25}, {29, 39}}, 4);
const Picture sound("icons/sound", Size, [](Brush& b) {
  b.Fill(Speaker, Cream);
  b.Fill(Arc({45, 48}, 17, -42, 42, 8) | Arc({45, 48}, 33, -42, 42, 8), Cream);
});
const Picture soundOff("icons/sound_off", Size, [](Brush& b) {
  b.Fill(Speaker, Cream);
  b.Fill(Stroke({{59, 38}, {79, 58}}, 8) | Stroke({{59, 58}, {79, 38}}, 8), Cream);
});

const Picture cart("icons/cart", Size, [](Brush& b) {
  b.Fill(Stroke({{12, 74}, {24, 74}, {35, 36}, {71, 36}}, 8), Cream);
  b.Fill(Polygon({{32, 64}, {80, 64}, {72, 46}, {37, 46}}, 4), Cream);
  b.Fill(Circle({41, 21}, 7.5f) | Circle({66, 21}, 7.5f), Cream);
});

const Picture gift("icons/gift", Size, [](Brush& b) {
  const Shape box = Box({20, 15, 56, 36}, 6) | Box({14, 49, 68, 16}, 5);
  // The upright band makes the ribbon; the flat one, from y = 46 to 50, parts the lid from the
  // box.
  b.Fill(box - Box({43.5f, 10, 9, 60}) - Box({10, 46, 76, 4}), Cream);
  // Filled separately, because the ribbon's cut reaches up to y = 70 and would nick the bow, which
  // starts lower.
  b.Fill(
      Ellipse({35, 74}, {13, 8}).Turned(-25, {35, 74}).Rim(6) | Ellipse({61, 74}, {13, 8}).Turned(25, {61, 74}).Rim(6),
      Cream);
});

const Picture pack("icons/pack", Size, [](Brush& b) {
  const Shape body = Box({22, 13, 52, 54}, 15) | Arc({48, 64}, 13, 0, 180, 8);
  b.Fill(body - Box({20, 42, 56, 5}) - Box({35, 22, 26, 13}, 4), Cream);
  // Added after the cut, so that the buckle bridges the slit under the flap.
  b.Fill(Box({42, 36, 12, 14}, 3), Cream);
});

// Leaves the game.
const Picture link("icons/link", Size, [](Brush& b) {
  // Without its upper right corner the frame leaves room for the arrow to pass out.
  b.Fill(Box({16, 16, 54, 54}, 13).Rim(9) - Box({46, 44, 40, 40}), Cream);
  b.Fill(Line({{45, 51}, {77, 79}}) | Line({{55, 80}, {78, 80}, {78, 57}}), Cream);
});
const Picture globe("icons/globe", Size, [](Brush& b) {
  const Shape ball = Circle(Middle, 32);
  b.Fill(ball.Rim(8), Cream);
  b.Inside(ball, [&] {
    b.Fill(Ellipse(Middle, {14, 32}).Rim(7), Cream);
    // Longer than the ball is wide, 12 to 84 against 16 to 80; the clip ends it exactly at the
    // outline.
    b.Fill(Stroke({{12, 48}, {84, 48}}, 7), Cream);
  });
});

const Picture hourglass("icons/hourglass", Size, [](Brush& b) {
  const Shape glass = Polygon({{32, 74}, {64, 74}, {52, 48}, {64, 22}, {32, 22}, {44, 48}}, 5);
  const Shape sand = Polygon({{40, 62}, {56, 62}, {48, 50}}, 2) | Polygon({{36, 24}, {60, 24}, {48, 38}}, 2);
  b.Fill(Stroke({{26, 80}, {70, 80}}, 9) | Stroke({{26, 16}, {70, 16}}, 9), Cream);
  b.Fill(glass.Rim(5) | sand, Cream);
});

const Picture question("icons/question", Size, [](Brush& b) {
  // The arc ends at -60 degrees, near (56, 46), where the line takes over.
  b.Fill(Arc({48, 61}, 17, 170, -60, Pen) | Line({{55, 46}, {48.5f, 39}, {48, 34}}), Cream);
  b.Fill(Circle({48, 16.5f}, 7), Cream);
});

}  // namespace
}  // namespace pictures
