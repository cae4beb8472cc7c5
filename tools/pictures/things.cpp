// Usable things in the world: warm colors, round edges, and a transparent border, so that they rotate smoothly.
#include <cmath>

#include "engine/base/maths.h"
#include "picture.h"
#include "wood_and_iron.h"

namespace pictures {
namespace {

using engine::Clamp01;

// Dims mere decoration, so that players do not try to use it.
constexpr Color Aside = Mix(Haze, Slate, 0.5f).WithAlpha(0.62f);

// The steps go from back to front: dark backing, inner planks, the mark of the variant, a shadow,
// and last the frame with its nails. The frame must come late, because it hides the ends of the
// planks.
const Picture crate("things/crate", {96, 96},
                    [](Brush& b) {
                      const Rect all = b.Area(3);
                      b.Fill(Box(all, 7), Mix(Wood, Ink, 0.72f));
                      const Color inner = Mix(Wood, Deep, 0.2f);
                      for (int i = 0; i < 4; ++i) {
                        // Four planks share the width less 10 on either side. In an area 90 wide
                        // that gives 17.5 for each, drawn 16.5 wide, so that the backing shows as
                        // a dark gap. The frame is 14 wide and covers the outermost 4 units left
                        // and right.
                        const float width = (all.width - 20) / 4;
                        DrawPlank(b,
                                  {all.x + 10 + width * static_cast<float>(i), all.y + 8, width - 1, all.height - 16},
                                  Mix(inner, Night, b.Chance(0, 0.16f)), 2);
                      }
                      const Color frame = Mix(Wood, Amber, 0.3f);
                      if (b.Variant() == 1) {
                        b.Inside(Box(b.Area(12)), [&] {  // a brace from corner to corner
                          // At 112 the bar is longer than the diagonal of a square with sides of
                          // 72, about 102, so its ends are cut by the surrounding Inside.
                          const Shape brace = Box({-8, 40, 112, 16}, 2).Turned(45, b.Middle());
                          b.Soft(brace.Moved({2, -3}), 4, Ink.WithAlpha(0.45f));
                          b.Solid(brace, Mix(frame, Wood, 0.4f), Timber);
                        });
                      } else if (b.Variant() == 2) {  // a stamped star
                        b.Fill(Star(b.Middle(), 19, 9, 5, 2), Mix(Wood, Ink, 0.6f).WithAlpha(0.75f));
                      } else {  // this side up
                        const Color stamp = Mix(Wood, Ink, 0.6f).WithAlpha(0.75f);
                        // Two arrows, 10 to the left and to the right of x 48. Shaft and head
                        // become one shape before filling: the stamp is translucent, and two
                        // separate fills would be darker where they overlap.
                        for (const float x : {38.f, 58.f}) {
                          b.Fill(Stroke({{x, 34}, {x, 60}}, 4.5f) | Stroke({{x - 7, 53}, {x, 61}, {x + 7, 53}}, 4.5f),
                                 stamp);
                        }
                      }
                      // The planks of the frame follow and cover the outer part of this blurred
                      // ring. What stays in sight is the frame's shadow on the boards.
                      b.Soft(Box(b.Area(14), 2).Rim(3).Grown(1), 4, Ink.WithAlpha(0.4f));
                      // The uprights are 1 shorter at both ends and the boards across come after
                      // them, so no upright sticks out at the corners.
                      DrawPlank(b, {all.x, all.y + 1, 14, all.height - 2}, Mix(frame, Wood, 0.3f), 5);
                      DrawPlank(b, {all.x + all.width - 14, all.y + 1, 14, all.height - 2}, Mix(frame, Wood, 0.5f), 5);
                      DrawPlank(b, {all.x, all.y + all.height - 14, all.width, 14}, frame, 5);
                      DrawPlank(b, {all.x, all.y, all.width, 14}, Mix(frame, Wood, 0.5f), 5);
                      // 7 is half of the frame's 14, which puts the nails where the middles of two
                      // boards cross.
                      for (const float x : {all.x + 7, all.x + all.width - 7}) {
                        for (const float y : {all.y + 7, all.y + all.height - 7}) DrawNail(b, {x, y});
                      }
                    },
                    {.variants = 3});

const Picture barrel("things/barrel", {80, 96}, [](Brush& b) {
  // The ellipse alone would reach from -18 to 114; the box cuts it at 3 and 93. The barrel is 74
  // wide in the middle and about 54 at its ends.
  const Shape body = Ellipse({40, 48}, {37, 66}) & Box({3, 3, 74, 90}, 8);
  b.Solid(body, Wood, {.round = 24, .light = 0.3f, .shade = 0.6f, .rim = 2.5f, .grain = 0.05f});
  b.Inside(body, [&] {
    for (int i = -2; i <= 2; ++i) {  // staves, bent like the sides
      // The seams bulge more the further out they are: for i = 2 the ends are at x 61 and the
      // middle point at 76, for i = 0 the line is straight.
      const float x = 40 + 13 * static_cast<float>(i), out = 5 * static_cast<float>(i);
      b.Fill(Stroke(Bend({x - out / 2, 0}, {x + out, 48}, {x - out / 2, 96}), 1.6f), Ink.WithAlpha(0.35f));
    }
    for (const float y : {19.f, 77.f}) {
      // A hoop runs across the whole picture and relies on the surrounding Inside to end at the
      // barrel's sides. Its middle point is 9 lower than its ends, which makes the front look
      // round.
      const Shape hoop = Stroke(Bend({0, y + 2}, {40, y - 7}, {80, y + 2}), 9);
      b.Soft(hoop.Moved({0, -2}), 3, Ink.WithAlpha(0.5f));
      b.Solid(hoop, Iron, Metal);
      for (const float x : {18.f, 62.f}) DrawNail(b, {x, y - 2}, 1.7f);
    }
  });
  b.Solid(Circle({40, 47}, 5.5f), Mix(Wood, Amber, 0.4f), {.round = 5, .rim = 1.2f});  // the bung
  // The veil dims what is already drawn, so it has to stay the last step.
  b.Veil(Aside);
});

// --- Lamps. The lit glass is part of the picture; the light around it is effects/light, so that a lamp can go out.

void DrawLantern(Brush& b, Vec2 foot, bool isLit) {
  // All places are relative to the foot, the middle of the lantern's lower edge, so that both
  // kinds of lamps can share the code. The ring at the top ends 57.5 above the foot: 51, its
  // radius of 5, and half its stroke of 3.
  const auto at = [&](float x, float y) { return foot + Vec2{x, y}; };
  const Shape glass = Box({foot.x - 13, foot.y + 7, 26, 32}, 10);
  if (isLit) {
    // This glow comes before the glass and so lies behind it. The second one is drawn on the glass
    // and clipped to it.
    b.Glow(at(0, 22), 30, Lamp.WithAlpha(0.5f));
    b.Solid(glass, Lamp, {.round = 9, .light = 0.5f, .shade = 0.1f, .rim = 1.6f});
    b.Inside(glass, [&] {
      b.Glow(at(0, 21), 17, Cream);
      b.Fill(Melted(Circle(at(0, 17), 5.5f), Drop(at(0, 17), 4, at(1, 31), 0.5f), 3), Mix(Cream, Lamp, 0.15f));
    });
  } else {
    b.Solid(glass, Mix(Slate, Deep, 0.4f), {.round = 9, .light = 0.3f, .rim = 1.6f, .shine = Mist});
    b.Fill(Stroke({at(0, 9), at(0, 15)}, 2), Ink.WithAlpha(0.7f));  // the wick
  }
  // The reflection stays when the lamp is off, at about a third of its strength.
  b.Fill(Stroke(Bend(at(-8, 31), at(-10, 24), at(-8, 16)), 2.4f), Cream.WithAlpha(isLit ? 0.8f : 0.28f));
  const Color brass = Mix(Mix(Amber, Deep, 0.42f), Lamp, isLit ? 0.14f : 0.f);
  // The bars run from 6 to 40. The base, up to 9, and the lid, from 39, are drawn after them and
  // hide their ends.
  for (const float x : {-14.f, 14.f}) b.Solid(Stroke({at(x, 6), at(x, 40)}, 3), brass, {.round = 2, .rim = 0.8f});
  b.Solid(Box({foot.x - 18, foot.y, 36, 9}, 3.5f), brass, Metal);
  b.Solid(Polygon({at(-17, 39), at(17, 39), at(7, 49), at(-7, 49)}, 2), brass, Metal);
  b.Solid(Arc(at(0, 51), 5, 0, 180, 3), brass, {.round = 2, .rim = 0.8f});
}

// The state is a template argument, so that each state has a function of its own that takes
// nothing but the brush.
template <bool IsLit>
void DrawHangingLamp(Brush& b) {
  for (int link = 0; link < 6; ++link) {
    // Links are 14 high but 10.5 apart, so neighbours overlap by 3.5. The lowest begins at 59,
    // below the top of the lantern's ring at 8 + 57.5 = 65.5, and the chain meets the lamp without
    // a gap. Odd links are rings seen from the edge.
    const Vec2 middle{32, 66 + static_cast<float>(link) * 10.5f};
    const Shape ring =
        link % 2 ? Box({middle.x - 1.6f, middle.y - 7, 3.2f, 14}, 1.6f) : Ellipse(middle, {4.4f, 7}).Rim(2.6f);
    b.Solid(ring, Iron, {.round = 2, .light = 0.5f, .rim = 0.8f, .shine = Mist});
  }
  DrawLantern(b, {32, 8}, IsLit);
}

template <bool IsLit>
void DrawStandingLamp(Brush& b) {
  // The post ends at 84 and the lantern stands at 82; drawn last, its base covers the joint.
  b.Solid(Box({28.5f, 4, 7, 80}, 2), Mix(Wood, Deep, 0.15f), Timber);
  b.Solid(Polygon({{16, 4}, {48, 4}, {37, 14}, {27, 14}}, 2), Mix(Wood, Deep, 0.1f), Timber);
  DrawLantern(b, {32, 82}, IsLit);
}

// A pivot is a fraction of the picture's size: 0.97 of 128 is about 124, within the topmost link.
// The lit and the dark picture share size and pivot, so one can replace the other without a jump.
const More HangsFromTop{.cut = {.pivot = {0.5f, 0.97f}, .pixelsPerUnit = Cell}};
const More StandsOnFloor{.cut = {.pivot = {0.5f, 0.02f}, .pixelsPerUnit = Cell}};
const Picture hanging("things/lamp_hanging", {64, 128}, DrawHangingLamp<true>, HangsFromTop);
const Picture hangingDark("things/lamp_hanging_off", {64, 128}, DrawHangingLamp<false>, HangsFromTop);
const Picture standing("things/lamp_standing", {64, 144}, DrawStandingLamp<true>, StandsOnFloor);
const Picture standingDark("things/lamp_standing_off", {64, 144}, DrawStandingLamp<false>, StandsOnFloor);

// --- Things to open, to pull, to climb

Shape DoorArch(float margin) {
  // The margin shrinks sides, top and radius alike, so that arches of different margins stay
  // parallel. DoorArch(11) spans x 19 to 93 and ends at 133, with a radius of 33; DoorArch(0)
  // spans 8 to 104 and ends at 144. The second box cuts the foot flat at 2.
  return Box({8 + margin, -20, 96 - 2 * margin, 164 - margin}, 44 - margin) & Box({0, 2, 112, 146});
}
void DrawDoorFrame(Brush& b) {
  b.Solid(DoorArch(0), Mix(Slate, Stone, 0.45f), {.round = 6, .grain = 0.08f, .shine = Mist});
  for (int i = 0; i < 9; ++i) {  // joints of the frame's stones
    const float turn = static_cast<float>(i) * 22.5f;
    const Vec2 centre{56, 100};
    const Vec2 way = Vec2{1, 0}.Rotated(turn);
    // The joints are longer than the frame is thick. Inside trims their outer ends, and the dark
    // opening, which must be filled after this loop, covers the inner ones.
    b.Inside(DoorArch(1), [&] { b.Fill(Stroke({centre + way * 30, centre + way * 52}, 1.8f), Ink.WithAlpha(0.5f)); });
  }
  b.Fill(DoorArch(11), Ink);
}
void DrawDoorLeaf(Brush& b) {
  // A margin of 13, against 11 for the opening, leaves a dark gap of 2 around the leaf.
  const Shape leaf = DoorArch(13);
  b.Inside(leaf, [&] {
    for (int i = 0; i < 5; ++i) {
      // Five planks cover x 20 to 91.6, slightly more than the leaf's 21 to 91; the arch gives
      // them their outline.
      DrawPlank(b, {20 + 14.4f * static_cast<float>(i), 0, 14, 146},
                Mix(Mix(Wood, Amber, 0.14f), Deep, b.Chance(0, 0.12f)), 1.5f);
    }
    for (const float y : {28.f, 98.f}) {
      // The band starts left of the leaf and is cut at the hinged edge, but ends at 80, short of
      // the opposite one.
      const Shape band = Box({18, y, 62, 9}, 4);
      b.Soft(band.Moved({1, -3}), 3, Ink.WithAlpha(0.5f));
      b.Solid(band, Iron, Metal);
      for (const float x : {27.f, 49.f, 72.f}) DrawNail(b, {x, y + 4.5f});
    }
  });
  b.Fill(leaf.Rim(3), Ink.WithAlpha(0.35f));
  b.Soft(Circle({82, 62}, 7), 4, Ink.WithAlpha(0.5f));
  // The ring's top, 65 + 7 = 72, is the middle of the knob drawn next, so the ring seems to hang
  // from it.
  b.Solid(Circle({82, 65}, 7).Rim(3.5f), Lamp, {.round = 3, .rim = 1});
  b.Solid(Circle({82, 72}, 3.4f), Amber, {.round = 3, .rim = 1});
}
const Picture door(
    "things/door", {112, 148},
    [](Brush& b) {
      DrawDoorFrame(b);
      DrawDoorLeaf(b);
    },
    StandsOnFloor);
const Picture doorFrame("things/door_frame", {112, 148}, DrawDoorFrame, StandsOnFloor);
// The pivot is at 0.19 * 112 = 21.3, beside the leaf's left edge at 21. The frame's pivot is at
// 56, so the leaf must be placed 34.7 further left to fit the frame.
const Picture doorLeaf("things/door_leaf", {112, 148}, DrawDoorLeaf,  // rotates about its hinges
                       {.cut = {.pivot = {0.19f, 0.02f}, .pixelsPerUnit = Cell}});
// Light that falls through the open door, down to the middle of the character standing there.
const Picture doorLight("things/door_light", {60, 84},
                        [](Brush& b) {
                          b.Fill(Everywhere(), [](Vec2 at) {
                            // Full strength reaches 17 to either side of the middle and fades to
                            // nothing at 29; the top fades from 52 to 82, and the light thins
                            // towards the floor. In the middle at y 42 the alpha is 0.6 * 42 / 70
                            // = 0.36. Each factor is clamped by itself, because two negative ones
                            // would multiply to light in the upper corners.
                            const float inside = Clamp01((29 - std::abs(at.x - 30)) / 12) * Clamp01((82 - at.y) / 30);
                            return Lamp.WithAlpha(0.6f * inside * Clamp01(at.y / 70));
                          });
                        },
                        {.cut = {.pivot = {0.5f, 1}, .pixelsPerUnit = Cell}});

// Parts tinted in the color of their channel are drawn in cream.
void DrawLeverStick(Brush& b) { b.Solid(Stroke({{14, 8}, {14, 56}}, 8), Iron, Metal); }
void DrawLeverFoot(Brush& b) {
  b.Solid(Box({18, 3, 60, 12}, 4), Mix(Wood, Amber, 0.2f), Timber);
  b.Solid(Circle({48, 8}, 17) & Box({0, 9, 96, 30}), Iron, Metal);
  DrawNail(b, {48, 16}, 3);
}
const Picture lever(
    "things/lever", {96, 84},
    [](Brush& b) {
      // The knob is 56 from the joint, which at 38 degrees puts it about 44 higher. Stick and knob
      // come before the foot, whose iron dome hides the lower end.
      const Vec2 joint{48, 14}, knob = joint + Vec2{0, 56}.Rotated(38);
      b.Solid(Stroke({joint, knob}, 8), Iron, Metal);
      b.Solid(Circle(knob, 11), Ember, {.round = 11, .light = 0.55f});
      DrawLeverFoot(b);
    },
    StandsOnFloor);
const Picture leverFoot("things/lever_foot", {96, 32}, DrawLeverFoot,
                        {.cut = {.pivot = {0.5f, 0.06f}, .pixelsPerUnit = Cell}});
// 0.125 of 64 is 8, the lower end of the stroke, so the stick turns about its joint.
const Picture leverStick("things/lever_stick", {28, 64}, DrawLeverStick,
                         {.cut = {.pivot = {0.5f, 0.125f}, .pixelsPerUnit = Cell}});
const Picture knob("things/knob", {28, 28}, [](Brush& b) {
  b.Solid(Circle(b.Middle(), 11), Cream, {.round = 11, .light = 0.3f});
  b.Fill(Ellipse({10.5f, 18}, {3, 2}).Turned(35, {10.5f, 18}), Cream);
});

// A plate that sinks under weight.
void DrawSwitchFoot(Brush& b) {
  b.Solid(Box({8, 3, 80, 11}, 4), Iron, Metal);
  for (const float x : {16.f, 80.f}) DrawNail(b, {x, 8.5f});
}
const Picture switchUp(
    "things/switch", {96, 36},
    [](Brush& b) {
      // The plate reaches from 4 to 26. The foot is drawn over it up to 14, which leaves 12 in
      // sight.
      b.Solid(Box({17, 4, 62, 22}, 6), Ember, {.round = 8, .light = 0.5f});
      DrawSwitchFoot(b);
    },
    StandsOnFloor);
const Picture switchFoot("things/switch_foot", {96, 18}, DrawSwitchFoot,
                         {.cut = {.pivot = {0.5f, 0.1f}, .pixelsPerUnit = Cell}});
const Picture switchPlate("things/switch_plate", {68, 26},
                          [](Brush& b) { b.Solid(Box({3, 3, 62, 20}, 6), Cream, {.round = 8, .light = 0.3f}); });

// Pieces stack without a gap.
const Picture ladder("things/ladder", {96, 96}, [](Brush& b) {
  // Rungs are 24 apart, at 12, 36, 60 and 84. The next piece continues at 96 + 12 = 108, the same
  // distance on.
  for (int i = 0; i < 4; ++i) {
    const float y = 12 + 24 * static_cast<float>(i);
    const Shape rung = Box({18, y - 4, 60, 8}, 3);
    b.Soft(rung.Moved({0, -3}), 3, Ink.WithAlpha(0.35f));
    b.Solid(rung, Mix(Wood, Amber, 0.28f), Timber);
  }
  for (const float x : {15.f, 71.f}) {
    // The rails run 20 past both edges of the picture, which keeps their rounded ends out of sight
    // where pieces meet.
    b.Solid(Box({x, -20, 10, 136}, 2), Mix(Wood, Amber, 0.12f),
            {.round = 5, .light = 0.3f, .shade = 0.4f, .rim = 1.8f});
    for (int i = 0; i < 4; ++i) DrawNail(b, {x + 5, 12 + 24 * static_cast<float>(i)}, 1.8f);
  }
  b.Veil(Aside);
});

// High enough to wade through. Swings about its foot.
const Picture grass("things/grass", {80, 72},
                    [](Brush& b) {
                      for (int i = 0; i < 24; ++i) {
                        const Vec2 foot{b.Chance(20, 60), 4};
                        // Blades lean away from the middle, more so near the sides: from a foot at
                        // 60 the tip moves 6 to 22 outwards, give or take 5.
                        const float lean = (foot.x - 40) * b.Chance(0.3f, 1.1f) + b.Chance(-5, 5);
                        // A blade that leans is lower. The strongest lean, 27, takes off 21.6,
                        // less than the smallest height of 24, so the height stays positive.
                        const float height = b.Chance(24, 58) - std::abs(lean) * 0.8f;
                        // At 60% of its height a blade has made just 30% of its lean, so it curves
                        // outwards. Both halves are 2.2 at the knee, where they join without a
                        // step.
                        const Vec2 knee = foot + Vec2{lean * 0.3f, height * 0.6f}, tip = foot + Vec2{lean, height};
                        const Color blade = Mix(Mix(Moss, Leaf, b.Chance(0, 0.8f)), Deep, b.Chance(0.1f, 0.45f));
                        b.Fill(Drop(foot, 2.8f, knee, 2.2f) | Drop(knee, 2.2f, tip, 0.5f), blade);
                      }
                    },
                    {.variants = 3, .cut = {.pivot = {0.5f, 4 / 72.f}, .pixelsPerUnit = Cell}});

// Seen from above, so that it can fly in any direction.
const Picture moth("things/moth", {28, 20}, [](Brush& b) {
  // The side mirrors place, turn and spot of a wing. The body comes after the loop and covers the
  // line where the wings meet.
  for (const float side : {-1.f, 1.f}) {
    const Vec2 wing = b.Middle() + Vec2{side * 6, 1};
    b.Solid(Ellipse(wing, {7, 5.5f}).Turned(side * 24, wing), Mix(Sand, Cream, 0.45f), {.round = 3, .rim = 1});
    b.Fill(Circle(wing + Vec2{side * 1.5f, 0.5f}, 1.5f), Mix(Sand, Ink, 0.4f));
  }
  b.Solid(Ellipse(b.Middle(), {1.8f, 6.5f}), Mix(Sand, Ink, 0.45f), {.round = 2, .rim = 0.6f});
});

const Picture rope("things/rope", {24, 96}, [](Brush& b) {
  const Shape whole = Box({7, -20, 10, 136});
  const Color hemp = Mix(Mix(Lamp, Deep, 0.36f), Wood, 0.25f);
  b.Solid(whole, hemp, {.round = 5, .light = 0.25f, .shade = 0.5f, .rim = 1.2f});
  b.Inside(whole, [&] {
    // The strands repeat every 8, and 96 is 12 times 8, so stacked pieces continue the twist. The
    // strand at i = -1 rises into the picture from below, and the last one begins at the upper
    // edge; without them the seam would show.
    for (int i = -1; i < 13; ++i) {
      const float y = 8 * static_cast<float>(i);
      b.Fill(Stroke({{5, y}, {19, y + 9}}, 1.8f), Ink.WithAlpha(0.42f));
      b.Fill(Stroke({{5, y + 2.2f}, {15, y + 8.6f}}, 1.2f), Cream.WithAlpha(0.25f));
    }
  });
});

}  // namespace
}  // namespace pictures
