// Gates and clockworks, marks on the wall, and water. Parts tinted in the color of their channel are drawn in cream.
#include <cmath>

#include "engine/base/maths.h"
#include "picture.h"
#include "wood_and_iron.h"

namespace pictures {
namespace {

using engine::Clamp01;

// The pivot is just above the lower edge: 0.02 * 84 is 1.7 pixels for the clockwork, whose foot
// reaches down to y = 1.
constexpr More StandsOnFloor{.cut = {.pivot = {0.5f, 0.02f}, .pixelsPerUnit = Cell}};

// --- A gate slides out of one post into the other.

void DrawGatePost(Brush& b, const Rect& slot) {
  b.Solid(Box(b.Area(1), 9), Mix(Slate, Stone, 0.4f), {.round = 9, .grain = 0.08f, .shine = Mist});
  // The slot runs to the edges of the picture; the intersection trims its ends to the rounded
  // stone.
  b.Fill(Box(slot) & Box(b.Area(2), 8), Mix(Slate, Ink, 0.55f));
  // Comes after the slot, so that the iron covers its middle.
  b.Solid(Circle(b.Middle(), 30), Iron, {.round = 12, .light = 0.4f, .rim = 2, .shine = Mist});
  b.Fill(Circle(b.Middle(), 17), Mix(Iron, Ink, 0.6f));
  // At 45 degrees and quarter turns from there the nails sit on the ring between the radii 17 and
  // 30, away from the slot's directions.
  for (int i = 0; i < 4; ++i) DrawNail(b, b.Middle() + Vec2{23, 0}.Rotated(45 + 90 * static_cast<float>(i)), 2.4f);
}
const Picture gatePost("mechanics/gate_post", {96, 96}, [](Brush& b) { DrawGatePost(b, {33, 0, 30, 96}); });
const Picture lyingGatePost("mechanics/gate_post_lying", {96, 96}, [](Brush& b) { DrawGatePost(b, {0, 33, 96, 30}); });
// The iron bands are 30 pixels wide, as wide as the slot in the posts. They sit 39 pixels apart,
// with 8 left at either end, so the panel looks the same upside down.
const Picture gatePanel("mechanics/gate_panel", {34, 104}, [](Brush& b) {
  DrawPlank(b, {5, 2, 12, 100}, Mix(Wood, Amber, 0.25f), 2);
  DrawPlank(b, {17, 2, 12, 100}, Mix(Wood, Amber, 0.1f), 2);
  for (const float y : {8.f, 47.f, 86.f}) {
    b.Solid(Box({2, y, 30, 10}, 3), Iron, Metal);
    for (const float x : {8.f, 26.f}) DrawNail(b, {x, y + 5}, 1.8f);
  }
});

// --- A clockwork to wind up

void DrawWheel(Brush& b, Vec2 hub, const Color& color) {
  // Two bars through the hub make four spokes. They end 21 pixels out, below the ring from 17 to
  // 25 that is drawn next and hides their ends.
  for (int i = 0; i < 2; ++i)
    b.Solid(Box({hub.x - 21, hub.y - 3, 42, 6}, 2).Turned(45 + 90 * static_cast<float>(i), hub), Iron, Metal);
  // The ring alone takes the given color; spokes and hub stay iron.
  b.Solid(Circle(hub, 25).Rim(8), color, {.round = 5, .light = 0.4f, .rim = 1.6f});
  b.Solid(Circle(hub, 7), Iron, {.round = 6, .light = 0.6f, .rim = 1.2f, .shine = Mist});
}
void DrawClockFoot(Brush& b) {
  b.Solid(Box({39, 4, 18, 44}, 4), Mix(Wood, Deep, 0.1f), Timber);
  b.Solid(Polygon({{22, 4}, {74, 4}, {60, 17}, {36, 17}}, 3), Mix(Wood, Amber, 0.2f), Timber);
  // Covers the upper end of the post. Its centre is where the wheel's hub goes.
  b.Solid(Circle({48, 48}, 19), Mix(Iron, Deep, 0.2f), {.round = 10, .light = 0.4f, .rim = 2, .shine = Mist});
}
// Foot and wheel in one picture. The two pictures that follow hold them apart, and the wheel's hub
// belongs at {48, 48} of the foot's picture, about 46 pixels above its pivot.
const Picture clockwork(
    "mechanics/clockwork", {96, 84},
    [](Brush& b) {
      DrawClockFoot(b);
      DrawWheel(b, {48, 48}, Ember);
    },
    StandsOnFloor);
const Picture clockFoot("mechanics/clockwork_foot", {96, 84}, DrawClockFoot, StandsOnFloor);
const Picture clockWheel("mechanics/clockwork_wheel", {60, 60}, [](Brush& b) { DrawWheel(b, b.Middle(), Cream); });

// --- Chalk marks on the wall, where something happens

void Chalk(Brush& b, const Shape& lines) {
  // One seed for both uses below: the rim gets uneven by up to 1.6 pixels, and the opacity wavers
  // between 0.2 and 0.7 like chalk on a rough wall.
  const std::uint32_t seed = b.Seed();
  b.Fill(lines.Rough(1.6f, 5, seed),
         [seed](Vec2 at) { return Mix(Mist, Cream, 0.35f).WithAlpha(0.2f + 0.5f * Noise(at, 3.5f, seed)); });
}
const Picture markHand("marks/gesture", {64, 64}, [](Brush& b) {
  Shape hand = Circle({32, 22}, 13).Rim(3);
  // Four fingers, 22 degrees apart. A stroke starts 15 pixels from the palm's centre, and its
  // round end of radius 2 reaches back to the palm's rim at 13.
  for (const float turn : {-34.f, -12.f, 10.f, 32.f}) {
    const Vec2 way = Vec2{0, 1}.Rotated(turn);
    hand = hand | Stroke({Vec2{32, 22} + way * 15, Vec2{32, 22} + way * 33}, 4);
  }
  Chalk(b, hand | Stroke({{45, 18}, {55, 27}}, 4));
});
const Picture markSteps("marks/walk", {64, 64}, [](Brush& b) {
  Shape steps = Ellipse({15, 20}, {7, 5}).Turned(12, {15, 20});
  // Turned gets the centre of the ellipse, as it would otherwise swing around the picture's lower
  // left corner.
  for (const Vec2 at : {Vec2{32, 32}, Vec2{49, 22}}) steps = steps | Ellipse(at, {7, 5}).Turned(12, at);
  Chalk(b, steps | Stroke({{12, 50}, {52, 50}}, 3.5f) | Stroke({{42, 58}, {53, 50}, {42, 42}}, 3.5f));
});
const Picture markThought("marks/thought", {64, 64}, [](Brush& b) {
  // The circles are united before Rim is applied, so one outline runs around the cloud and none of
  // the circles shows inside it.
  const Shape cloud = Circle({24, 38}, 13) | Circle({40, 40}, 15) | Circle({32, 32}, 13);
  Chalk(b, cloud.Rim(3.5f) | Circle({20, 14}, 5).Rim(2.5f) | Circle({12, 6}, 2.6f));
});
const Picture markView("marks/view", {64, 64}, [](Brush& b) {
  // Two large circles overlap in a lens 24 pixels high, from y = 20 to 44, with its corners about
  // 25 pixels left and right of the middle.
  const Shape eye = Circle({32, 12}, 32) & Circle({32, 52}, 32);
  Chalk(b, eye.Rim(3.5f) | Circle({32, 32}, 7));
});
const Picture markCurtain("marks/curtain", {64, 64}, [](Brush& b) {
  const Shape left = Polygon({{9, 53}, {30, 53}, {24, 40}, {13, 28}, {17, 9}, {9, 9}}, 2);
  // The left side mirrored at x = 32, each x being 64 minus the other; change both together.
  const Shape right = Polygon({{55, 53}, {34, 53}, {40, 40}, {51, 28}, {47, 9}, {55, 9}}, 2);
  Chalk(b, left | right | Stroke({{4, 56}, {60, 56}}, 4));
});
const Picture markFrame("marks/frame", {64, 64}, [](Brush& b) {
  const Shape gaps = Box({22, 4, 20, 56}) | Box({2, 24, 60, 16});
  // The gaps remove the middle of the four sides and leave the corners. The circle is added
  // afterwards, since the gaps would remove it as well.
  Chalk(b, (Box({9, 11, 46, 42}, 3).Rim(4) - gaps) | Circle({32, 32}, 7));
});
const Picture markNight("marks/night", {64, 64}, [](Brush& b) {
  // Both dots lie in the bite of the moon, so they must be added after the subtraction.
  Chalk(b, (Circle({29, 31}, 21) - Circle({39, 38}, 18)) | Circle({46, 44}, 3.5f) | Circle({38, 34}, 2.5f));
});
const Picture markErrand("marks/errand", {64, 64}, [](Brush& b) {
  Chalk(b, Box({13, 12, 38, 32}, 3).Rim(3.5f) | Stroke({{13, 30}, {51, 30}}, 3) | Stroke({{32, 12}, {32, 44}}, 3) |
               Stroke({{32, 44}, {22, 54}}, 3) | Stroke({{32, 44}, {42, 54}}, 3));
});

// --- Water that runs down a wall: the pattern tiles in all directions.

const Picture water("mechanics/water", {96, 96},
                    [](Brush& b) {
                      b.Fill(Everywhere(), Mix(Sky, Teal, 0.45f).WithAlpha(0.26f));
                      for (int i = 0; i < 16; ++i) {
                        const Vec2 at{b.Chance(0, 96), b.Chance(0, 96)};
                        const float length = b.Chance(18, 46), width = b.Chance(2, 6);
                        const Color color = Mix(Sky, Cream, b.Chance(0.1f, 0.7f)).WithAlpha(b.Chance(0.25f, 0.6f));
                        // Repeats a streak one picture height below and above, so that what
                        // crosses the edge returns on the opposite side. One from y = 80 to 120
                        // also appears from -16 to 24. The random values are drawn before this
                        // loop, as the copies must be identical. Sideways, the wraps setting takes
                        // care of it.
                        for (const float shift : {-96.f, 0.f, 96.f}) {
                          b.Fill(Drop(at + Vec2{0, shift}, width / 2, at + Vec2{0, shift + length}, 0.6f), color);
                        }
                      }
                    },
                    {.wraps = true});
const Picture waterSide("mechanics/water_side", {32, 32}, [](Brush& b) {
  // Fades from 0.3 at the left edge to nothing at x = 30.
  b.Fill(Everywhere(), [](Vec2 at) { return Mix(Sky, Cream, 0.75f).WithAlpha(0.3f * Clamp01(1 - at.x / 30)); });
});

// --- The bubble over the character's head when it thinks

const Picture question("character/thought_question", {48, 48}, [](Brush& b) {
  // The arc runs counter-clockwise from lower right over the top to the left. It begins near
  // {28.5, 23.2}, where the stroke down to the dot takes over.
  b.Fill(Arc({24, 31}, 9, -60, 180, 6) | Stroke({{28, 23}, {24, 19}, {24, 16}}, 6) | Circle({24, 8}, 3.8f), Slate);
});
const Picture gem("character/thought_gem", {48, 48}, [](Brush& b) {
  b.Solid(Polygon({{24, 6}, {42, 27}, {34, 39}, {14, 39}, {6, 27}}, 1), Teal, {.round = 9, .light = 0.5f});
  b.Fill(Stroke({{8, 27}, {40, 27}}, 1.6f) | Stroke({{24, 8}, {17, 27}, {21, 38}}, 1.6f), Cream.WithAlpha(0.5f));
});
const Picture pick("character/thought_pick", {48, 48}, [](Brush& b) {
  b.Solid(Stroke({{12, 8}, {32, 32}}, 6), Mix(Wood, Amber, 0.3f), Timber);
  // Halfway the curve passes near {33, 34}, so the head covers the upper end of the handle.
  b.Solid(Stroke(Bend({14, 40}, {38, 40}, {41, 16}), 7), Iron, Metal);
});
const Picture heart("character/thought_heart", {48, 48}, [](Brush& b) {
  // Two drops share their lower tip. Their upper circles are 18 pixels apart with a radius of 10,
  // so they overlap a little, and melting softens the notch between them.
  b.Solid(Melted(Drop({15, 29}, 10, {24, 9}, 2), Drop({33, 29}, 10, {24, 9}, 2), 2), Rose,
          {.round = 10, .light = 0.5f});
});

// Points the way.
const Picture pointer("controls/pointer", {72, 84}, [](Brush& b) {
  const Shape drop = Drop({36, 50}, 25, {36, 9}, 3);
  // The shadow goes first and 2 pixels lower, so that it shows below the drop.
  b.Soft(drop.Moved({0, -2}), 5, Ink.WithAlpha(0.5f));
  b.Solid(drop, Amber, {.round = 14, .light = 0.5f});
  b.Solid(Circle({36, 51}, 11), Cream, {.round = 8, .light = 0.2f, .rim = 1.5f});
});

}  // namespace
}  // namespace pictures
