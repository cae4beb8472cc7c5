// Ground: brown earth that can be dug, grey stone that cannot. Blocks reach to the edge of their cell, so that a wall
// has no gaps. Separate edge pictures cover the border between ground and air: they hide the square grid, and catch the
// light, so that players see from afar where they can stand.
#include <cmath>

#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Max;
using engine::Min;

constexpr Color Soil = Mix(Earth, Clay, 0.3f);
constexpr Color Rockface = Mix(Mix(Slate, Stone, 0.6f), Clay, 0.1f);  // blue enough to be grey in the light of a lamp
constexpr Color Mortar = Mix(Night, Slate, 0.55f);
constexpr Look Rock{.round = 9, .light = 0.3f, .shade = 0.4f, .rim = 2, .grain = 0.1f, .shine = Mist};

Shape Pebble(Brush& b, Vec2 at, float size) {
  return Ellipse(at, {size, size * b.Chance(0.6f, 0.85f)}).Turned(b.Chance(-30, 30), at).Rough(1.6f, 9, b.Seed());
}

void DrawEarth(Brush& b) {
  const auto seed = b.Seed();
  const Rect cell = b.Area();
  b.Fill(Everywhere(), [&](Vec2 p) {
    // The same along all borders, so that any two blocks fit and the layers continue from one to the next.
    const float inner = Clamp01(Min(Min(p.x, cell.width - p.x), Min(p.y, cell.height - p.y)) / 18);
    const float sideways = Clamp01(Min(p.x, cell.width - p.x) / 18);
    const float height = p.y + sideways * (Clouds({p.x, 0}, 40, seed + 4) - 0.5f) * 16;
    const float layer = std::sin(height / cell.height * 2 * 2 * engine::Pi);
    const float uneven = (Clouds(p, 26, seed) - 0.5f) * inner + 0.07f * layer;
    return uneven > 0 ? Mix(Soil, Sand, uneven * 0.6f) : Mix(Soil, Ink, -uneven * 0.7f);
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
    b.Solid(pebble, Mix(Clay, Sand, b.Chance(0.2f, 0.7f)), {.round = size, .shade = 0.35f, .rim = 1.2f});
  }
}

// Each variant is laid differently, in two courses.
constexpr float Course = 48;
std::vector<Rect> Masonry(int variant) {
  switch (variant) {
    case 1:
      return {{0, 0, 96, Course}, {0, Course, 54, Course}, {54, Course, 42, Course}};
    case 2:
      return {{0, 0, 96, Course}, {0, Course, 44, Course}, {44, Course, 52, Course}};
    case 3:
      return {{0, 0, 43, Course}, {43, 0, 53, Course}, {0, Course, 96, Course}};
    default:
      return {{0, 0, 52, 96}, {52, 0, 44, Course}, {52, Course, 44, Course}};
  }
}

// A hewn stone of a wall.
void DrawHewn(Brush& b, const Rect& place) {
  const Rect stone{place.x + 1.5f, place.y + 1.5f, place.width - 3, place.height - 3};
  const Shape shape = Box(stone, 10).Rough(1.3f, 16, b.Seed());
  b.Solid(shape, Mix(Rockface, b.Chance(0, 1) > 0.5f ? Stone : Slate, b.Chance(0, 0.35f)), Rock);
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

void DrawStone(Brush& b) {
  b.Fill(Everywhere(), Mortar);
  for (const Rect& place : Masonry(b.Variant())) DrawHewn(b, place);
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

// False rock: looks like a wall that no lamp reaches.
void DrawDarkWall(Brush& b) {
  b.Fill(Everywhere(), Mortar);
  for (int cell = 0; cell < 4; ++cell) {
    const Vec2 corner{static_cast<float>(cell % 2) * 96, static_cast<float>(cell / 2) * 96};
    for (const Rect& place : Masonry(cell)) {
      DrawHewn(b, {place.x + corner.x, place.y + corner.y, place.width, place.height});
    }
  }
  b.Fill(Everywhere(), Ink.WithAlpha(0.5f));
}

const Picture earth("blocks/earth", {96, 96}, DrawEarth, {.variants = 8});
const Picture stone("blocks/stone", {96, 96}, DrawStone, {.variants = 4});
const Picture ore("blocks/ore", {96, 96}, DrawOre, {.variants = 4});
const Picture dark("mechanics/dark", {192, 192}, DrawDarkWall, {.cut = {.pixelsPerUnit = Cell}});

// Throws a soft shadow around itself, so that lamplight nearby does not end in a line. The inside is stretched.
constexpr int ShadeReach = 72;
const Picture darkShade("mechanics/dark_shade", {2 * ShadeReach + 2, 2 * ShadeReach + 2},
                        [](Brush& b) {
                          b.Fill(Everywhere(), [&](Vec2 p) {
                            const float near = Clamp01(1 - (p - b.Middle()).Length() / ShadeReach);
                            return Ink.WithAlpha(0.85f * near * near * (3 - 2 * near));
                          });
                        },
                        {.cut = {.pixelsPerUnit = Cell, .borders = {ShadeReach, ShadeReach, ShadeReach, ShadeReach}}});

// Details that lie across the border of two blocks, to hide the square grid. A close look reveals things that others
// have left here.
const Picture joint("blocks/joint", {80, 64},
                    [](Brush& b) {
                      const float width = b.Chance(38, 60);
                      const Rect place{(80 - width) / 2, 8, width, Course};
                      b.Fill(Box(place, 4), Mortar);
                      DrawHewn(b, place);
                    },
                    {.variants = 6});

const Picture carved("blocks/joint_carved", {80, 64}, [](Brush& b) {
  const Rect place{10, 8, 60, Course};
  b.Fill(Box(place, 4), Mortar);
  DrawHewn(b, place);
  const Shape flame = Melted(Circle({40, 27}, 9), Drop({40, 30}, 6, {42, 47}, 1), 5);
  b.Fill(flame.Moved({0.8f, -1.2f}).Rim(3), Mist.WithAlpha(0.35f));
  b.Fill(flame.Rim(3), Ink.WithAlpha(0.45f));
});

const Picture pebbles("blocks/joint_pebbles", {64, 64},
                      [](Brush& b) {
                        for (int i = 0; i < 1 + b.Variant() % 3; ++i) {
                          const float size = b.Chance(3, 9);
                          const Shape pebble = Pebble(b, b.Middle() + Vec2{b.Chance(-20, 20), b.Chance(-20, 20)}, size);
                          b.Soft(pebble.Moved({1, -2}), 3, Ink.WithAlpha(0.35f));
                          b.Solid(pebble, Mix(Clay, Sand, b.Chance(0.1f, 0.6f)),
                                  {.round = size, .shade = 0.35f, .rim = 1.2f});
                        }
                      },
                      {.variants = 4});

constexpr Color Old = Mix(Mix(Sand, Clay, 0.45f), Cream, 0.12f);

const Picture fossil("blocks/joint_fossil", {64, 64}, [](Brush& b) {
  b.Soft(Circle({33, 30}, 19), 5, Ink.WithAlpha(0.4f));
  for (int i = 0; i < 26; ++i) {  // its chambers, from the middle outwards
    const float share = static_cast<float>(i) / 25;
    const Vec2 at = Vec2{32, 32} + Vec2{2 + 13 * share, 0}.Rotated(-920 * share + 40);
    b.Solid(Circle(at, 1.8f + 4.6f * share), Old, {.round = 5, .shade = 0.5f, .rim = 1});
  }
});

const Picture bone("blocks/joint_bone", {64, 64}, [](Brush& b) {
  const auto knobs = [](Vec2 at) { return Circle(at + Vec2{-3, 4}, 4.6f) | Circle(at + Vec2{4, -3}, 4.6f); };
  const Shape bone =
      Melted(Stroke({{20, 22}, {44, 42}}, 6), knobs({18, 21}) | knobs({46, 43}), 3).Rough(0.8f, 8, b.Seed());
  b.Soft(bone.Moved({1, -2}), 4, Ink.WithAlpha(0.4f));
  b.Solid(bone, Old, {.round = 5, .shade = 0.45f, .rim = 1.2f});
});

// The dark deep in the ground: one picture for each combination of corners that touch no air. The variant is their sum:
// 1 for the lower left, 2 the lower right, 4 the upper left, 8 the upper right.
const Picture depth("blocks/depth", {48, 48},
                    [](Brush& b) {
                      const auto corner = [&b](int which) { return b.Variant() & which ? 1.f : 0.f; };
                      const auto smooth = [](float t) { return t * t * (3 - 2 * t); };
                      b.Fill(Everywhere(), [&](Vec2 p) {
                        const float right = smooth(p.x / b.Size().x), up = smooth(p.y / b.Size().y);
                        const float deep = engine::Lerp(engine::Lerp(corner(1), corner(2), right),
                                                        engine::Lerp(corner(4), corner(8), right), up);
                        return Ink.WithAlpha(0.53f * deep);  // above half, or it would be drawn with a soft rim
                      });
                    },
                    {.variants = 15, .cut = {.pixelsPerUnit = Cell / 2}});

// --- Edges: their middle line is the border. They wrap, starting and ending at the same height.

float Wave(float along, std::uint32_t seed) {
  const float ends = Clamp01(Min(along, Cell - along) / 16);
  return ends * (Clouds({along, 0}, 24, seed) - 0.4f);
}

// The material of the border, and the light that it catches.
struct Crust {
  Color color, shine;
  float width;  // of the lit rim
  float high = 8;
  Vec2 shadow{2, -4};
};

// From below the line up to `high` above it. `out` is a point's distance beyond the border, `along` its position on it.
template <class Out, class Along>
void DrawCrust(Brush& b, Out out, Along along, const Crust& look) {
  const auto seed = b.Seed();
  const Shape crust = [=](Vec2 p) { return out(p) - look.high * (0.5f + Wave(along(p), seed)); };
  // A shadow on the background.
  b.Inside(Everywhere() - crust.Grown(-1), [&] { b.Soft(crust.Moved(look.shadow), 9, Ink.WithAlpha(0.45f)); });
  b.Fill(crust, [=](Vec2 p) {
    const float depth = -crust(p);
    const float lit = Clamp01(1 - depth / 13);
    const Color color = Mix(Mix(look.color, look.shine, 0.35f * lit * lit), Ink, 0.2f * Clouds(p, 12, seed + 3));
    return color.WithAlpha(Clamp01((24 - depth) / 20));
  });
  // As if painted by hand: of varying width and strength.
  const auto uneven = [=](Vec2 p) { return Clouds({along(p), 50}, 18, seed + 6); };
  const Shape rim = [=](Vec2 p) {
    const float depth = -crust(p), ends = Clamp01(Min(along(p), Cell - along(p)) / 10);
    return Max(-depth, depth - look.width * (1 + ends * 1.5f * (uneven(p) - 0.5f)));
  };
  b.Fill(rim, [=](Vec2 p) { return look.shine.WithAlpha(0.65f + 0.35f * uneven({along(p) + 30, 0})); });
}

constexpr Crust StoneTop{Rockface, Mix(Mist, Cream, 0.65f), 4, 9};
constexpr Crust StoneSide{Rockface, Mix(Mist, Cream, 0.3f), 3};
constexpr Crust StoneBottom{Rockface, Mist, 2.4f};
constexpr Crust EarthSide{Soil, Mix(Sand, Cream, 0.45f), 3.2f};
constexpr Crust EarthBottom{Soil, Mix(Sand, Cream, 0.15f), 2.6f};

const Picture edgeTop("blocks/edge_top", {96, 48},
                      [](Brush& b) {
                        for (int i = 0; i < 2; ++i) {
                          const Vec2 at{b.Chance(14, 82), 25};
                          b.Solid(Pebble(b, at, b.Chance(4, 8)), Mix(Rockface, Mist, b.Chance(0.1f, 0.5f)), Rock);
                        }
                        DrawCrust(b, [](Vec2 p) { return p.y - 24; }, [](Vec2 p) { return p.x; }, StoneTop);
                        if (b.Variant() % 2 == 0) return;
                        const float from = b.Chance(16, 50);  // grass
                        for (int i = 0; i < 7; ++i) {
                          const Vec2 foot{from + static_cast<float>(i) * 4, 24};
                          const Vec2 tip = foot + Vec2{b.Chance(-5, 5), b.Chance(8, 17)};
                          b.Fill(Drop(foot, 1.8f, tip, 0.5f), Mix(Mix(Moss, Leaf, b.Chance(0, 0.6f)), Deep, 0.2f));
                        }
                      },
                      {.variants = 4});

// Moss that hangs over the upper side of a block, slightly different everywhere.
const Picture edgeCushion(
    "blocks/edge_cushion", {96, 96},
    [](Brush& b) {
      constexpr float Ground = Cell / 2;
      const auto seed = b.Seed();
      for (int i = 0; i < 34; ++i) {
        const Vec2 foot{b.Chance(5, 91), Ground - 2};
        const Vec2 tip = foot + Vec2{b.Chance(-4, 4), b.Chance(3, 9)};
        b.Fill(Drop(foot, 3.4f, tip, 1.6f), Mix(Mix(Moss, Leaf, b.Chance(0.3f, 0.9f)), Deep, b.Chance(0, 0.15f)));
      }
      for (int i = 0; i < 5; ++i) {  // roots, thinner and thinner
        const float x = b.Chance(8, 88), length = b.Chance(26, 44);
        const auto root =
            Bend({x, Ground}, {x + b.Chance(-8, 8), Ground - length * 0.6f}, {x + b.Chance(-12, 12), Ground - length});
        for (std::size_t part = 1; part < root.size(); ++part) {
          const float thick = 1.7f * (1 - static_cast<float>(part) / 20);
          b.Fill(Stroke({root[part - 1], root[part]}, thick), Mix(Sand, Clay, 0.2f).WithAlpha(0.6f));
        }
      }
      const Shape cushion = [seed](Vec2 p) {
        const float inner = Clamp01(Min(p.x, Cell - p.x) / 14);  // its ends fit its neighbours
        const float depth = 10 + 22 * Clouds({p.x, 0}, 22, seed) + 6 * Noise({p.x, 9}, 6, seed + 5);
        const float below = (Ground - engine::Lerp(23, depth, inner) - p.y) * 0.7f;
        return Max(below, p.y - Ground);
      };
      b.Soft(cushion.Moved({2, -4}) & Box({-20, 0, Cell + 40, Ground - 8}), 5, Ink.WithAlpha(0.4f));
      b.Solid(cushion, Mix(Moss, Deep, 0.3f),
              {.round = 9, .light = 0.2f, .shade = 0.35f, .rim = 0, .grain = 0.16f, .shine = Leaf});
      b.Inside(cushion, [&] {  // its upper side catches the light
        b.Soft(Box({-20, Ground - 5, Cell + 40, 12}), 4, Mix(Leaf, Cream, 0.2f).WithAlpha(0.65f));
      });
      for (int i = 0; i < 26; ++i) {
        const Vec2 at{b.Chance(3, 93), b.Chance(Ground - 26, Ground - 1)};
        if (cushion(at) > -2) continue;
        b.Fill(Ellipse(at, {b.Chance(1.5f, 3), b.Chance(1, 1.8f)}).Turned(b.Chance(-40, 40), at),
               Mix(Mix(Moss, Leaf, b.Chance(0, 0.7f)), Deep, 0.3f));
      }
    },
    {.variants = 4});

// Its ends, over a corner of ground on the left or over stone: they continue the cushion without a visible seam.
const Picture edgeCushionEnd("blocks/edge_cushion_end", {48, 96}, [](Brush& b) {
  const Shape end = Melted(Ellipse({18, 38}, {17, 10}), Ellipse({18, 31}, {12, 9}), 4).Rough(1.5f, 8, b.Seed());
  b.Soft(end.Moved({2, -3}), 4, Ink.WithAlpha(0.35f));
  b.Solid(end, Mix(Moss, Deep, 0.3f),
          {.round = 9, .light = 0.2f, .shade = 0.35f, .rim = 0, .grain = 0.16f, .shine = Leaf});
  b.Inside(end, [&] { b.Soft(Box({-20, 43, Cell, 12}), 4, Mix(Leaf, Cream, 0.2f).WithAlpha(0.65f)); });
  b.Erase(Box({-10, -10, 32, 120}));
  for (int i = 0; i < 5; ++i) {
    const Vec2 foot{b.Chance(20, 30), 43};
    b.Fill(Drop(foot, 3, foot + Vec2{b.Chance(1, 6), b.Chance(4, 9)}, 1.5f),
           Mix(Mix(Moss, Leaf, b.Chance(0.3f, 0.9f)), Deep, b.Chance(0, 0.15f)));
  }
});

const Picture edgeMoss("blocks/edge_moss", {96, 48},
                       [](Brush& b) {
                         for (int i = 0; i < 34; ++i) {
                           const Vec2 foot{b.Chance(5, 91), 22};
                           const Vec2 tip = foot + Vec2{b.Chance(-4, 4), b.Chance(3, 9)};
                           b.Fill(Drop(foot, 3.4f, tip, 1.6f),
                                  Mix(Mix(Moss, Leaf, b.Chance(0.3f, 0.9f)), Deep, b.Chance(0, 0.15f)));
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

// Sides are drawn for ground on the left, and mirrored for ground on the right.
template <const Crust& Look>
void DrawSide(Brush& b) {
  DrawCrust(b, [](Vec2 p) { return p.x - 24; }, [](Vec2 p) { return p.y; }, Look);
}
template <const Crust& Look>
void DrawBottom(Brush& b) {
  for (int i = 0; i < 2; ++i) {
    const Vec2 at{b.Chance(14, 82), 24};
    const float length = b.Chance(5, 15);
    b.Solid(Drop(at, b.Chance(4, 7), at - Vec2{b.Chance(-2, 2), length}, 1), Mix(Look.color, Look.shine, 0.3f),
            {.round = 5, .light = 0.2f, .rim = 1.5f, .shine = Look.shine});
  }
  DrawCrust(b, [](Vec2 p) { return 24 - p.y; }, [](Vec2 p) { return p.x; }, Look);
}
const Picture edgeSide("blocks/edge_side", {48, 96}, DrawSide<StoneSide>, {.variants = 2});
const Picture earthSide("blocks/earth_side", {48, 96}, DrawSide<EarthSide>, {.variants = 2});
const Picture edgeBottom("blocks/edge_bottom", {96, 48}, DrawBottom<StoneBottom>, {.variants = 3});
const Picture earthBottom("blocks/earth_bottom", {96, 48}, DrawBottom<EarthBottom>, {.variants = 3});

const Picture edgeCorner("blocks/edge_corner", {48, 48}, [](Brush& b) {  // where a top meets a side on the right
  const Shape ground = Box({-100, -100, 124, 124}, 7);
  b.Inside(Circle({22, 22}, 17),
           [&] { DrawCrust(b, [&](Vec2 p) { return ground(p); }, [](Vec2) { return 0.f; }, StoneTop); });
});

}  // namespace
}  // namespace pictures
