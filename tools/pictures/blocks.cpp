// Ground: cool and still. Blocks reach to the edge of their cell, so that a wall has no gaps; the edges lie over the
// border between ground and air and hide that the ground is made of squares.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Max;
using engine::Min;

constexpr Color Soil = Mix(Deep, Slate, 0.45f);
constexpr Color Mortar = Mix(Night, Deep, 0.55f);
constexpr Look Rock{.round = 9, .light = 0.3f, .shade = 0.4f, .rim = 2, .grain = 0.1f, .shine = Mist};

Shape Pebble(Brush& b, Vec2 at, float size) {
  return Ellipse(at, {size, size * b.Chance(0.6f, 0.85f)}).Turned(b.Chance(-30, 30), at).Rough(1.6f, 9, b.Seed());
}

void DrawEarth(Brush& b) {
  const auto seed = b.Seed();
  const Rect cell = b.Area();
  b.Fill(Everywhere(), [&](Vec2 p) {
    // The same colour along all borders: any two blocks fit.
    const float inner = Clamp01(Min(Min(p.x, cell.width - p.x), Min(p.y, cell.height - p.y)) / 18);
    const float uneven = (Clouds(p, 26, seed) - 0.5f) * inner;
    return uneven > 0 ? Mix(Soil, Stone, uneven * 0.5f) : Mix(Soil, Night, -uneven * 0.9f);
  });
  for (int i = 0; i < 9; ++i) {
    const Vec2 at{b.Chance(7, 89), b.Chance(7, 89)};
    b.Fill(Pebble(b, at, b.Chance(1.5f, 3.5f)), Mix(Soil, Ink, 0.35f));
  }
  for (int i = 0; i < 4; ++i) {
    const float size = b.Chance(4, 9 - static_cast<float>(i));
    const Vec2 at{b.Chance(14, 82), b.Chance(14, 82)};
    const Shape pebble = Pebble(b, at, size);
    b.Soft(pebble.Moved({1, -2}), 3, Ink.WithAlpha(0.35f));
    b.Solid(pebble, Mix(Soil, Stone, b.Chance(0.25f, 0.6f)),
            {.round = size, .shade = 0.35f, .rim = 1.2f, .shine = Mist});
  }
}

// Each variant is laid in another way.
std::vector<Rect> Masonry(int variant) {
  switch (variant) {
    case 1:
      return {{0, 0, 96, 96}};
    case 2:
      return {{0, 0, 96, 46}, {0, 46, 44, 50}, {44, 46, 52, 50}};
    case 3:
      return {{0, 0, 40, 50}, {40, 0, 56, 50}, {0, 50, 96, 46}};
    default:
      return {{0, 0, 58, 96}, {58, 0, 38, 48}, {58, 48, 38, 48}};
  }
}

void DrawStone(Brush& b) {
  b.Fill(Everywhere(), Mortar);
  for (const Rect& place : Masonry(b.Variant())) {
    const Rect stone{place.x + 1.5f, place.y + 1.5f, place.width - 3, place.height - 3};
    const Shape shape = Box(stone, 10).Rough(1.3f, 16, b.Seed());
    b.Solid(shape, Mix(Slate, Stone, b.Chance(0.12f, 0.4f)), Rock);
    b.Inside(shape, [&] {
      for (int i = 0; i < 3; ++i) {
        const Vec2 at{b.Chance(place.x, place.x + place.width), b.Chance(place.y, place.y + place.height)};
        b.Fill(Pebble(b, at, b.Chance(1, 2.6f)), Ink.WithAlpha(0.28f));
      }
      if (place.width > 50 && place.height > 50) {
        b.Crack({place.x + b.Chance(10, 35), place.y + place.height}, -65, b.Chance(30, 55));
      }
    });
  }
}

void DrawOre(Brush& b) {
  DrawStone(b);
  const int count = 3 + b.Variant() % 2;
  for (int i = 0; i < count; ++i) {
    const float turn = 360.f * static_cast<float>(i) / static_cast<float>(count) + b.Chance(-20, 20);
    const Vec2 at = b.Middle() + Vec2{b.Chance(16, 27), 0}.Rotated(turn);
    const float size = b.Chance(7, 12);
    std::vector<Vec2> corners;
    const float start = b.Chance(0, 60), length = b.Chance(1, 1.45f);
    for (int corner = 0; corner < 6; ++corner) {
      const Vec2 way = Vec2{size * b.Chance(0.7f, 1), 0}.Rotated(start + 60.f * static_cast<float>(corner));
      corners.push_back(at + Vec2{way.x * length, way.y});
    }
    const Shape nugget = Polygon(corners, 1.5f);
    b.Soft(nugget.Grown(2), 4, Ink.WithAlpha(0.55f));
    b.Solid(nugget, Mix(Amber, Ember, 0.15f), {.round = 7, .light = 0.55f, .shade = 0.5f, .rim = 2});
    b.Inside(nugget, [&] {
      b.Fill(Polygon({at, corners[2], corners[1]}), Lamp.WithAlpha(0.75f));
      b.Fill(Polygon({at, corners[3], corners[2]}), Cream.WithAlpha(0.3f));
    });
    b.Glow(at, size * 2.4f, Amber.WithAlpha(0.14f));
  }
}

const Picture earth("blocks/earth", {96, 96}, DrawEarth, {.variants = 4});
const Picture stone("blocks/stone", {96, 96}, DrawStone, {.variants = 4});
const Picture ore("blocks/ore", {96, 96}, DrawOre, {.variants = 4});

// --- Edges: their middle line is the border. They wrap, and begin and end at one height.

float Wave(float along, std::uint32_t seed) {
  const float ends = Clamp01(Min(along, Cell - along) / 16);
  return ends * (Clouds({along, 0}, 24, seed) - 0.4f);
}

// Rubble from below the line up to `high` above it. `out` tells how far a point lies beyond the border, `along` where.
template <class Out, class Along>
void DrawRubble(Brush& b, Out out, Along along, float high, const Color& color, float light) {
  const auto seed = b.Seed();
  const Shape crust = [=](Vec2 p) { return out(p) - high * (0.5f + Wave(along(p), seed)); };
  b.Fill(crust, [=](Vec2 p) {
    const float depth = -crust(p);
    Color lit = Mix(color, Mist, light * Clamp01(1 - depth / 7));
    lit = Mix(lit, Ink, 0.25f * (Clouds(p, 12, seed + 3)));
    return lit.WithAlpha(Clamp01((22 - depth) / 16));
  });
  b.Fill(crust.Rim(1.6f), Mix(color, light > 0.2f ? Mist : Ink, 0.55f).WithAlpha(0.8f));
}

const Picture edgeTop("blocks/edge_top", {96, 48},
                      [](Brush& b) {
                        for (int i = 0; i < 2; ++i) {
                          const Vec2 at{b.Chance(14, 82), 25};
                          b.Solid(Pebble(b, at, b.Chance(4, 8)), Mix(Slate, Stone, b.Chance(0.1f, 0.7f)), Rock);
                        }
                        DrawRubble(
                            b, [](Vec2 p) { return p.y - 24; }, [](Vec2 p) { return p.x; }, 9, Mix(Slate, Stone, 0.35f),
                            0.4f);
                        if (b.Variant() % 2 == 0) return;
                        const float from = b.Chance(16, 50);  // grass
                        for (int i = 0; i < 7; ++i) {
                          const Vec2 foot{from + static_cast<float>(i) * 4, 24};
                          const Vec2 tip = foot + Vec2{b.Chance(-5, 5), b.Chance(8, 17)};
                          b.Fill(Drop(foot, 1.8f, tip, 0.5f), Mix(Mix(Moss, Leaf, b.Chance(0, 0.6f)), Deep, 0.28f));
                        }
                      },
                      {.variants = 4});

// Moss that hangs over the upper side of a block, a little different everywhere.
const Picture edgeCushion("blocks/edge_cushion", {96, 96},
                          [](Brush& b) {
                            constexpr float Ground = Cell / 2;
                            const auto seed = b.Seed();
                            for (int i = 0; i < 34; ++i) {
                              const Vec2 foot{b.Chance(5, 91), Ground - 2};
                              const Vec2 tip = foot + Vec2{b.Chance(-4, 4), b.Chance(3, 9)};
                              b.Fill(Drop(foot, 3.4f, tip, 1.6f),
                                     Mix(Mix(Moss, Leaf, b.Chance(0, 0.35f)), Deep, b.Chance(0.3f, 0.45f)));
                            }
                            const Shape cushion = [seed](Vec2 p) {
                              const float inner = Clamp01(Min(p.x, Cell - p.x) / 14);  // its ends fit its neighbours
                              const float depth =
                                  10 + 22 * Clouds({p.x, 0}, 22, seed) + 6 * Noise({p.x, 9}, 6, seed + 5);
                              const float below = (Ground - engine::Lerp(23, depth, inner) - p.y) * 0.7f;
                              return Max(below, p.y - Ground);
                            };
                            b.Soft(cushion.Moved({2, -4}) & Box({0, 0, Cell, Ground}), 5, Ink.WithAlpha(0.4f));
                            b.Solid(
                                cushion, Mix(Moss, Deep, 0.42f),
                                {.round = 9, .light = 0.2f, .shade = 0.35f, .rim = 0, .grain = 0.16f, .shine = Leaf});
                            for (int i = 0; i < 26; ++i) {
                              const Vec2 at{b.Chance(3, 93), b.Chance(Ground - 26, Ground - 1)};
                              if (cushion(at) > -2) continue;
                              b.Fill(Ellipse(at, {b.Chance(1.5f, 3), b.Chance(1, 1.8f)}).Turned(b.Chance(-40, 40), at),
                                     Mix(Mix(Moss, Leaf, b.Chance(0, 0.7f)), Deep, 0.3f));
                            }
                          },
                          {.variants = 4});

// Where it ends over a corner of ground on the left.
const Picture edgeCushionEnd("blocks/edge_cushion_end", {48, 96}, [](Brush& b) {
  const Shape end = Melted(Ellipse({18, 39}, {13, 10}), Ellipse({20, 31}, {8, 10}), 4).Rough(1.5f, 8, b.Seed());
  b.Soft(end.Moved({2, -3}), 4, Ink.WithAlpha(0.35f));
  b.Solid(end, Mix(Moss, Deep, 0.42f),
          {.round = 9, .light = 0.2f, .shade = 0.35f, .rim = 1.2f, .grain = 0.16f, .shine = Leaf});
  for (int i = 0; i < 5; ++i) {
    const Vec2 foot{b.Chance(12, 28), 43};
    b.Fill(Drop(foot, 3, foot + Vec2{b.Chance(1, 6), b.Chance(4, 9)}, 1.5f),
           Mix(Mix(Moss, Leaf, b.Chance(0, 0.35f)), Deep, b.Chance(0.3f, 0.45f)));
  }
});

const Picture edgeMoss("blocks/edge_moss", {96, 48},
                       [](Brush& b) {
                         for (int i = 0; i < 34; ++i) {
                           const Vec2 foot{b.Chance(5, 91), 22};
                           const Vec2 tip = foot + Vec2{b.Chance(-4, 4), b.Chance(3, 9)};
                           b.Fill(Drop(foot, 3.4f, tip, 1.6f),
                                  Mix(Mix(Moss, Leaf, b.Chance(0, 0.35f)), Deep, b.Chance(0.3f, 0.45f)));
                         }
                         if (b.Variant() > 2) return;
                         for (int i = 0; i < 2 + b.Variant(); ++i) {  // mushrooms that glow a little
                           const Vec2 foot{b.Chance(20, 76), 25.6f};
                           const Vec2 cap = foot + Vec2{b.Chance(-2, 2), b.Chance(7, 13)};
                           b.Glow(cap, 13, Sky.WithAlpha(0.22f));
                           b.Fill(Stroke({foot, cap}, 2.6f), Mix(Cream, Sky, 0.35f));
                           b.Solid(Ellipse(cap, {5.5f, 4.5f}) & Box({0, cap.y - 0.5f, 96, 20}), Mix(Sky, Teal, 0.3f),
                                   {.round = 4, .light = 0.6f, .rim = 0.8f});
                         }
                       },
                       {.variants = 4});

const Picture edgeSide("blocks/edge_side", {48, 96},  // of ground on the left; mirrored for the other side
                       [](Brush& b) {
                         DrawRubble(
                             b, [](Vec2 p) { return p.x - 24; }, [](Vec2 p) { return p.y; }, 8, Mix(Deep, Slate, 0.6f),
                             0.16f);
                       },
                       {.variants = 2});

const Picture edgeBottom("blocks/edge_bottom", {96, 48},
                         [](Brush& b) {
                           for (int i = 0; i < 2; ++i) {
                             const Vec2 at{b.Chance(14, 82), 24};
                             const float length = b.Chance(5, 15);
                             b.Solid(Drop(at, b.Chance(4, 7), at - Vec2{b.Chance(-2, 2), length}, 1),
                                     Mix(Deep, Slate, 0.6f), {.round = 5, .light = 0.2f, .rim = 1.5f, .shine = Mist});
                           }
                           DrawRubble(
                               b, [](Vec2 p) { return 24 - p.y; }, [](Vec2 p) { return p.x; }, 8,
                               Mix(Deep, Slate, 0.45f), 0.04f);
                         },
                         {.variants = 3});

const Picture edgeCorner("blocks/edge_corner", {48, 48}, [](Brush& b) {  // where a top meets a side on the right
  const Shape ground = Box({-100, -100, 124, 124}, 7);
  b.Inside(Circle({22, 22}, 17), [&] {
    DrawRubble(b, [&](Vec2 p) { return ground(p); }, [](Vec2) { return 0.f; }, 9, Mix(Slate, Stone, 0.2f), 0.3f);
  });
});

}  // namespace
}  // namespace pictures
