// Small things that fly, and light. White ones are tinted where they are used; those that shine are drawn with
// Blend::Add.
#include <cmath>

#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

constexpr Color White{1, 1, 1, 1};

const Picture light("effects/light", {256, 256}, [](Brush& b) { b.Glow(b.Middle(), 127, White); },
                    {.cut = {.pixelsPerUnit = Cell / 2}});

// Stands behind what deserves it, and turns.
const Picture rays("effects/rays", {384, 384}, [](Brush& b) {
  b.Fill(Circle(b.Middle(), 190), [&](Vec2 at) {
    const Vec2 way = at - b.Middle();
    const float ray = engine::Clamp01(0.5f + 1.6f * std::sin(std::atan2(way.y, way.x) * 11));
    const float fade = engine::Clamp01(1 - way.Length() / 190);
    return White.WithAlpha(ray * fade * (1 - engine::Clamp01(1 - way.Length() / 40)));
  });
});

const Picture dust("effects/dust", {64, 64},
                   [](Brush& b) {
                     for (int i = 0; i < 6; ++i) {
                       const Vec2 at = b.Middle() + Vec2{b.Chance(2, 12), 0}.Rotated(60.f * static_cast<float>(i) +
                                                                                     b.Chance(-20, 20));
                       b.Soft(Circle(at, b.Chance(6, 10)), 7, White.WithAlpha(0.42f));
                     }
                   },
                   {.variants = 3});

const Picture spark("effects/spark", {32, 32}, [](Brush& b) {
  b.Glow(b.Middle(), 15, Lamp.WithAlpha(0.8f));
  b.Fill(Circle(b.Middle(), 3.2f), Cream);
});

const Picture glint("effects/glint", {64, 64}, [](Brush& b) {
  b.Glow(b.Middle(), 20, White.WithAlpha(0.45f));
  b.Fill(Star(b.Middle(), 30, 4, 4, 0.6f), White);
});

}  // namespace
}  // namespace pictures
