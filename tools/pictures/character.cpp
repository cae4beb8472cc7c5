// The character: small, round, curious, with a lamp on the helmet. Parts are drawn facing right, each with its joint as
// pivot; content/character/ puts them together.
#include "picture.h"

namespace pictures {
namespace {

// Each Picture here takes a name, a size in pixels and a drawing function; the function gets a
// Brush and lays shapes in order, later ones on top. y grows upward, so the shadow under the brim
// has a larger y than the mouth. Round parts go through Solid for light and rim, details mostly
// through Fill, and Inside cuts off what would spill over a part's outline. Parts with a joint
// also pass JointAt, and their pivot has to follow when their shapes move.
constexpr Color Skin = Mix(Mix(Cream, Amber, 0.3f), Rose, 0.08f);
constexpr Color Cloth = Mix(Teal, Deep, 0.22f);
constexpr Color Boot = Mix(Wood, Deep, 0.25f);
constexpr Look Soft{.round = 12, .light = 0.28f, .shade = 0.34f, .rim = 2};

// The pivot is a fraction of the picture's size, counted from the lower left: the arm's {0.5,
// 0.78} of 24 by 36 pixels is about (12, 28), where its sleeve starts. A picture that changes size
// needs a new fraction.
constexpr More JointAt(Vec2 pivot) { return {.cut = {.pivot = pivot, .pixelsPerUnit = Cell}}; }

const Picture head(
    "character/head", {80, 72},
    [](Brush& b) {
      const Shape face = Melted(Ellipse({39, 28}, {28, 23}), Circle({45, 25}, 20), 8);
      b.Solid(face, Skin, Soft);
      // The glow at x = 60 with radius 8 and the shadow from x = 5 to 75 reach past the face,
      // hence the clip.
      b.Inside(face, [&] {
        b.Glow({27, 20}, 9, Rose.WithAlpha(0.5f));
        b.Glow({60, 20}, 8, Rose.WithAlpha(0.5f));
        b.Soft(Box({5, 37, 70, 8}, 4), 5, Ink.WithAlpha(0.4f));  // under the helmet's brim
      });
      b.Fill(Stroke(Bend({41, 16}, {46.5f, 11.5f}, {52, 16.5f}), 2.6f), Mix(Ember, Ink, 0.6f));
      b.Solid(Ellipse({50, 23}, {4.2f, 3.4f}), Mix(Skin, Rose, 0.3f), {.round = 4, .rim = 0.8f});
    },
    JointAt({0.5f, 0.12f}));

const Picture helmet(
    "character/helmet", {80, 56},
    [](Brush& b) {
      // The ellipse spans y = -19 to 47; the box keeps what lies above 13, which leaves a flat
      // lower edge. The brim, drawn later, covers that cut.
      const Shape dome = Ellipse({38, 14}, {31, 33}) & Box({0, 13, 80, 60}, 3);
      b.Solid(dome, Amber, {.round = 16, .light = 0.45f, .shade = 0.45f, .rim = 2.2f});
      b.Inside(dome,
               [&] { b.Fill(Stroke(Bend({30, 8}, {27, 34}, {35, 49}), 5), Mix(Amber, Ember, 0.45f).WithAlpha(0.6f)); });
      b.Solid(Drop({9, 13}, 4, {68, 12}, 4.6f), Mix(Amber, Ember, 0.3f), {.round = 5, .light = 0.4f, .rim = 1.6f});
      b.Solid(Box({51, 18, 13, 20}, 5), Mix(Slate, Deep, 0.3f),
              {.round = 4, .light = 0.5f, .rim = 1.2f, .shine = Mist});
      // After the housing and before the lens, so that the light falls on the one and leaves the
      // other clear. It reaches x = 79 in a picture 80 wide; a larger radius would be cut off.
      b.Glow({64, 28}, 15, Lamp.WithAlpha(0.55f));
      b.Solid(Ellipse({64, 28}, {6, 9}), Mix(Cream, Lamp, 0.25f), {.round = 5, .shade = 0.15f, .rim = 1.4f});
    },
    JointAt({0.475f, 0.22f}));

const Picture eyes("character/eyes", {40, 20}, [](Brush& b) {
  for (const float x : {9.f, 29.f}) {
    b.Fill(Ellipse({x, 10}, {4.3f, 6.2f}), Mix(Ink, Violet, 0.12f));
    b.Fill(Circle({x - 1.2f, 12.6f}, 1.8f), Cream);
    b.Fill(Circle({x + 1.4f, 7.2f}, 0.9f), Cream.WithAlpha(0.6f));
  }
});
// Same size and same two x as the open eyes, so that one can replace the other without a jump.
const Picture eyesClosed("character/eyes_closed", {40, 20}, [](Brush& b) {
  for (const float x : {9.f, 29.f}) {
    b.Fill(Stroke(Bend({x - 5, 9}, {x, 14}, {x + 5, 9}), 2.6f), Mix(Ink, Violet, 0.12f));
  }
});

const Picture body(
    "character/body", {56, 48},
    [](Brush& b) {
      const Shape trunk = Melted(Ellipse({28, 18}, {19, 16}), Ellipse({28, 30}, {14, 14}), 10);
      b.Solid(trunk, Cloth, Soft);
      b.Inside(trunk, [&] {
        // The strap starts above the trunk's outline and is clipped there.
        b.Fill(Stroke({{38, 44}, {33, 30}, {33, 20}}, 5), Mix(Cloth, Ink, 0.35f));  // a strap, a pocket, a button
        b.Fill(Box({25, 9, 15, 11}, 3.5f), Mix(Cloth, Ink, 0.28f));
        b.Fill(Box({25, 16.5f, 15, 2.4f}, 1), Mix(Cloth, Cream, 0.3f));
      });
      b.Solid(Circle({33, 28}, 2.8f), Lamp, {.round = 3, .rim = 0.8f});
      const Shape scarf = Drop({17, 39}, 5, {39, 38}, 5);
      // The loose end goes first, so that the scarf's band covers the place where it is attached.
      b.Solid(Drop({15, 37}, 4, {6, 27}, 3), Mix(Ember, Ink, 0.12f), {.round = 4, .rim = 1.4f});
      b.Solid(scarf, Ember, {.round = 6, .light = 0.35f, .rim = 1.6f});
    },
    JointAt({0.5f, 0.2f}));

const Picture arm(
    "character/arm", {24, 36},
    [](Brush& b) {
      b.Solid(Drop({12, 28}, 5.6f, {12, 14}, 4.8f), Mix(Cloth, Teal, 0.5f), {.round = 6, .light = 0.3f, .rim = 1.6f});
      b.Solid(Circle({12.5f, 9}, 5.8f), Skin, {.round = 6, .rim = 1.6f});
    },
    JointAt({0.5f, 0.78f}));

const Picture leg(
    "character/leg", {32, 28},
    [](Brush& b) {
      b.Solid(Stroke({{14, 22}, {14, 11}}, 11), Mix(Cloth, Ink, 0.2f), {.round = 5, .rim = 1.6f});
      // The box cuts the toe's ellipse flat at y = 2.5, where the strip of the sole begins.
      const Shape boot = Melted(Box({7.5f, 3, 14, 13}, 5), Ellipse({18, 7}, {10, 5.2f}), 4) & Box({0, 2.5f, 32, 30});
      b.Solid(boot, Boot, {.round = 6, .light = 0.4f, .rim = 1.6f});
      b.Fill(Box({7.5f, 2.5f, 20, 2.6f}, 1), Mix(Boot, Ink, 0.6f));
    },
    JointAt({0.44f, 0.78f}));

// --- What it carries

const Picture pick(
    "character/pick", {56, 52},
    [](Brush& b) {
      // Drawn with the iron head down: the pivot, at y = 0.84 * 52, about 44, is near the free end
      // of the handle.
      b.Solid(Stroke({{28, 48}, {28, 9}}, 6), Wood, {.round = 4, .light = 0.4f, .rim = 1.2f});
      const Shape head = Stroke(Bend({6, 18}, {28, 3}, {50, 18}), 6.5f);
      b.Solid(head, Mix(Mist, Stone, 0.25f), {.round = 4, .light = 0.6f, .rim = 1.4f, .shine = Cream});
      b.Solid(Box({23, 5, 10, 10}, 3), Mix(Wood, Ink, 0.3f), {.round = 4, .rim = 1});
    },
    JointAt({0.5f, 0.84f}));

const Picture pack("character/pack", {48, 60}, [](Brush& b) {
  for (const float x : {16.f, 31.f}) {
    b.Fill(Drop({x, 10}, 4, {x, 4}, 2.6f), Slate);
    b.Solid(Drop({x, 44}, 7.5f, {x, 20}, 7.5f), Ember, {.round = 7, .light = 0.5f, .rim = 1.6f});
    b.Fill(Box({x - 7, 28, 14, 4}, 1), Mix(Ember, Cream, 0.55f));
  }
});

// Takes a blow in the character's place.
const Picture shelter("character/shelter", {144, 144}, [](Brush& b) {
  const Shape bubble = Circle(b.Middle(), 64);
  b.Fill(bubble, [&](Vec2 place) {
    // The fourth power keeps the middle clear: the opacity is 0.05 there, still only 0.07 halfway
    // out, and 0.35 at the edge.
    const float edge = (place - b.Middle()).Length() / 64;
    return Mix(Sky, Cream, 0.3f).WithAlpha(0.05f + 0.3f * edge * edge * edge * edge);
  });
  b.Fill(Arc(b.Middle(), 54, 105, 160, 5), Cream.WithAlpha(0.55f));
});

// --- Speech

const Picture bubble("character/bubble", {84, 84}, [](Brush& b) {
  b.Solid(Melted(Ellipse({42, 47}, {35, 30}), Drop({36, 24}, 8, {30, 7}, 2), 5), Cream,
          {.round = 9, .light = 0.2f, .shade = 0.14f, .rim = 1.6f});
});
const Picture use("character/hint_use", {48, 48}, [](Brush& b) {
  const Shape fist = Box({15, 5, 24, 19}, 7) | Drop({11, 20}, 3.4f, {17, 13}, 4);
  // Joined before shading; with a Solid for each, a rim would run between finger and fist.
  b.Solid(fist | Drop({21, 40}, 3.8f, {21, 20}, 4.2f), Amber, {.round = 6, .light = 0.35f, .rim = 1.8f});
  for (const float x : {26.f, 32.f}) b.Fill(Stroke({{x, 23}, {x, 16}}, 1.6f), Mix(Amber, Ink, 0.45f));
});
const Picture leave("character/hint_leave", {48, 48}, [](Brush& b) {
  b.Solid(Box({24, 5, 18, 38}, 4) | Circle({33, 34}, 9), Mix(Deep, Slate, 0.5f), {.round = 5, .rim = 1.6f});
  b.Solid(Stroke({{6, 23}, {25, 23}}, 6) | Polygon({{22, 33}, {22, 13}, {33, 23}}, 2), Amber,
          {.round = 5, .light = 0.35f, .rim = 1.4f});
});

}  // namespace
}  // namespace pictures
