// The background of a level, in parallax layers: a distant town in the rock, vaults in front of it, and roots and ferns
// close to the eye. Each wraps sideways. They are drawn at half size, because distant things look soft.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Min;

// The vaults are 1920 wide, twice the width of the distant pictures.
constexpr float Width = 960, VaultWidth = 2 * Width, Height = 576;
constexpr More Layer{.cut = {.pixelsPerUnit = Cell / 2}, .wraps = true};
const Vec2Int Size{static_cast<int>(Width), static_cast<int>(Height)};

// A whole number of waves fits the width, so that it wraps.
float Swell(float x, int rounds, float shift) {
  // The shift counts in whole turns: 0.25 starts at a crest. Rounds must stay an integer, or the
  // two ends no longer meet.
  return std::sin((x / Width * static_cast<float>(rounds) + shift) * 2 * engine::Pi);
}

// Weaker than coins and lamps, which must stand out.
void DrawWindow(Brush& b, Vec2 at, float size) {
  b.Glow(at, size * 7, Amber.WithAlpha(0.18f));
  // The size is half the width of the pane: 1.4 gives one 2.8 wide and 3.64 high.
  b.Fill(Box({at.x - size, at.y - size * 1.3f, 2 * size, size * 2.6f}, size * 0.7f),
         Mix(Mix(Amber, Lamp, b.Chance(0, 0.8f)), Haze, b.Chance(0.15f, 0.45f)));
}

// One or two floors under a steep roof; `at` is its foot.
void DrawHouse(Brush& b, Vec2 at, float width, float height, const Color& wall) {
  const Look plain{.round = 4, .light = 0.12f, .shade = 0.2f, .rim = 0, .shine = Mist};
  const float half = width / 2, top = at.y + height, roof = width * b.Chance(0.55f, 0.85f);
  // The chimney comes before the roof, which hides its foot. At 0.3 of the half width the roof has
  // about 0.7 of its height, so roughly 0.2 of the roof's height sticks out.
  if (b.Chance(0, 1) > 0.5f) b.Fill(Box({at.x + half * 0.3f, top, 2.5f, roof * 0.9f}), Mix(wall, Slate, 0.3f));
  // The wall goes 6 below the foot, so that no gap shows where the ground is uneven.
  b.Solid(Box({at.x - half, at.y - 6, width, height + 6}, 1), wall, plain);
  b.Solid(Polygon({{at.x - half - 2, top - 1}, {at.x + half + 2, top - 1}, {at.x, top + roof}}, 1),
          Mix(wall, Slate, 0.45f), plain);
  // The number of rows follows from the height: a house 20 high gets windows at 7 and 17 above its
  // foot, one 9 high gets none.
  for (float y = at.y + 7; y < top - 2; y += 10) {
    for (const float side : {-0.45f, 0.45f}) {
      if (b.Chance(0, 1) > 0.5f) DrawWindow(b, {at.x + side * half, y}, 1.4f);
    }
  }
}

// A pillar of rock that widens at both ends.
Shape Pillar(Brush& b, float x, float waist) {
  // The seed is drawn once, outside the shape. Drawn inside, it would change from point to point
  // and tear the outline apart.
  const auto seed = b.Seed();
  return [=](Vec2 p) {
    // This is 0 at half the height of the picture and 1 at its top and bottom.
    const float end = std::abs(p.y - Height * 0.5f) / (Height * 0.5f);
    const float uneven = (Clouds({p.y, x}, 60, seed) - 0.5f) * 26 + (Noise({p.y, x}, 13, seed + 9) - 0.5f) * 5;
    // Negative values lie inside the pillar. Its cube keeps the widening close to the ends: a
    // waist of 20 stays near 20 in the middle and reaches 46 at the ends. The sine sways the
    // middle line by up to 10. Sway and noise make the value change faster than a true distance
    // would, which the factor 0.8 tempers.
    return (std::abs(p.x - x + 10 * std::sin(p.y / 90)) - waist * (1 + 1.3f * end * end * end) - uneven) * 0.8f;
  };
}

constexpr Color Light = Mix(Haze, Mix(Mist, Violet, 0.12f), 0.5f);

void DrawAir(Brush& b) {
  // Plain Light up to a height of about 60, plain Haze from about 561, and a blend between them.
  b.Fill(Everywhere(), [](Vec2 p) { return Mix(Light, Haze, Clamp01(p.y / Height * 1.15f - 0.12f)); });
  for (const float x : {150.f, 470.f, 800.f})
    b.Soft(Ellipse({x, 230}, {130, 120}), 120, Mix(Mist, Violet, 0.1f).WithAlpha(0.3f));
}

void DrawPillars(Brush& b, const std::vector<float>& places, float waist, const Color& rock) {
  for (const float x : places) {
    // A waist of 20 comes out between 16 and 25.
    b.Solid(Pillar(b, x, waist * b.Chance(0.8f, 1.25f)), rock,
            {.round = 26, .light = 0.13f, .shade = 0.2f, .rim = 0, .grain = 0.03f, .shine = Mist});
  }
}

// In tall levels the picture repeats upwards, so both ends fade into the same haze.
void LoseEnds(Brush& b) {
  b.Fill(Everywhere(), [](Vec2 p) {
    // The lower 130 and the upper 70 units fade. At a height of 65 the share is 0.5, and the
    // smooth curve below turns it into an opacity of 0.5; at 130 it arrives at 0 without a visible
    // edge.
    const float end = Clamp01(1 - Min(p.y / 130, (Height - p.y) / 70));
    return Haze.WithAlpha(end * end * (3 - 2 * end));
  });
}

// Painted from back to front: air, thin pillars, the slope with its houses, bridges, and then the
// near pillars with their ledges. Whatever moves in this order changes what covers what.
void DrawTown(Brush& b) {
  const Color light = Light;
  DrawAir(b);
  DrawPillars(b, {60, 300, 640, 890}, 20, Mix(light, Haze, 0.35f));
  const Color slope = Mix(light, Haze, 0.42f);  // far below, a quarter of the town on a slope
  // Both swells make whole rounds, so the ridge wraps. It stays between 129 and 207.
  const auto ridge = [](float x) { return 168 + 30 * Swell(x, 2, 0.1f) + 9 * Swell(x, 5, 0.4f); };
  for (float x = 6; x < Width - 8; x += b.Chance(13, 24)) {
    // The houses stand 4 below the ridge and are painted before the slope, which then covers their
    // feet.
    DrawHouse(b, {x, ridge(x) - 4}, b.Chance(13, 18), b.Chance(10, 26), Mix(slope, Slate, b.Chance(0, 0.12f)));
  }
  // Negative, and so filled, below the ridge. The color goes from that of the slope towards the
  // lighter air within 90 units downwards.
  b.Fill([&](Vec2 p) { return (p.y - ridge(p.x)) * 0.9f; },
         [&](Vec2 p) { return Mix(slope, light, 0.7f * Clamp01((ridge(p.x) - p.y) / 90)); });
  const Color rope = Mix(Haze, Slate, 0.6f);
  // The bridges begin and end at 150, 520 and 770, the places of the near pillars. Those are
  // painted later and hide the ends, so the two lists have to agree.
  for (const auto& [from, to, y] : {std::tuple(150.f, 520.f, 262.f), std::tuple(520.f, 770.f, 332.f)}) {
    const auto hang = Bend({from, y}, {(from + to) / 2, y - 44}, {to, y + 12});  // rope bridges
    b.Fill(Stroke(hang, 2.4f), rope);
    b.Fill(Stroke(Bend({from, y + 15}, {(from + to) / 2, y - 27}, {to, y + 27}), 1), rope);
    // Every second point of the curve carries a post of 15, the distance between deck and handrail
    // at both ends.
    for (std::size_t i = 1; i < hang.size(); i += 2) b.Fill(Stroke({hang[i], hang[i] + Vec2{0, 15}}, 1), rope);
    // The lamp sits at the middle point of the curve, slightly above the handrail.
    const Vec2 lamp = hang[hang.size() / 2] + Vec2{0, 18};
    b.Glow(lamp, 22, Amber.WithAlpha(0.35f));
    b.Fill(Circle(lamp, 2.2f), Lamp);
  }
  const Color rock = Mix(Haze, light, 0.12f);
  DrawPillars(b, {150, 520, 770}, 30, rock);
  for (const float x : {150.f, 520.f, 770.f}) {  // houses cling to the pillars
    for (float y = 112 + b.Chance(0, 50); y < 430; y += b.Chance(66, 100)) {
      const float reach = b.Chance(32, 52), middle = x + b.Chance(-16, 16);
      // The step is taken in the body, because it depends on the width of the house just drawn:
      // after one of 20 the next follows 17 to 24 further on, overlapping a little or leaving a
      // gap.
      for (float at = middle - reach + 8; at < middle + reach - 4;) {
        const float width = b.Chance(14, 21);
        const Color wall = Mix(rock, b.Chance(0, 1) > 0.5f ? Slate : Clay, b.Chance(0.05f, 0.2f));
        DrawHouse(b, {at, y}, width, b.Chance(14, 30), wall);
        at += width * b.Chance(0.85f, 1.2f);
      }
      // The box cuts the ellipse off at the height of the houses' feet, which leaves a flat top
      // and a round belly. It is painted after the houses and covers the part of their walls that
      // goes below.
      const Shape ledge = Ellipse({middle, y - 3}, {reach, b.Chance(28, 40)}) & Box({0, 0, Width, y});
      b.Solid(ledge.Rough(3, 18, b.Seed()), rock,
              {.round = 12, .light = 0.1f, .shade = 0.25f, .rim = 0, .shine = Mist});
    }
  }
  // This has to follow everything else, or later shapes would show up at the ends where the
  // picture repeats.
  LoseEnds(b);
}
const Picture far("backdrops/far", Size, DrawTown, Layer);

// --- A quarter by the water: falls, a lake, and mushrooms that people live in.

constexpr Look Pale{.round = 12, .light = 0.16f, .shade = 0.24f, .rim = 0, .shine = Mist};

void DrawMushroomHouse(Brush& b, Vec2 foot, float height) {
  const float reach = height * b.Chance(0.42f, 0.6f), thick = height * 0.13f;
  // The stem leans by up to 0.12 of its height to either side; cap, glow and windows all follow
  // this point.
  const Vec2 top = foot + Vec2{height * b.Chance(-0.12f, 0.12f), height};
  const Color wet = Mix(Haze, Mix(Teal, Sky, 0.5f), b.Chance(0.3f, 0.5f));
  b.Glow(top, reach * 1.9f, Sky.WithAlpha(0.16f));
  b.Solid(Drop(foot - Vec2{0, 4}, thick * 1.25f, top, thick * 0.8f), Mix(Haze, Mist, 0.4f), Pale);
  // The dark underside is a full ellipse. The cap covers its upper half, and the lower half
  // remains visible as the shaded rim.
  b.Fill(Ellipse(top, {reach * 0.86f, reach * 0.16f}), Mix(Haze, Slate, 0.7f));
  const Shape cap = Ellipse(top, {reach, reach * 0.72f}) & Box({top.x - reach - 4, top.y, 2 * reach + 8, reach}, 3);
  b.Solid(cap, wet, {.round = 14, .light = 0.3f, .shade = 0.3f, .rim = 0, .shine = Mist});
  // The spots may lie partly beyond the edge of the cap, so they are clipped to it.
  b.Inside(cap, [&] {
    for (int i = 0; i < 5; ++i) {
      const Vec2 at = top + Vec2{reach * b.Chance(-0.8f, 0.8f), reach * b.Chance(0.1f, 0.6f)};
      b.Fill(Ellipse(at, {reach * 0.11f, reach * 0.07f}), Mist.WithAlpha(0.4f));
    }
  });
  // Windows shift with the lean in proportion to their height. In a house of 50 whose top is 5 to
  // the right, they sit at 11, 24 and 37, and the first is shifted by 1.1.
  for (float y = height * 0.22f; y < height * 0.8f; y += 13) {
    if (b.Chance(0, 1) > 0.3f) DrawWindow(b, foot + Vec2{(top.x - foot.x) * y / height, y}, 1.5f);
  }
}

// The falls come before the lake, which covers their soft feet, and the ledges come last, so that
// the islands lie on the water.
void DrawWaters(Brush& b) {
  DrawAir(b);
  DrawPillars(b, {40, 250, 430, 700, 860}, 22, Mix(Light, Haze, 0.4f));
  constexpr float Shore = 176;
  for (const auto& [x, width] : {std::pair(338.f, 26.f), {372.f, 9.f}, {786.f, 17.f}}) {  // falls
    b.Soft(Box({x - width / 2, Shore, width, Height}), 7, Mix(Mist, Sky, 0.3f).WithAlpha(0.55f));
    for (int i = 0; i < 9; ++i) {
      const float at = x + width * b.Chance(-0.45f, 0.45f), from = b.Chance(Shore, Height - 90);
      b.Fill(Box({at, from, 1.4f, b.Chance(30, 110)}, 0.7f), Mix(Mist, Cream, 0.4f).WithAlpha(0.35f));
    }
  }
  b.Fill(Box({-40, -40, Width + 80, Shore + 40}),
         [](Vec2 p) { return Mix(Haze, Mix(Mist, Sky, 0.25f), 0.55f * Clamp01((p.y - 40) / (Shore - 40))); });
  for (int i = 0; i < 46; ++i) {  // light on the lake, finer the farther it is
    const Vec2 at{b.Chance(0, Width), b.Chance(70, Shore - 3)};
    // This is 0 at the far shore and about 0.6 at the lowest glints, which adds up to 24 to their
    // half width and makes them more than twice as thick.
    const float near = (Shore - at.y) / Shore;
    b.Fill(Ellipse(at, {b.Chance(9, 20) + 40 * near, 0.8f + 1.6f * near}), Mix(Mist, Cream, 0.3f).WithAlpha(0.22f));
  }
  // The glow marks where the falls meet the water; the places must match those of the falls above.
  for (const float x : {338.f, 372.f, 786.f}) b.Glow({x, Shore}, 46, Mix(Mist, Cream, 0.3f).WithAlpha(0.4f));
  const Color rock = Mix(Haze, Light, 0.12f);
  DrawPillars(b, {130, 590}, 34, rock);
  for (const auto& [x, y, reach] : {std::tuple(130.f, 236.f, 74.f),
                                    {560.f, 262.f, 66.f},
                                    {905.f, 152.f, 60.f},
                                    {150.f, 382.f, 50.f},
                                    {622.f, 416.f, 48.f},
                                    {412.f, 126.f, 70.f}}) {
    // Ledges below the shore line, here those at 152 and 126, lie in the lake. They get a flat
    // underside and a soft shadow on the water instead of a deep belly.
    const bool isIsland = y < Shore;
    for (float at = -0.66f; at < 0.8f; at += b.Chance(0.42f, 0.62f)) {
      DrawMushroomHouse(b, {x + reach * at, y - 3}, reach * b.Chance(0.65f, 1.35f));
    }
    const Shape ledge =
        Ellipse({x, y}, {reach, reach * (isIsland ? 0.16f : 0.62f)}) & Box({x - 200, y - 200, 400, 200});
    if (isIsland) b.Soft(Ellipse({x, y - 12}, {reach, 12}), 10, Mix(Haze, Slate, 0.5f).WithAlpha(0.4f));
    b.Solid(ledge.Rough(isIsland ? 1 : 3, 18, b.Seed()), rock, Pale);
  }
  LoseEnds(b);
  // The tint comes after the fading, so that the hazy ends take it on as well and still fit each
  // other.
  b.Fill(Everywhere(), Teal.WithAlpha(0.24f));
}
const Picture farDamp("backdrops/far_damp", Size, DrawWaters, Layer);

// --- The miners' quarter: a viaduct with a train of carts, wheels, and crystals in the rock.

void DrawCrystals(Brush& b, Vec2 foot, float size) {
  b.Glow(foot + Vec2{0, size * 0.4f}, size * 1.9f, Mix(Rose, Lamp, 0.4f).WithAlpha(0.14f));
  // The most slanted crystals come first and the upright one last, in front of the others.
  for (const float lean : {-0.62f, 0.66f, -0.3f, 0.34f, 0.02f}) {
    // The more a crystal leans, the shorter it is: before chance, 0.53 of the size at a lean of
    // -0.62 and 1.13 at 0.02.
    const float length = size * (1.15f - std::abs(lean)) * b.Chance(0.85f, 1.1f), half = size * 0.13f;
    // For an upright crystal, `across` points to the right.
    const Vec2 way = Vec2{lean, 1}.Normalized(), across{way.y, -way.x}, root = foot + Vec2{lean * size * 0.5f, 0};
    const Vec2 neck = root + way * (length * 0.78f), tip = root + way * length;
    const Color glass = Mix(Haze, Mix(Rose, Violet, 0.45f), b.Chance(0.25f, 0.42f));
    // The two halves share the line from root to tip. The left one is lighter, which gives the
    // crystal an edge in the middle.
    b.Fill(Polygon({root - across * half, neck - across * half, tip, root}), Mix(glass, Cream, 0.2f));
    b.Fill(Polygon({root, tip, neck + across * half, root + across * half}), glass);
  }
}

void DrawWheel(Brush& b, Vec2 hub, float radius, const Color& wood) {
  // Each bar runs through the hub, so four of them make eight spokes. The extra 12 degrees keep
  // them from standing exactly upright.
  for (int i = 0; i < 4; ++i) {
    b.Fill(Box({hub.x - radius, hub.y - 1.6f, 2 * radius, 3.2f}).Turned(45.f * static_cast<float>(i) + 12, hub), wood);
  }
  b.Fill(Circle(hub, radius).Rim(5), wood);
  b.Fill(Circle(hub, radius * 0.62f).Rim(2.4f), wood);
  b.Fill(Circle(hub, 6), Mix(wood, Mist, 0.2f));
}

void DrawWorks(Brush& b) {
  DrawAir(b);
  DrawPillars(b, {90, 330, 560, 800}, 24, Mix(Light, Haze, 0.35f));
  const Color far = Mix(Mix(Light, Haze, 0.9f), Slate, 0.06f), rock = Mix(Haze, Light, 0.1f);
  const Color wood = Mix(Haze, Slate, 0.42f);
  for (const auto& [x, y, size] : {std::tuple(90.f, 330.f, 34.f), {552.f, 372.f, 40.f}, {806.f, 300.f, 30.f}})
    DrawCrystals(b, {x, y}, size);

  // Eight arches of 120 fit the width exactly, as the picture must wrap. An opening of 94 leaves
  // piers of 26.
  constexpr float Deck = 236, Span = Width / 8;
  const Shape arches = [](Vec2 p) {
    // Folds every point into the first span, so that one box describes all the arches. Its radius
    // is half its width, which makes the top a half circle ending at 214, 22 below the deck.
    const float x = p.x - std::floor(p.x / Span) * Span;
    return Box({Span / 2 - 47, -200, 94, Deck + 178}, 47)({x, p.y});
  };
  b.Solid(Box({-200, -200, Width + 400, Deck + 200}) - arches, far,
          {.round = 5, .light = 0.16f, .shade = 0.22f, .rim = 0, .grain = 0.04f, .shine = Mist});
  b.Fill(Box({-200, Deck - 4, Width + 400, 2}), Mix(far, Mist, 0.4f));
  for (int i = 0; i < 6; ++i) {  // the train, its lamp in front
    // The carts follow each other at 14 units. The last one ends at 494, just behind the lamp at
    // 497.
    const Vec2 at{412 + 14.f * static_cast<float>(i), Deck + 2};
    b.Fill(Ellipse(at + Vec2{5, 6}, {5, 3}), Mix(wood, Mist, 0.2f));
    b.Fill(Polygon({at, at + Vec2{10, 0}, at + Vec2{12, 7}, at + Vec2{-2, 7}}, 0.5f), wood);
    for (const float wheel : {1.5f, 8.5f}) b.Fill(Circle(at + Vec2{wheel, -0.5f}, 1.7f), Mix(wood, Ink, 0.15f));
  }
  b.Glow({500, Deck + 7}, 24, Amber.WithAlpha(0.4f));
  b.Fill(Circle({497, Deck + 7}, 1.7f), Lamp);
  // Posts and railing are painted after the train, because they stand in front of it.
  for (float x = 0; x < Width; x += Span / 2) b.Fill(Box({x - 1, Deck - 4, 2, 9}), Mix(far, Slate, 0.2f));
  b.Fill(Box({-200, Deck + 4, Width + 400, 1.4f}), Mix(far, Slate, 0.2f));  // its railing

  const std::vector wheels{std::tuple(262.f, 322.f, 46.f), {318.f, 376.f, 25.f}, {646.f, 420.f, 38.f}};
  // The beams come before the pillars, which hide their ends, and the wheels after them. That is
  // why the list is walked through twice.
  for (const auto& [x, y, radius] : wheels) b.Fill(Stroke({{x, y}, {x < 400 ? 200.f : 700.f, y - radius}}, 5), wood);
  DrawPillars(b, {215, 690}, 36, rock);
  for (const auto& [x, y, radius] : wheels) DrawWheel(b, {x, y}, radius, wood);
  // The rope runs from the top of the second wheel, 376 + 25 = 401, to that of the third, 420 + 38
  // = 458. Moving a wheel means moving these ends too.
  b.Fill(Stroke(Bend({318, 401}, {480, 372}, {646, 458}), 1.4f), wood);  // buckets on a rope
  for (const float share : {0.25f, 0.5f, 0.75f}) {
    // Takes points 2, 5 and 7 of the same curve as the rope. Both calls need equal arguments, or
    // the buckets leave it, and the curve needs at least eight points.
    const Vec2 at = Bend({318, 401}, {480, 372}, {646, 458})[static_cast<std::size_t>(share * 10)];
    b.Fill(Stroke({at, at - Vec2{0, 12}}, 1), wood);
    b.Fill(Polygon({at + Vec2{-7, -12}, at + Vec2{7, -12}, at + Vec2{5, -23}, at + Vec2{-5, -23}}, 1), wood);
  }
  for (const auto& [x, y, reach] : {std::tuple(205.f, 190.f, 58.f),
                                    {700.f, 168.f, 54.f},
                                    {700.f, 318.f, 44.f},
                                    {206.f, 430.f, 40.f},
                                    {478.f, 140.f, 40.f},
                                    {955.f, 184.f, 46.f}}) {
    // The crystals take the right end of the ledge; the houses below stop at 0.45 of its reach to
    // leave them room.
    DrawCrystals(b, {x + reach * 0.7f, y - 4}, reach * 0.42f);
    for (float at = x - reach + 10; at < x + reach * 0.45f;) {
      const float width = b.Chance(14, 21);
      DrawHouse(b, {at, y}, width, b.Chance(14, 34), Mix(rock, b.Chance(0, 1) > 0.5f ? Slate : Clay, 0.16f));
      at += width * b.Chance(0.85f, 1.2f);
    }
    const Shape ledge = Ellipse({x, y - 3}, {reach, reach * 0.7f}) & Box({x - 200, y - 200, 400, 200});
    b.Solid(ledge.Rough(3, 18, b.Seed()), rock, Pale);
  }
  LoseEnds(b);
  b.Fill(Everywhere(), Mix(Violet, Rose, 0.5f).WithAlpha(0.26f));
}
const Picture farDusk("backdrops/far_dusk", Size, DrawWorks, Layer);

// What fills an arch. Nothing may look like a place to stand on.
enum class Filling { None, Lattice, Cloth, Roots, Column };

void DrawFilling(Brush& b, Filling what, float x, const Color& wall) {  // x is the middle of the arch
  const Color iron = Mix(wall, Slate, 0.15f);
  const Look carved{.round = 5, .light = 0.18f, .shade = 0.25f, .rim = 0.8f, .shine = Mist};
  switch (what) {
    case Filling::Lattice:
      for (int i = -4; i <= 4; ++i) b.Fill(Box({x + 26 * static_cast<float>(i) - 2, 282, 4, 140}), iron);
      // The crossbars reach 3 beyond the arch on both sides. The caller clips to the opening, so
      // they seem to end in the stone.
      for (const float y : {282.f, 314.f, 346.f, 378.f}) b.Fill(Box({x - 125, y, 250, 4}), Mix(iron, Mist, 0.12f));
      break;
    case Filling::Cloth: {  // the emblem of the lamp keepers
      const Color cloth = Mix(wall, Mix(Rose, Violet, 0.5f), 0.2f);
      b.Fill(Box({x - 125, 374, 250, 4}, 2), iron);
      // The middle of the lower edge is 18 higher than its corners, which cuts a notch into the
      // banner.
      const Shape banner = Polygon({{x - 29, 376}, {x + 29, 376}, {x + 27, 258}, {x, 276}, {x - 27, 258}}, 1);
      b.Solid(banner, cloth, {.round = 6, .light = 0.12f, .shade = 0.25f, .rim = 1, .shine = Mist});
      b.Inside(banner, [&] {
        for (const float fold : {-18.f, -3.f, 14.f}) b.Soft(Box({x + fold, 200, 4, 200}), 6, Ink.WithAlpha(0.16f));
      });
      b.Fill(Melted(Circle({x, 322}, 9), Drop({x, 325}, 6, {x + 2, 345}, 1), 5), Mix(cloth, Lamp, 0.2f));
      break;
    }
    case Filling::Roots:
      for (int i = 0; i < 13; ++i) {
        const float at = x + b.Chance(-112, 112), long_ = b.Chance(50, 175);
        // The height of the arch above this root: 404 in the middle, about 330 at 112 to the side.
        // The radius 122 and the centre 282 repeat the opening in DrawVaults and must change with
        // it.
        const float from = 282 + std::sqrt(std::max(0.f, 122 * 122 - (at - x) * (at - x)));
        const auto root =
            Bend({at, from + 6}, {at + b.Chance(-18, 18), from - long_ * 0.5f}, {at + b.Chance(-14, 14), from - long_});
        b.Fill(Stroke(root, b.Chance(1.6f, 3.4f)), Mix(Mix(wall, Clay, 0.25f), Slate, 0.3f));
        for (std::size_t leaf = 1; leaf < root.size(); ++leaf) {
          // Odd points get a leaf to the right, even ones to the left.
          const Vec2 tip = root[leaf] + Vec2{leaf % 2 ? 9.f : -9.f, -5};
          b.Fill(Drop(root[leaf], 1, tip, 3.2f), Mix(wall, Moss, b.Chance(0.2f, 0.34f)));
        }
      }
      break;
    case Filling::Column: {  // carries two small arches, with an eye above them
      // Two arches of 106, their middles 63 from the centre, leave 20 between them, exactly the
      // width of the column.
      const auto arch = [x](float side) { return Box({x + side * 63 - 53, -400, 106, 728}, 53); };
      const Shape front = Box({x - 130, 262, 260, 200}) - arch(-1) - arch(1) - Circle({x, 352}, 21);
      b.Solid(Box({x - 10, -200, 20, 470}), Mix(wall, Mist, 0.12f), carved);
      b.Solid(front, Mix(wall, Haze, 0.25f), carved);
      b.Fill(Circle({x, 352}, 26).Rim(4), Mix(wall, Mist, 0.22f));
      // The capital covers the joint where the front, which starts at 262, overlaps the top of the
      // column at 270.
      b.Solid(Box({x - 17, 256, 34, 12}, 4), Mix(wall, Mist, 0.2f), carved);
      break;
    }
    case Filling::None:
      break;
  }
}

// Vaults of masonry with open arches.
void DrawVaults(Brush& b) {
  // Hides the width of the distant pictures within this function, so that everything below
  // measures the wider one.
  constexpr float Width = VaultWidth;
  // The ones in the middle are behind the title's buttons.
  constexpr Filling Fillings[] = {Filling::Lattice, Filling::Roots,  Filling::None,
                                  Filling::None,    Filling::Column, Filling::Cloth};
  constexpr int Arches = std::size(Fillings);
  // Six fillings give spans of 320, of which the opening takes 244 and the pier 76. Another
  // filling would narrow the spans but not the openings or their stones.
  constexpr float Span = Width / Arches;
  const Color wall = Mix(Haze, Slate, 0.1f);
  const Shape opening = [=](Vec2 p) {
    const float x = p.x - std::floor(p.x / Span) * Span;
    // The box ends at 404, and its radius of 122 puts the centre of the round top at 282.
    return Box({Span / 2 - 122, -200, 244, 604}, 122)({x, p.y});
  };
  const Shape window = [=](Vec2 p) {  // a pair above each arch, visible in tall levels
    const float x = p.x - std::floor(p.x / Span * 2) * Span / 2;
    // The second box squares off the lower end, which the first would leave as round as the top.
    return (Box({Span / 4 - 26, 452, 52, 88}, 26) | Box({Span / 4 - 26, 452, 52, 50}, 1))({x, p.y});
  };
  for (int i = 0; i < Arches; ++i) {
    const float middle = Span * (static_cast<float>(i) + 0.5f);
    // The opening repeats in every span, so the clip is narrowed to this one to keep a filling out
    // of its neighbours.
    b.Inside(opening & Box({middle - Span / 2, -1000, Span, 3000}), [&] { DrawFilling(b, Fillings[i], middle, wall); });
  }
  // The openings stay unpainted except for their fillings, so that the layers behind can be seen
  // through them.
  const Shape stones = Box({0, -1000, Width, 3000}) - opening - window;
  b.Fill(stones, [&](Vec2 p) { return Mix(wall, Slate, Clamp01(p.y / Height) * 0.2f); });
  b.Inside(stones, [&] {
    constexpr float Course = 24;
    for (int row = 0; row < 24; ++row) {
      // Odd rows start half a brick further on than even ones, as in real masonry.
      for (float x = row % 2 ? 0 : -24; x < Width; x += 48) {
        // A draw above 0.38 leaves the place plain, so only some of the bricks stand out.
        if (b.Chance(0, 1) > 0.38f) continue;
        // A brick of 45 by 21 in a place of 48 by 24 leaves a joint of 1.5 on each side.
        const Rect brick{x + 1.5f, static_cast<float>(row) * Course + 1.5f, 45, Course - 3};
        b.Fill(Box(brick, 4), Mix(Haze, Mist, b.Chance(0, 0.4f)).WithAlpha(b.Chance(0.08f, 0.25f)));
      }
    }
  });
  const Look carved{.round = 5, .light = 0.18f, .shade = 0.25f, .rim = 0.8f, .shine = Mist};
  b.Solid(Box({-40, Height - 16, Width + 80, 14}, 3), Mix(wall, Mist, 0.2f), carved);  // the next row stands on it
  for (int i = 0; i < 2 * Arches; ++i) {
    // The height 514 is the centre of the window's round top, 540 - 26.
    const Vec2 centre{Span / 2 * (static_cast<float>(i) + 0.5f), 514};
    for (int stone = 0; stone <= 6; ++stone) {
      // Seven stones, 30 degrees apart, make the half circle from right to left.
      const float turn = 30.f * static_cast<float>(stone);
      const Vec2 at = centre + Vec2{32, 0}.Rotated(turn);
      b.Solid(Box(Rect::Around(at, {14, 15}), 4).Turned(turn, at),
              Mix(Mix(wall, Mist, 0.16f), Slate, b.Chance(0, 0.25f)), carved);
    }
    // The sill reaches from 441.5 to 454.5 and so covers the lower edge of the window at 452.
    b.Solid(Box(Rect::Around(centre - Vec2{0, 66}, {84, 13}), 4), Mix(wall, Mist, 0.2f), carved);
  }
  for (int i = 0; i < Arches; ++i) {  // stones around each arch
    const Vec2 centre{Span * (static_cast<float>(i) + 0.5f), 282};
    for (int stone = 0; stone <= 14; ++stone) {
      const float turn = 180.f * static_cast<float>(stone) / 14;
      // At a radius of 129 the stones, 25 deep, begin at 116.5. They overlap the edge of the
      // opening at 122 and hide it.
      const Vec2 at = centre + Vec2{129, 0}.Rotated(turn);
      b.Solid(Box(Rect::Around(at, {25, 25}), 5).Turned(turn, at),
              Mix(Mix(wall, Mist, 0.2f), Slate, b.Chance(0, 0.25f)),
              {.round = 6, .light = 0.2f, .shade = 0.25f, .rim = 0.8f, .shine = Mist});
    }
    for (const float side : {-129.f, 129.f}) {
      for (float y = 6; y < 276; y += 29) {
        // The 282 cancels the height of the centre: the ten stones on each side stand at 14 to
        // 275, where the arch takes over.
        const Vec2 at = centre + Vec2{side, y - 282 + 8};
        b.Solid(Box(Rect::Around(at, {27, 26}), 5), Mix(Mix(wall, Mist, 0.16f), Slate, b.Chance(0, 0.25f)),
                {.round = 6, .light = 0.16f, .shade = 0.25f, .rim = 0.8f, .shine = Mist});
      }
    }
  }
}
const Picture middle("backdrops/middle", {static_cast<int>(VaultWidth), Size.y}, DrawVaults, Layer);

}  // namespace
}  // namespace pictures
