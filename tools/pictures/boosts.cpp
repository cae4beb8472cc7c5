// Boosts, made in the workshop of brass and iron, each with one strong color.
#include "picture.h"
#include "wood_and_iron.h"

namespace pictures {
namespace {

const Color Brass = Mix(Amber, Lamp, 0.4f);
constexpr Look Polished{.round = 11, .light = 0.5f, .shade = 0.45f, .rim = 2.8f};

const Picture bomb("boosts/bomb", {96, 96}, [](Brush& b) {
  b.Solid(Stroke(Bend({52, 74}, {56, 88}, {72, 84}), 5), Mix(Lamp, Wood, 0.45f), {.round = 3, .rim = 1});
  b.Glow({74, 84}, 17, Lamp.WithAlpha(0.8f));
  b.Fill(Star({74, 84}, 9, 4, 6, 1), Cream);
  // The ellipse alone would run from y -8 to 84. The box cuts it off at 5 and 71, which leaves a
  // flat base and a flat top below the fuse.
  const Shape body = Ellipse({44, 38}, {35, 46}) & Box({9, 5, 70, 66}, 8);
  b.Solid(body, Ember, {.round = 20, .light = 0.4f, .shade = 0.5f, .rim = 3});
  b.Inside(body, [&] {
    for (const float y : {15.f, 59.f}) {
      // The bands dip in the middle, as if they ran around a round body. They reach from x 4 to
      // 84, past the body's 9 to 79, so that Inside trims their ends to its outline.
      b.Solid(Stroke(Bend({4, y + 2}, {44, y - 6}, {84, y + 2}), 8), Iron, Metal);
    }
  });
  b.Solid(Circle({44, 37}, 13), Cream, {.round = 5, .light = 0.1f, .shade = 0.25f, .rim = 1.4f});
  b.Fill(Melted(Circle({44, 34}, 6), Drop({44, 34}, 4.5f, {45, 46}, 0.6f), 3), Ember);
});

const Picture helmet("boosts/helmet", {96, 96}, [](Brush& b) {
  // The box keeps only the upper half of the ellipse, from y 27 to 76. The brim is drawn later and
  // lies over the cut.
  const Shape dome = Ellipse({46, 28}, {37, 48}) & Box({0, 27, 96, 60}, 3);
  b.Solid(dome, Moss, Polished);
  b.Inside(dome, [&] { b.Fill(Stroke(Bend({36, 20}, {31, 54}, {42, 78}), 7), Mix(Moss, Leaf, 0.7f)); });
  b.Solid(Drop({12, 27}, 6, {82, 25}, 7), Mix(Moss, Deep, 0.35f), {.round = 6, .light = 0.4f, .rim = 2});
  // Laid before the housing and the glass, or it would tint them too.
  b.Glow({72, 46}, 22, Lamp.WithAlpha(0.7f));
  b.Solid(Box({56, 33, 14, 27}, 5), Iron, Metal);
  b.Solid(Ellipse({71, 46}, {8, 13}), Mix(Cream, Lamp, 0.3f), {.round = 6, .shade = 0.15f, .rim = 2});
});

const Picture jet("boosts/jet", {96, 96}, [](Brush& b) {
  for (const float x : {31.f, 65.f}) {  // steam
    b.Fill(Drop({x, 21}, 9, {x, 6}, 3), Sky.WithAlpha(0.85f));
    b.Fill(Drop({x, 22}, 5, {x, 12}, 1.5f), Cream);
  }
  for (const float x : {31.f, 65.f}) {
    // Covers the upper end of the steam, and the tank, which starts at y 30, then hides the top of
    // the nozzle at 32. Another order would show the ends.
    b.Solid(Polygon({{x - 6, 32}, {x + 6, 32}, {x + 9, 22}, {x - 9, 22}}, 1), Iron, Metal);
    b.Solid(Box({x - 14, 30, 28, 56}, 14), Teal, Polished);
    b.Solid(Box({x - 14, 40, 28, 7}, 2), Brass, {.round = 3, .rim = 1.2f});
  }
  b.Solid(Box({38, 60, 20, 9}, 3), Iron, Metal);
  b.Solid(Circle({48, 64}, 12), Cream, {.round = 4, .light = 0.1f, .shade = 0.2f, .rim = 2.4f});
  b.Fill(Stroke({{48, 63}, {54, 69}}, 2.6f), Ember);  // the pressure gauge
  b.Fill(Circle({48, 63}, 2.4f), Ink);
});

// Drawn pointing up.
void DrawRocket(Brush& b, const Color& color, bool hasDrill, float degrees) {
  // Turns the shapes and not the finished picture, so that Solid still lights a turned rocket from
  // the upper left. Each part has to pass through here, or it stays behind when the others turn.
  const auto turn = [&](const Shape& shape) { return shape.Turned(degrees, b.Middle()); };
  b.Fill(turn(Drop({48, 22}, 10, {48, 5}, 2)), Amber);
  b.Fill(turn(Drop({48, 23}, 6, {48, 13}, 1.5f)), Cream);
  for (const float side : {-1.f, 1.f}) {
    // For side -1 the corners lie at x 36 and 21, for side 1 at 60 and 75. The inner edge is
    // hidden by the body, which spans 33 to 63 and is drawn next.
    b.Solid(turn(Polygon({{48 + side * 12, 46}, {48 + side * 27, 24}, {48 + side * 12, 27}}, 3)),
            Mix(color, Ink, 0.25f), {.round = 5, .rim = 2});
  }
  b.Solid(turn(Box({33, 24, 30, 44}, 9)), color, Polished);
  if (hasDrill) {
    const Shape drill = turn(Polygon({{33, 64}, {63, 64}, {48, 90}}, 2));
    b.Solid(drill, Mix(Mist, Cream, 0.2f), {.round = 8, .light = 0.5f, .shade = 0.5f, .rim = 2});
    b.Inside(drill, [&] {
      // Wider than the drill, whose outline trims the grooves.
      for (const float y : {64.f, 72.f, 80.f}) b.Fill(turn(Stroke({{30, y}, {66, y + 8}}, 2.4f)), Ink.WithAlpha(0.4f));
    });
  } else {
    b.Solid(turn(Drop({48, 66}, 15, {48, 88}, 3)), Mix(color, Cream, 0.55f), Polished);
  }
  b.Solid(turn(Circle({48, 50}, 8.5f)), Sky, {.round = 5, .light = 0.6f, .shade = 0.3f, .rim = 2.6f});
}
const Picture rocket("boosts/rocket", {96, 96}, [](Brush& b) { DrawRocket(b, Rose, false, -90); });
const Picture rocketUp("boosts/rocket_up", {96, 96}, [](Brush& b) { DrawRocket(b, Violet, false, 0); });
const Picture rocketDown("boosts/rocket_down", {96, 96}, [](Brush& b) { DrawRocket(b, Amber, true, 180); });

}  // namespace
}  // namespace pictures
