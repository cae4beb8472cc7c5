// The shutter that covers the screen during scene changes: iron plates, and the beam where the two halves meet, lit by
// the lamp behind. Both tile upwards, plates sideways too. Rotated by 90 degrees it closes from above and below.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

constexpr Color Iron = Mix(Deep, Slate, 0.55f);

void DrawRivet(Brush& b, Vec2 at, float radius, const Color& color) {
  b.Soft(Circle(at + Vec2{1, -2.5f}, radius), 3, Ink.WithAlpha(0.6f));
  b.Solid(Circle(at, radius), color, {.round = radius, .light = 0.5f, .shade = 0.5f, .rim = 1, .shine = Mist});
}

void DrawPlate(Brush& b) {
  b.Fill(Everywhere(), Mix(Iron, Ink, 0.72f));
  const Shape sheet = Box(b.Area(2), 7);
  b.Solid(sheet, Iron, {.round = 7, .light = 0.28f, .shade = 0.4f, .rim = 2, .grain = 0.055f, .shine = Mist});
  b.Inside(sheet.Grown(-3), [&] {
    for (int i = 0; i < 16; ++i) {  // scratches from many journeys
      const Vec2 from{b.Chance(10, 180), b.Chance(10, 180)};
      b.Fill(Stroke({from, from + Vec2{b.Chance(8, 40), 0}.Rotated(b.Chance(-12, 12))}, 1), Mist.WithAlpha(0.06f));
    }
  });
  const Shape panel = Box(b.Area(34), 14);
  b.Solid(panel.Rim(4), Mix(Iron, Ink, 0.3f), {.round = 0, .rim = 0});
  b.Fill(panel.Rim(1.5f).Moved({1, -1.5f}), Mist.WithAlpha(0.14f));
  if (b.Variant() == 2) {  // slits, through which the lamps behind can be seen
    for (const float y : {68.f, 96.f, 124.f}) {
      const Shape slit = Box({62, y - 5, 68, 10}, 5);
      b.Fill(slit.Grown(2.5f), Mix(Iron, Ink, 0.55f));
      b.Fill(slit, Mix(Amber, Ink, 0.45f));
      b.Fill(Box({66, y - 4, 60, 3}, 1.5f), Mix(Amber, Lamp, 0.3f));
      b.Soft(slit, 16, Amber.WithAlpha(0.14f));
    }
  }
  for (int i = 0; i < 4; ++i) {
    const float along = 18 + 52 * static_cast<float>(i);
    for (const Vec2 at : {Vec2{along, 18}, Vec2{along, 174}, Vec2{18, along}, Vec2{174, along}}) {
      DrawRivet(b, at, 5, Mix(Iron, Stone, 0.3f));
    }
  }
}
const Picture plate("shutter/plate", {192, 192}, DrawPlate, {.variants = 2});

// The right edge of the left half; the line of light in its middle belongs to the gap.
const Picture beam("shutter/beam", {96, 192}, [](Brush& b) {
  const Shape whole = Box({0, -40, 84, 272}, 6);
  const Color steel = Mix(Iron, Stone, 0.22f);
  b.Solid(whole, steel, {.round = 9, .light = 0.4f, .shade = 0.1f, .rim = 2, .grain = 0.05f, .shine = Mist});
  b.Inside(whole, [&] {
    for (int i = -1; i < 6; ++i) {  // worn warning stripes
      const float y = 48 * static_cast<float>(i);
      b.Fill(Polygon({{22, y}, {60, y + 38}, {60, y + 62}, {22, y + 24}}), [&](Vec2 p) {
        return Mix(Amber, Ember, 0.25f).WithAlpha(0.62f + 0.2f * Noise({p.x, p.y < 96 ? p.y : 192 - p.y}, 9, 4));
      });
    }
    b.Fill(Box({20, -40, 3, 272}), Ink.WithAlpha(0.45f));
    b.Fill(Box({59, -40, 3, 272}), Ink.WithAlpha(0.45f));
    b.Fill(Box({62, -40, 22, 272}), [](Vec2 p) { return Mix(Amber, Lamp, 0.5f).WithAlpha((p.x - 62) / 22 * 0.55f); });
  });
  for (const float y : {24.f, 72.f, 120.f, 168.f}) DrawRivet(b, {11, y}, 5, Mix(steel, Stone, 0.4f));
  for (const float y : {48.f, 144.f}) DrawRivet(b, {72, y}, 5.5f, Mix(steel, Amber, 0.3f));
});

// Light in the gap, to be drawn with Blend::Add and stretched upwards.
const Picture gap("shutter/gap", {192, 16}, [](Brush& b) {
  b.Fill(Everywhere(), [](Vec2 p) {
    const float near = engine::Clamp01(1 - std::abs(p.x - 96) / 95);
    return Mix(Amber, Cream, near * near).WithAlpha(near * near * near);
  });
});

}  // namespace
}  // namespace pictures
