// What lies behind a level, in layers that move apart when the view does: a town in the rock far away, vaults before
// it, and roots and ferns close to the eye. Each wraps sideways. They are drawn at half size: distance is soft.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Min;

constexpr float Width = 960, Height = 576;
constexpr More Layer{.cut = {.pixelsPerUnit = Cell / 2}, .wraps = true};
const Vec2Int Size{static_cast<int>(Width), static_cast<int>(Height)};

// Rounds of a wave that fit the width, so that it wraps.
float Swell(float x, int rounds, float shift) {
  return std::sin((x / Width * static_cast<float>(rounds) + shift) * 2 * engine::Pi);
}

// Weaker than coins and lamps, which matter.
void DrawWindow(Brush& b, Vec2 at, float size) {
  b.Glow(at, size * 7, Amber.WithAlpha(0.18f));
  b.Fill(Box({at.x - size, at.y - size * 1.3f, 2 * size, size * 2.6f}, size * 0.7f),
         Mix(Mix(Amber, Lamp, b.Chance(0, 0.8f)), Haze, b.Chance(0.15f, 0.45f)));
}

// Its foot stands on `at`; one or two floors under a steep roof.
void DrawHouse(Brush& b, Vec2 at, float width, float height, const Color& wall) {
  const Look plain{.round = 4, .light = 0.12f, .shade = 0.2f, .rim = 0, .shine = Mist};
  const float half = width / 2, top = at.y + height, roof = width * b.Chance(0.55f, 0.85f);
  if (b.Chance(0, 1) > 0.5f) b.Fill(Box({at.x + half * 0.3f, top, 2.5f, roof * 0.9f}), Mix(wall, Slate, 0.3f));
  b.Solid(Box({at.x - half, at.y - 6, width, height + 6}, 1), wall, plain);
  b.Solid(Polygon({{at.x - half - 2, top - 1}, {at.x + half + 2, top - 1}, {at.x, top + roof}}, 1),
          Mix(wall, Slate, 0.45f), plain);
  for (float y = at.y + 7; y < top - 2; y += 10) {
    for (const float side : {-0.45f, 0.45f}) {
      if (b.Chance(0, 1) > 0.5f) DrawWindow(b, {at.x + side * half, y}, 1.4f);
    }
  }
}

// A pillar of rock that widens at both ends.
Shape Pillar(Brush& b, float x, float waist) {
  const auto seed = b.Seed();
  return [=](Vec2 p) {
    const float end = std::abs(p.y - Height * 0.5f) / (Height * 0.5f);
    const float uneven = (Clouds({p.y, x}, 60, seed) - 0.5f) * 26 + (Noise({p.y, x}, 13, seed + 9) - 0.5f) * 5;
    return (std::abs(p.x - x + 10 * std::sin(p.y / 90)) - waist * (1 + 1.3f * end * end * end) - uneven) * 0.8f;
  };
}

void DrawTown(Brush& b) {
  const Color light = Mix(Haze, Mix(Mist, Violet, 0.12f), 0.5f);
  b.Fill(Everywhere(), [&](Vec2 p) { return Mix(light, Haze, Clamp01(p.y / Height * 1.15f - 0.12f)); });
  for (const float x : {150.f, 470.f, 800.f})
    b.Soft(Ellipse({x, 230}, {130, 120}), 120, Mix(Mist, Violet, 0.1f).WithAlpha(0.3f));
  const auto drawRow = [&](std::vector<float> places, float waist, const Color& rock) {
    for (const float x : places) {
      b.Solid(Pillar(b, x, waist * b.Chance(0.8f, 1.25f)), rock,
              {.round = 26, .light = 0.13f, .shade = 0.2f, .rim = 0, .grain = 0.03f, .shine = Mist});
    }
  };
  drawRow({60, 300, 640, 890}, 20, Mix(light, Haze, 0.35f));
  const Color slope = Mix(light, Haze, 0.42f);  // far below, a quarter of the town on a slope
  const auto ridge = [](float x) { return 168 + 30 * Swell(x, 2, 0.1f) + 9 * Swell(x, 5, 0.4f); };
  for (float x = 6; x < Width - 8; x += b.Chance(13, 24)) {
    DrawHouse(b, {x, ridge(x) - 4}, b.Chance(13, 18), b.Chance(10, 26), Mix(slope, Slate, b.Chance(0, 0.12f)));
  }
  b.Fill([&](Vec2 p) { return (p.y - ridge(p.x)) * 0.9f; },
         [&](Vec2 p) { return Mix(slope, light, 0.7f * Clamp01((ridge(p.x) - p.y) / 90)); });
  const Color rope = Mix(Haze, Slate, 0.6f);
  for (const auto& [from, to, y] : {std::tuple(150.f, 520.f, 262.f), std::tuple(520.f, 770.f, 332.f)}) {
    const auto hang = Bend({from, y}, {(from + to) / 2, y - 44}, {to, y + 12});  // bridges of rope
    b.Fill(Stroke(hang, 2.4f), rope);
    b.Fill(Stroke(Bend({from, y + 15}, {(from + to) / 2, y - 27}, {to, y + 27}), 1), rope);
    for (std::size_t i = 1; i < hang.size(); i += 2) b.Fill(Stroke({hang[i], hang[i] + Vec2{0, 15}}, 1), rope);
    const Vec2 lamp = hang[hang.size() / 2] + Vec2{0, 18};
    b.Glow(lamp, 22, Amber.WithAlpha(0.35f));
    b.Fill(Circle(lamp, 2.2f), Lamp);
  }
  const Color rock = Mix(Haze, light, 0.12f);
  drawRow({150, 520, 770}, 30, rock);
  for (const float x : {150.f, 520.f, 770.f}) {  // houses cling to the pillars
    for (float y = 112 + b.Chance(0, 50); y < 430; y += b.Chance(66, 100)) {
      const float reach = b.Chance(32, 52), middle = x + b.Chance(-16, 16);
      for (float at = middle - reach + 8; at < middle + reach - 4;) {
        const float width = b.Chance(14, 21);
        const Color wall = Mix(rock, b.Chance(0, 1) > 0.5f ? Slate : Clay, b.Chance(0.05f, 0.2f));
        DrawHouse(b, {at, y}, width, b.Chance(14, 30), wall);
        at += width * b.Chance(0.85f, 1.2f);
      }
      const Shape ledge = Ellipse({middle, y - 3}, {reach, b.Chance(28, 40)}) & Box({0, 0, Width, y});
      b.Solid(ledge.Rough(3, 18, b.Seed()), rock,
              {.round = 12, .light = 0.1f, .shade = 0.25f, .rim = 0, .shine = Mist});
    }
  }
  // High levels see it several times, one above the other: both ends lose themselves in the same haze.
  b.Fill(Everywhere(), [](Vec2 p) {
    const float end = Clamp01(1 - Min(p.y / 130, (Height - p.y) / 70));
    return Haze.WithAlpha(end * end * (3 - 2 * end));
  });
}
const Picture far("backdrops/far", Size, DrawTown, Layer);

// Other quarters, in other air.
template <const Color& Air>
void DrawQuarter(Brush& b) {
  DrawTown(b);
  b.Fill(Everywhere(), Air);
}
constexpr Color Damp = Teal.WithAlpha(0.3f), Dusk = Mix(Violet, Rose, 0.5f).WithAlpha(0.3f);
const Picture farDamp("backdrops/far_damp", Size, DrawQuarter<Damp>, Layer);
const Picture farDusk("backdrops/far_dusk", Size, DrawQuarter<Dusk>, Layer);

// Vaults of masonry; one sees through the arches.
void DrawVaults(Brush& b) {
  constexpr int Arches = 3;
  constexpr float Span = Width / Arches;
  const Color wall = Mix(Haze, Slate, 0.1f);
  const Shape opening = [=](Vec2 p) {
    const float x = p.x - std::floor(p.x / Span) * Span;
    return Box({Span / 2 - 122, -200, 244, 604}, 122)({x, p.y});
  };
  const Shape window = [=](Vec2 p) {  // a pair above each arch, for levels that reach up there
    const float x = p.x - std::floor(p.x / Span * 2) * Span / 2;
    return (Box({Span / 4 - 26, 452, 52, 88}, 26) | Box({Span / 4 - 26, 452, 52, 50}, 1))({x, p.y});
  };
  const Shape stones = Box({0, -1000, Width, 3000}) - opening - window;
  b.Fill(stones, [&](Vec2 p) { return Mix(wall, Slate, Clamp01(p.y / Height) * 0.2f); });
  b.Inside(stones, [&] {
    constexpr float Course = 24;
    for (int row = 0; row < 24; ++row) {
      for (float x = row % 2 ? 0 : -24; x < Width; x += 48) {
        if (b.Chance(0, 1) > 0.38f) continue;
        const Rect brick{x + 1.5f, static_cast<float>(row) * Course + 1.5f, 45, Course - 3};
        b.Fill(Box(brick, 4), Mix(Haze, Mist, b.Chance(0, 0.4f)).WithAlpha(b.Chance(0.08f, 0.25f)));
      }
    }
  });
  const Look carved{.round = 5, .light = 0.18f, .shade = 0.25f, .rim = 0.8f, .shine = Mist};
  b.Solid(Box({-40, Height - 16, Width + 80, 14}, 3), Mix(wall, Mist, 0.2f), carved);  // the next row stands on it
  for (int i = 0; i < 2 * Arches; ++i) {
    const Vec2 centre{Span / 2 * (static_cast<float>(i) + 0.5f), 514};
    for (int stone = 0; stone <= 6; ++stone) {
      const float turn = 30.f * static_cast<float>(stone);
      const Vec2 at = centre + Vec2{32, 0}.Rotated(turn);
      b.Solid(Box(Rect::Around(at, {14, 15}), 4).Turned(turn, at),
              Mix(Mix(wall, Mist, 0.16f), Slate, b.Chance(0, 0.25f)), carved);
    }
    b.Solid(Box(Rect::Around(centre - Vec2{0, 66}, {84, 13}), 4), Mix(wall, Mist, 0.2f), carved);
  }
  for (int i = 0; i < Arches; ++i) {  // stones around each arch
    const Vec2 centre{Span * (static_cast<float>(i) + 0.5f), 282};
    for (int stone = 0; stone <= 14; ++stone) {
      const float turn = 180.f * static_cast<float>(stone) / 14;
      const Vec2 at = centre + Vec2{129, 0}.Rotated(turn);
      b.Solid(Box(Rect::Around(at, {25, 25}), 5).Turned(turn, at),
              Mix(Mix(wall, Mist, 0.2f), Slate, b.Chance(0, 0.25f)),
              {.round = 6, .light = 0.2f, .shade = 0.25f, .rim = 0.8f, .shine = Mist});
    }
    for (const float side : {-129.f, 129.f}) {
      for (float y = 6; y < 276; y += 29) {
        const Vec2 at = centre + Vec2{side, y - 282 + 8};
        b.Solid(Box(Rect::Around(at, {27, 26}), 5), Mix(Mix(wall, Mist, 0.16f), Slate, b.Chance(0, 0.25f)),
                {.round = 6, .light = 0.16f, .shade = 0.25f, .rim = 0.8f, .shine = Mist});
      }
    }
  }
}
const Picture middle("backdrops/middle", Size, DrawVaults, Layer);

}  // namespace
}  // namespace pictures
