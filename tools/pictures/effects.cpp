// Particles and light. White ones are tinted where they are used; glowing ones are drawn with Blend::Add.
#include <cmath>

#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

// Paints light, dust and fire in three ways: with Glow, with rings of blurred circles placed by
// Chance, or with a function that works out each point's opacity from its place. The shapes need
// to fade out within the picture, since anything left at the border would show as a straight cut.
// Chance repeats its results for the same picture, so the irregular ones look the same each time
// they are drawn.
constexpr Color White{1, 1, 1, 1};

// Half of Cell as pixels per unit shows the light twice as large as the same pixels would be at
// Cell.
const Picture light("effects/light", {256, 256}, [](Brush& b) { b.Glow(b.Middle(), 127, White); },
                    {.cut = {.pixelsPerUnit = Cell / 2}});

// Rotates behind rewards.
const Picture rays("effects/rays", {384, 384}, [](Brush& b) {
  b.Fill(Circle(b.Middle(), 190), [&](Vec2 at) {
    const Vec2 way = at - b.Middle();
    // Eleven rays. The factor has to be a whole number, or a seam would show on the left, where
    // atan2 jumps from pi to -pi. The clamp makes the rays flat in the middle, with soft sides.
    const float ray = engine::Clamp01(0.5f + 1.6f * std::sin(std::atan2(way.y, way.x) * 11));
    const float fade = engine::Clamp01(1 - way.Length() / 190);
    // The last factor grows from 0 in the middle to 1 at 40 pixels, which hides the point where
    // the rays would crowd together.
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

// A billowing ball of fire, hottest in the middle.
const Picture fire("effects/fire", {96, 96},
                   [](Brush& b) {
                     std::vector<Vec2> bulges{b.Middle()};
                     for (int i = 0; i < 7; ++i)
                       bulges.push_back(b.Middle() + Vec2{b.Chance(17, 24), 0}.Rotated(51.4f * static_cast<float>(i)));
                     const auto draw = [&](float size, const Color& color) {
                       for (const Vec2 at : bulges) {
                         // A smaller size pulls the bulges inwards as well as shrinking them, so
                         // each hotter layer sits inside the last. At size 1 a bulge reaches at
                         // most 24 + 17 * 1.1 = 42.7 of the 48 pixels to the border; the blur
                         // needs the rest.
                         const Vec2 nearer = engine::Lerp(b.Middle(), at, size);
                         b.Soft(Circle(nearer, 17 * size * b.Chance(0.8f, 1.1f)), 5, color);
                       }
                     };
                     draw(1, Ember);
                     draw(0.82f, Amber);
                     draw(0.58f, Lamp);
                     draw(0.3f, Cream);
                   },
                   {.variants = 2});

const Picture smoke("effects/smoke", {96, 96},
                    [](Brush& b) {
                      for (int i = 0; i < 8; ++i) {
                        // The first bulge fills the middle, the other seven stand around it.
                        const Vec2 at =
                            b.Middle() + Vec2{i ? b.Chance(14, 22) : 0, 0}.Rotated(51.4f * static_cast<float>(i));
                        const Shape bulge = Circle(at, b.Chance(13, 19));
                        b.Soft(bulge, 4, Mix(Slate, Clay, 0.3f).WithAlpha(0.95f));
                        b.Soft(Circle(at + Vec2{-4, 5}, 8), 8, Mix(Stone, Sand, 0.4f).WithAlpha(0.6f));
                      }
                    },
                    {.variants = 2});

// The shock wave of an explosion.
const Picture ring("effects/ring", {192, 192}, [](Brush& b) {
  b.Fill(Circle(b.Middle(), 94), [&](Vec2 at) {
    const float out = (at - b.Middle()).Length() / 94;
    // Rises slowly from 0.72 of the radius to full at 0.92, then drops to nothing at 1: soft
    // inside, sharp outside.
    return Mix(Lamp, Cream, 0.5f).WithAlpha(engine::Clamp01((out - 0.72f) / 0.2f) * engine::Clamp01((1 - out) / 0.08f));
  });
});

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
