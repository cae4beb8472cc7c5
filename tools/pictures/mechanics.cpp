// Things that fall, roll, run and shoot. Dangerous ones are ember and rose; those that carry are wood and iron.
#include "engine/base/maths.h"
#include "picture.h"
#include "wood_and_iron.h"

namespace pictures {
namespace {

// The pivot is at the middle of the lower border, so placing it on the ground puts the foot there.
constexpr More Standing{.cut = {.pivot = {0.5f, 0}, .pixelsPerUnit = Cell}};

// --- Falls

const Picture boulder("mechanics/boulder", {96, 96},
                      [](Brush& b) {
                        const Shape stone = Circle(b.Middle(), 43).Rough(5, 26, b.Seed());
                        b.Solid(stone, Mix(Stone, Mist, 0.45f),
                                {.round = 34, .light = 0.55f, .shade = 0.5f, .grain = 0.1f, .shine = Mist});
                        b.Inside(stone, [&] {
                          // A vein and one crack make its rolling visible; two cracks look like a face.
                          b.Fill(Stroke(Bend({-4, b.Chance(18, 34)}, {44, b.Chance(46, 60)}, {100, 30}), 5),
                                 Mix(Mist, Cream, 0.3f).WithAlpha(0.35f));
                          b.Crack({b.Chance(26, 36), 92}, b.Chance(-78, -62), 62, 2.4f);
                          for (int i = 0; i < 5; ++i) {  // pits
                            const Vec2 at{b.Chance(16, 80), b.Chance(16, 80)};
                            b.Fill(Ellipse(at, {b.Chance(3, 6), b.Chance(2, 4)}), Ink.WithAlpha(0.22f));
                          }
                        });
                      },
                      {.variants = 2});

const Picture keg("mechanics/keg", {84, 92}, [](Brush& b) {
  // Comes before the body, which hides the lower end at 74.
  b.Solid(Stroke(Bend({42, 74}, {44, 88}, {56, 86}), 4), Mix(Lamp, Wood, 0.5f), {.round = 2, .rim = 0.8f});  // the fuse
  b.Glow({57, 86}, 6, Lamp);
  // The box cuts a tall ellipse flat at the top and the bottom, which leaves bulging sides: 39
  // pixels from the middle line at the belly, where the box is the limit, and about 31 at the
  // ends.
  const Shape body = Ellipse({42, 40}, {40, 60}) & Box({3, 3, 78, 74}, 9);
  b.Solid(body, Mix(Ember, Deep, 0.12f), {.round = 24, .light = 0.34f, .shade = 0.55f, .grain = 0.04f});
  b.Inside(body, [&] {
    for (int i = -2; i <= 2; ++i) {
      // Staves bow outwards by their distance from the middle: the centre one is straight, the
      // outer right one starts and ends at 65 and bends towards 80.
      const float x = 42 + 14 * static_cast<float>(i), out = 5 * static_cast<float>(i);
      b.Fill(Stroke(Bend({x - out / 2, 0}, {x + out, 40}, {x - out / 2, 80}), 1.6f), Ink.WithAlpha(0.3f));
    }
    for (const float y : {14.f, 66.f}) {
      // Dips by 9 pixels in the middle, which makes the keg look round, and runs past its sides,
      // where clipping trims it.
      const Shape hoop = Stroke(Bend({0, y + 2}, {42, y - 7}, {84, y + 2}), 8);
      b.Soft(hoop.Moved({0, -2}), 3, Ink.WithAlpha(0.5f));
      b.Solid(hoop, Iron, Metal);
    }
  });
  b.Solid(Circle({42, 39}, 15), Cream, {.round = 6, .light = 0.1f, .shade = 0.25f, .rim = 1.4f});
  b.Fill(Melted(Circle({42, 35}, 6.5f), Drop({42, 35}, 5, {44, 49}, 0.6f), 3), Ember);  // a flame on the label
});

// --- Rolls

const Picture barrelEnd("mechanics/barrel_end", {88, 88}, [](Brush& b) {
  const Shape lid = Circle(b.Middle(), 34);
  // Iron to 41, dark to 36 and planks to 34: the dark leaves a groove of 2 pixels around the wood
  // and shows between the planks too.
  b.Solid(Circle(b.Middle(), 41), Iron, Metal);
  b.Fill(Circle(b.Middle(), 36), Mix(Wood, Ink, 0.6f));
  b.Inside(lid, [&] {
    for (int i = 0; i < 5; ++i) {
      DrawPlank(b, {10 + 14 * static_cast<float>(i), 6, 13, 76}, Mix(Wood, Amber, 0.12f + b.Chance(0, 0.2f)), 2);
    }
    b.Solid(Box({6, 37, 76, 13}, 2), Mix(Wood, Amber, 0.4f), Timber);
  });
  // 20 pixels below the centre, so that its circling shows that the barrel turns.
  b.Solid(Circle({44, 24}, 5), Mix(Wood, Ink, 0.35f), {.round = 3, .rim = 1});
});

// Seen from its end; a branch and a split make its rolling visible.
const Picture log("mechanics/log", {96, 96}, [](Brush& b) {
  const Shape bark = Circle(b.Middle(), 45).Rough(2, 9, b.Seed());
  b.Solid(bark, Mix(Wood, Deep, 0.4f), {.round = 10, .light = 0.25f, .grain = 0.12f});
  const Shape wood = Circle(b.Middle(), 37);
  b.Solid(wood, Mix(Wood, Sand, 0.5f), {.round = 5, .light = 0.2f, .shade = 0.3f, .rim = 1.4f, .grain = 0.05f});
  b.Inside(wood, [&] {
    // The rings share a centre a little off the middle of the picture, and the split below starts
    // from the same point; move them together.
    for (const float radius : {31.f, 24.f, 17.f, 10.f, 4.f}) {
      b.Fill(Circle({46, 49}, radius).Rough(1.5f, 14, b.Seed()).Rim(1.8f), Mix(Wood, Deep, 0.5f).WithAlpha(0.55f));
    }
    b.Fill(Polygon({{46, 49}, {80, 66}, {84, 58}}), Mix(Wood, Ink, 0.6f).WithAlpha(0.8f));
  });
  b.Solid(Circle({24, 30}, 6), Mix(Moss, Deep, 0.2f), {.round = 4, .rim = 1});
});

// Draws in the lower 76 pixels, and so fits both the plain cart and the taller one with powder; a
// change here shows in both.
void DrawCart(Brush& b) {
  const Shape trough = Polygon({{16, 12}, {128, 12}, {138, 66}, {6, 66}}, 5);
  b.Solid(trough, Mix(Wood, Deep, 0.3f), {.round = 8, .light = 0.2f});
  b.Inside(trough, [&] {
    for (int i = 0; i < 3; ++i) {
      DrawPlank(b, {0, 11 + 17 * static_cast<float>(i), 144, 16}, Mix(Wood, Amber, b.Chance(0.05f, 0.25f)), 2);
    }
    for (const float x : {24.f, 104.f}) {
      // Leans outwards with the wall: going up, the left band shifts from 24-38 to 21-35 and the
      // right one from 104-118 to 107-121, both staying 14 wide.
      const Shape band = Polygon({{x, 0}, {x + 14, 0}, {x + (x < 72 ? 11 : 17), 76}, {x - (x < 72 ? 3 : -3), 76}});
      b.Soft(band.Moved({2, -2}), 3, Ink.WithAlpha(0.45f));
      b.Solid(band, Iron, Metal);
      for (const float y : {20.f, 38.f, 55.f}) DrawNail(b, {x + 7, y}, 2);
    }
  });
  b.Solid(Stroke({{8, 67}, {136, 67}}, 9), Iron, Metal);
  b.Solid(Box({22, 3, 100, 10}, 4), Mix(Iron, Ink, 0.2f), Metal);  // the axles' frame
}
const Picture cart("mechanics/cart", {144, 76}, DrawCart);

// For lists: in a level its keg is a separate thing.
const Picture powderCart("mechanics/powder_cart", {144, 132}, [](Brush& b) {
  // The drawing of the keg again, moved by (30, 38): its fuse starts at (72, 112) instead of (42,
  // 74). Changes to the keg must be repeated here by hand.
  b.Solid(Stroke(Bend({72, 112}, {74, 126}, {86, 124}), 4), Mix(Lamp, Wood, 0.5f), {.round = 2, .rim = 0.8f});
  b.Glow({87, 124}, 6, Lamp);
  const Shape keg = Ellipse({72, 78}, {40, 60}) & Box({33, 41, 78, 74}, 9);
  b.Solid(keg, Mix(Ember, Deep, 0.12f), {.round = 24, .light = 0.34f, .shade = 0.55f, .grain = 0.04f});
  // One hoop is enough, as the lower one would be behind the cart.
  b.Inside(keg, [&] { b.Solid(Stroke(Bend({30, 106}, {72, 97}, {114, 106}), 8), Iron, Metal); });
  // Smaller and 7 pixels higher on the keg than in its own picture, so that the label is not
  // hidden by the cart's rail, which reaches up to 71.5.
  b.Solid(Circle({72, 84}, 13), Cream, {.round = 6, .light = 0.1f, .shade = 0.25f, .rim = 1.4f});
  b.Fill(Melted(Circle({72, 81}, 5.5f), Drop({72, 81}, 4, {74, 93}, 0.6f), 3), Ember);
  // Last, so that the keg stands in the cart and not before it.
  DrawCart(b);
});

void DrawCartWheel(Brush& b, const Color& rim) {
  const Vec2 hub = b.Middle();
  b.Fill(Circle(hub, 16), Ink.WithAlpha(0.75f));
  // Three bars through the hub at 0, 60 and 120 degrees make six spokes. Their ends lie 17 from
  // the hub and are covered by the rim, which is drawn next.
  for (int i = 0; i < 3; ++i) {
    b.Solid(Box({hub.x - 17, hub.y - 2.4f, 34, 4.8f}, 1).Turned(60 * static_cast<float>(i), hub), Iron,
            {.round = 2, .light = 0.3f, .rim = 0.8f, .shine = Mist});
  }
  b.Solid(Circle(hub, 19.5f).Rim(5.5f), rim, {.round = 3, .light = 0.4f, .rim = 1.2f, .shine = Mist});
  b.Solid(Circle(hub, 5), Mix(Amber, Deep, 0.35f), {.round = 4, .rim = 1});
}
const Picture wheel("mechanics/wheel", {44, 44}, [](Brush& b) { DrawCartWheel(b, Mix(Iron, Stone, 0.3f)); });
const Picture driveWheel("mechanics/drive_wheel", {44, 44}, [](Brush& b) { DrawCartWheel(b, Amber); });

// --- Runs on a track

const Picture platform("mechanics/platform", {144, 36}, [](Brush& b) {
  for (int i = 0; i < 4; ++i) {
    DrawPlank(b, {8 + 32 * static_cast<float>(i), 8, 31, 22}, Mix(Wood, Amber, b.Chance(0.15f, 0.35f)), 2);
  }
  // Covers the lower ends of the planks, which start at 8, and ties them together.
  b.Solid(Box({4, 4, 136, 9}, 4), Iron, Metal);
  for (const float x : {4.f, 126.f}) {
    b.Solid(Box({x, 4, 14, 28}, 5), Iron, Metal);
    DrawNail(b, {x + 7, 23}, 2);
  }
  b.Solid(Circle({72, 9}, 7.5f), Mix(Amber, Deep, 0.25f), {.round = 6, .rim = 1.2f});  // where it hangs on the track
});
// Only its glowing lower edge is dangerous.
const Picture hammer("mechanics/hammer", {92, 76}, [](Brush& b) {
  for (const float x : {12.f, 34.f, 56.f, 78.f}) {
    // The teeth come before the block and reach 2 pixels behind it, to 16, so no gap shows at
    // their base.
    const Shape tooth = Polygon({{x - 10, 16}, {x + 10, 16}, {x, 3}}, 0.8f);
    b.Solid(tooth, Mix(Rose, Ember, 0.4f), {.round = 6, .light = 0.5f, .shade = 0.4f, .rim = 1.2f});
    b.Glow({x, 5}, 9, Mix(Lamp, Cream, 0.45f).WithAlpha(0.7f));
  }
  const Shape block = Box({3, 14, 86, 52}, 6);
  b.Solid(block, Mix(Stone, Mist, 0.3f), {.round = 12, .light = 0.4f, .shade = 0.5f, .grain = 0.08f, .shine = Mist});
  // Starts at 64, under the upper iron band that follows, so it seems to come out from beneath it.
  b.Inside(block, [&] { b.Crack({70, 64}, -110, 26, 2); });
  for (const float y : {14.f, 58.f}) b.Solid(Box({2, y, 88, 10}, 3), Iron, Metal);
  for (const float x : {10.f, 46.f, 82.f}) {
    DrawNail(b, {x, 19}, 2);
    DrawNail(b, {x, 63}, 2);
  }
});
const Picture node("mechanics/track_node", {24, 24}, [](Brush& b) {
  b.Solid(Circle(b.Middle(), 9), Slate, {.round = 6, .light = 0.25f, .rim = 1.4f, .shine = Mist});
  b.Fill(Circle(b.Middle(), 3), Ink.WithAlpha(0.7f));
});
const Picture link("mechanics/track_link", {24, 12},
                   [](Brush& b) {
                     // Runs from -20 to 44, far past a picture 24 wide, so its shaded ends fall
                     // outside and repeated links join into one rail.
                     b.Solid(Box({-20, 4, 64, 4}), Mix(Slate, Deep, 0.3f),
                             {.round = 2, .light = 0.2f, .rim = 0.8f, .shine = Mist});
                     b.Solid(Box({8, 2, 8, 8}, 2), Mix(Slate, Deep, 0.1f),
                             {.round = 2, .light = 0.2f, .rim = 0.8f, .shine = Mist});
                   },
                   {.wraps = true});

// --- A patrolling beetle, facing right; legs and head are separate parts, so that they can move.

constexpr Color Shell = Mix(Rose, Violet, 0.25f);
// Shared by the belly, the head and the leg, which come from separate pictures and must match when
// put together.
constexpr Color Skin = Mix(Violet, Deep, 0.55f);

const Picture beetleShell("mechanics/beetle_shell", {92, 60}, [](Brush& b) {
  const Shape dome = Ellipse({46, 12}, {43, 45}) & Box({0, 9, 92, 60}, 5);
  b.Solid(Box({8, 4, 76, 13}, 6), Skin, {.round = 5, .shine = Mist});
  b.Solid(dome, Shell, {.round = 24, .light = 0.45f, .shade = 0.5f});
  b.Inside(dome, [&] {
    b.Fill(Stroke(Bend({40, 60}, {36, 30}, {40, 6}), 2), Ink.WithAlpha(0.4f));
    // The first entry is spelled out as a tuple because bare braces have no type to deduce; the
    // others then convert to it.
    for (const auto& [x, y, size] :
         {std::tuple(22.f, 26.f, 6.f), {58.f, 36.f, 7.f}, {70.f, 19.f, 5.f}, {49.f, 18.f, 4.f}}) {
      b.Fill(Ellipse({x, y}, {size, size * 0.85f}), Mix(Shell, Ink, 0.5f).WithAlpha(0.8f));
    }
  });
  b.Fill(Ellipse({30, 45}, {9, 3.5f}).Turned(28, {30, 45}), Cream.WithAlpha(0.5f));
});
const Picture beetleHead("mechanics/beetle_head", {44, 48}, [](Brush& b) {
  // Drawn before the head, which hides their roots at (22, 26).
  for (const float bend : {0.f, 8.f}) {  // feelers
    b.Solid(Stroke(Bend({22, 26}, {24 + bend, 40}, {32 + bend, 42}), 2.6f), Skin, {.round = 1, .rim = 0.6f});
    b.Solid(Circle({32 + bend, 42}, 3), Shell, {.round = 2, .rim = 0.6f});
  }
  b.Solid(Circle({19, 18}, 15), Skin, {.round = 13, .light = 0.3f, .shine = Mist});
  b.Solid(Circle({25, 20}, 6.6f), Cream, {.round = 5, .light = 0.1f, .shade = 0.2f, .rim = 1});
  b.Fill(Circle({27, 19.5f}, 3.2f), Ink);
  b.Solid(Drop({31, 9}, 3.6f, {39, 5}, 1), Mix(Skin, Ink, 0.4f), {.round = 2, .rim = 0.6f});  // the jaws
});
const Picture beetleLeg("mechanics/beetle_leg", {20, 28},
                        [](Brush& b) {
                          // The upper end at (9, 24) is also the pivot, 0.45 of 20 and 0.86 of 28,
                          // so the leg swings from where it joins the body. Move both together.
                          b.Solid(Stroke({{9, 24}, {9, 8}}, 6), Skin, {.round = 3, .rim = 1, .shine = Mist});
                          b.Solid(Ellipse({11, 6}, {7, 4}), Mix(Skin, Ink, 0.25f),
                                  {.round = 3, .rim = 1, .shine = Mist});
                        },
                        {.cut = {.pivot = {0.45f, 0.86f}, .pixelsPerUnit = Cell}});

// --- Shoots. Facing right.

const Picture cannonFoot(
    "mechanics/cannon_foot", {92, 56},
    [](Brush& b) {
      b.Solid(Polygon({{12, 5}, {80, 5}, {58, 44}, {34, 44}}, 4), Mix(Wood, Deep, 0.1f), Timber);
      b.Solid(Box({4, 3, 84, 10}, 4), Mix(Wood, Amber, 0.2f), Timber);
      for (const float x : {14.f, 78.f}) DrawNail(b, {x, 8}, 2);
    },
    Standing);
const Picture cannonBarrel("mechanics/cannon_barrel", {92, 52}, [](Brush& b) {
  const Shape barrel = Drop({26, 26}, 20, {74, 26}, 15);
  b.Solid(barrel, Iron, {.round = 16, .light = 0.45f, .shade = 0.6f, .shine = Mist});
  for (const float x : {33.f, 56.f}) {
    // Follows the taper of the barrel, about 0.1 per pixel, and adds 3, so that both bands stand
    // out equally: 22.3 at x = 33 and 20 at 56.
    const float reach = 23 - (x - 26) * 0.1f;
    b.Solid(Box({x, 26 - reach, 8, 2 * reach}, 3), Mix(Amber, Deep, 0.3f), {.round = 7, .light = 0.4f, .rim = 1.4f});
  }
  b.Solid(Box({72, 5, 14, 42}, 6), Mix(Iron, Stone, 0.3f), {.round = 9, .light = 0.45f, .rim = 1.6f, .shine = Mist});
  b.Fill(Box({81, 11, 7, 30}, 3.5f), Ink);
  b.Glow({84, 26}, 9, Ember.WithAlpha(0.8f));  // it is hot inside
  DrawNail(b, {25, 26}, 4);
});
// Its shape tells it from treasure, even without color: a dark ball with a pointed tail of fire.
const Picture shot("mechanics/shot", {36, 36}, [](Brush& b) {
  b.Solid(Circle(b.Middle(), 11.5f), Mix(Iron, Ink, 0.55f),
          {.round = 9, .light = 0.6f, .shade = 0.4f, .rim = 1.2f, .shine = Amber});
});
const Picture shotTail("mechanics/shot_tail", {108, 44},
                       [](Brush& b) {
                         // The same point as the pivot, 88 / 108 and 22 / 44, so a ball placed
                         // where the tail is sits in the round end of the flames. That end has a
                         // radius of 16 against 11.5 for the ball and shows around it.
                         const Vec2 ball{88, 22};
                         const Shape flames = Drop(ball, 16, {5, 21}, 0.5f) | Drop({82, 28}, 10, {40, 40}, 0.5f) |
                                              Drop({82, 16}, 10, {28, 4}, 0.5f);
                         b.Fill(flames, [&](Vec2 at) {
                           // Stays at 1 up to 16 pixels from the centre, is 0.5 at 48 and 0 from
                           // 80 on. The two blends below both give pure amber at 0.5, so no step
                           // shows where they meet.
                           const float heat = engine::Clamp01(1.25f - (at - ball).Length() / 64);
                           return heat > 0.5f ? Mix(Amber, Cream, 2 * heat - 1) : Mix(Ember, Amber, 2 * heat);
                         });
                         b.Fill(flames.Rim(2.5f), Ember.WithAlpha(0.7f));
                       },
                       {.cut = {.pivot = {88 / 108.f, 0.5f}, .pixelsPerUnit = Cell}});

// --- Stands still

// Dark at the foot, glowing at the tip: visible on any ground, in any light.
const Picture thorns(
    "mechanics/thorns", {96, 48},
    [](Brush& b) {
      // Drawn from the short ones at the back to the tallest in front. They are 16 wide at the
      // foot but at most 14 apart, so neighbours overlap and leave no gap.
      for (const auto& [x, lean, height] : {std::tuple(34.f, 5.f, 25.f),
                                            {60.f, -5.f, 24.f},
                                            {8.f, 1.f, 22.f},
                                            {88.f, -1.f, 23.f},
                                            {22.f, -4.f, 36.f},
                                            {74.f, 4.f, 35.f},
                                            {48.f, 1.f, 42.f}}) {
        const Vec2 foot{x, 3}, tip{x + lean, 4 + height};
        const Shape thorn = Polygon({foot - Vec2{8, 0}, foot + Vec2{8, 0}, tip}, 0.8f);
        b.Soft(thorn.Moved({2, 0}), 3, Ink.WithAlpha(0.5f));
        b.Solid(thorn, Mix(Rose, Ember, 0.4f), {.round = 6, .light = 0.5f, .shade = 0.55f, .rim = 1.4f});
        // Clipped, so that the dark foot and the glowing tip color the thorn and do not spill onto
        // what lies behind.
        b.Inside(thorn, [&] {
          b.Soft(Box({x - 20, -12, 40, 22}), 14, Mix(Rose, Ink, 0.75f));
          b.Glow(tip, 17, Mix(Lamp, Cream, 0.45f));
          b.Fill(Stroke({foot - Vec2{3, 0}, tip}, 1.6f), Cream.WithAlpha(0.45f));
        });
      }
    },
    Standing);

const Picture scaffold("mechanics/scaffold", {284, 60}, [](Brush& b) {
  for (const bool isRight : {false, true}) {
    // The braces mirror each other about the middle at 142: 32 and 252, 70 and 214. They come
    // first, behind posts and planks.
    const Vec2 foot{isRight ? 252.f : 32.f, 3}, top{isRight ? 214.f : 70.f, 44};
    b.Solid(Stroke({foot, top}, 8), Mix(Wood, Deep, 0.25f), Timber);
  }
  for (const float x : {24.f, 250.f}) DrawPlank(b, {x, 3, 11, 44}, Mix(Wood, Deep, 0.1f), 2);
  // The two planks meet at 140, and nails at 130 and 150 hold them on either side of the joint.
  DrawPlank(b, {3, 42, 138, 14}, Mix(Wood, Amber, 0.3f), 3);
  DrawPlank(b, {140, 42, 141, 14}, Mix(Wood, Amber, 0.18f), 3);
  for (const float x : {10.f, 130.f, 150.f, 274.f}) DrawNail(b, {x, 49}, 2);
});

const Picture beam("mechanics/beam", {288, 24}, [](Brush& b) {
  // Leaves 4 pixels free on each side, and the nails keep 14 from the left and right borders of
  // the picture.
  DrawPlank(b, {4, 4, 280, 16}, Mix(Wood, Amber, 0.25f), 4);
  for (const float x : {14.f, 274.f}) DrawNail(b, {x, 12}, 2);
});

const Picture sign("mechanics/sign", {84, 60}, [](Brush& b) {
  const Shape board = Polygon({{6, 10}, {56, 10}, {78, 30}, {56, 50}, {6, 50}}, 4);
  b.Solid(board, Mix(Wood, Amber, 0.3f), Timber);
  b.Inside(board, [&] {
    // Rises by one pixel across the board, which keeps the joints from looking ruled; the ends are
    // clipped at the outline.
    for (const float y : {24.f, 37.f}) b.Fill(Stroke({{0, y}, {84, y + 1}}, 1.6f), Ink.WithAlpha(0.35f));
  });
  b.Fill(Stroke({{19, 30}, {55, 30}}, 6) | Stroke({{44, 41}, {56, 30}, {44, 19}}, 6), Cream);
  for (const float y : {17.f, 43.f}) DrawNail(b, {12, y}, 2);
});

}  // namespace
}  // namespace pictures
