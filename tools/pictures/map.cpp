// The map: an underground floor, seen from above at an angle. Cells are diamonds that float over the dark: where no
// neighbour hides them, their sides show. Closed cells are covered by rubble; the floor of open ones is paved and warm.
#include <algorithm>
#include <array>

#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Max;
using engine::Min;

constexpr float PixelsPerUnit = 192;  // the map is seen from closer than a level
constexpr float HalfWidth = 96, HalfHeight = 50.9f;
constexpr Vec2Int TileSize{196, 232};
constexpr Vec2 Centre{98, 152};  // of the cell; leaves room above for heaps and below for the sides
// The pivot is the centre of the cell as a fraction of the tile, 98 / 196 = 0.5 and 152 / 232,
// about 0.66. The pictures here share it, so floor, rims and overlays of one cell fall exactly on
// each other.
const More OnTile{.cut = {.pivot = {Centre.x / 196, Centre.y / 232}, .pixelsPerUnit = PixelsPerUnit}};
More Variants(int count) {
  More more = OnTile;
  more.variants = count;
  return more;
}

constexpr Color Floor = Mix(Slate, Stone, 0.8f);
constexpr Color Rubble = Mix(Deep, Slate, 0.75f);
constexpr Look Slab{.round = 7, .light = 0.26f, .shade = 0.3f, .rim = 1.4f, .grain = 0.1f, .shine = Mist};
constexpr Look Boulder{.round = 13, .light = 0.4f, .shade = 0.5f, .rim = 1.6f, .grain = 0.1f, .shine = Mist};

// A point on the cell: (0, 0) is its nearest corner, (1, 1) the farthest.
Vec2 On(float u, float v) { return Centre + Vec2{(u - v) * HalfWidth, (u + v - 1) * HalfHeight}; }

Shape Plate(const Rect& part, float gap, float radius) {
  const float g = gap / HalfWidth;
  const float u = part.x + g, v = part.y + g, u2 = part.x + part.width - g, v2 = part.y + part.height - g;
  return Polygon({On(u, v), On(u2, v), On(u2, v2), On(u, v2)}, radius);
}
Shape Diamond(float grown = 0) { return Polygon({On(0, 0), On(1, 0), On(1, 1), On(0, 1)}).Grown(grown); }

// The rock below the cell, fading into the dark.
void DrawSides(Brush& b, const Color& color) {
  constexpr float Deepest = 92;
  const auto seed = b.Seed();
  // The left wall, then the right. Distances along a wall are counted from the nearest corner
  // outwards, so the same formulas serve both.
  for (const float side : {-1.f, 1.f}) {
    // How far a point is below the border of the cell.
    const auto depth = [side](Vec2 p) {
      // Runs from 0 at the nearest corner, where the border is at a height of 101.1, to 1 at the
      // side corner, where it is at 152. Positive depth is below the border.
      const float along = (p.x - Centre.x) * side / HalfWidth;
      return Centre.y - HalfHeight * (1 - along) - p.y;
    };
    // No randomness at the corners, so that neighbours meet without a seam.
    const auto inner = [side](Vec2 p) {
      const float along = (p.x - Centre.x) * side;
      // 0 at both ends of the wall and 1 from 16 pixels inwards; 8 pixels from an end it is 0.5.
      // The random parts of the foot and of the layers are multiplied by it.
      return Clamp01(Min(along, HalfWidth - along) / 16);
    };
    const Shape wall = [=](Vec2 p) {
      const float along = (p.x - Centre.x) * side;
      // At the ends the foot lies 0.78 * 92, about 72 pixels down, for any seed. Between them
      // noise of 0 gives 0.56 and noise of 1 gives 1.18 of the depth. The noise is read at a fixed
      // height, so the foot depends on x alone.
      const float foot = Deepest * (0.78f + (0.62f * Noise({p.x, 0}, 17, seed) - 0.22f) * inner(p));
      // The largest of four distances: the result is negative, that is inside, where the point is
      // within the width of the wall, below the border and above the foot.
      return Max(Max(-along, along - HalfWidth), Max(-depth(p), depth(p) - foot));
    };
    const Color face = side < 0 ? Mix(color, Sand, 0.12f) : Mix(color, Ink, 0.42f);
    b.Fill(wall, [=](Vec2 p) {
      const float down = depth(p) / Deepest;
      // Read by depth and not by height, so that the layers run parallel to the slanted border; x
      // is stretched and depth squeezed to make them flat. The sign chooses the tint and the size
      // its strength.
      const float layers = (Clouds({p.x * 0.4f, depth(p) * 1.7f}, 17, seed + 7) - 0.5f) * inner(p);
      Color rock = Mix(face, layers > 0 ? Sand : Ink, std::abs(layers) * 0.8f);
      rock = Mix(rock, Night, Clamp01(down * 1.1f));
      // Opaque down to about 48 pixels and gone at about 97, so the lower end dissolves instead of
      // showing a hard line.
      return rock.WithAlpha(Clamp01((1.05f - down) * 1.9f));
    });
    b.Inside(wall, [&] {
      for (int i = 0; i < 4; ++i) {  // stones that stick out
        const float along = b.Chance(10, 86), down = b.Chance(12, 50);
        const Vec2 at{Centre.x + along * side, Centre.y - HalfHeight * (1 - along / HalfWidth) - down};
        // 28 degrees is the slope of the border, 50.9 down over 96 across, so the stones lie along
        // it.
        b.Solid(Ellipse(at, {b.Chance(5, 11), b.Chance(4, 7)}).Turned(side * 28, at).Rough(1.5f, 8, b.Seed()),
                Mix(Mix(face, Sand, 0.25f), Night, down / 90), {.round = 5, .light = 0.2f, .rim = 1});
      }
    });
  }
}

// --- Open: each variant is laid differently.

const std::vector<Rect>& Paving(int variant) {
  // Four parts in units of On. They must fill the square from 0 to 1 without overlap, since a gap
  // would bare the dark base.
  static const std::array<std::vector<Rect>, 4> Ways{{
      {{0, 0, 0.5f, 0.5f}, {0.5f, 0, 0.5f, 0.5f}, {0, 0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f}},
      {{0, 0, 0.56f, 0.44f}, {0.56f, 0, 0.44f, 0.44f}, {0, 0.44f, 0.4f, 0.56f}, {0.4f, 0.44f, 0.6f, 0.56f}},
      {{0, 0, 0.42f, 0.6f}, {0.42f, 0, 0.58f, 0.46f}, {0, 0.6f, 0.42f, 0.4f}, {0.42f, 0.46f, 0.58f, 0.54f}},
      {{0, 0, 0.5f, 0.36f}, {0.5f, 0, 0.5f, 0.58f}, {0, 0.36f, 0.5f, 0.64f}, {0.5f, 0.58f, 0.5f, 0.42f}},
  }};
  // Variants count from 1: 1 takes the first way and 4 the last, and a number above that starts
  // over.
  return Ways[static_cast<std::size_t>(variant - 1) % Ways.size()];
}

const Picture mapFloor(
    "map/floor", TileSize,
    [](Brush& b) {
      DrawSides(b, Mix(Earth, Clay, 0.6f));
      // Laid before the plates, as it is what shows in their joints.
      b.Fill(Diamond(0.8f), Mix(Floor, Deep, 0.5f));
      for (const Rect& part : Paving(b.Variant())) {
        const Color stone = Mix(Mix(Floor, Wood, 0.16f), Slate, b.Chance(0, 0.3f));
        b.Solid(Plate(part, 1.3f, 1.5f).Rough(0.8f, 12, b.Seed()), stone, Slab);
      }
      b.Inside(Diamond(-3), [&] {
        for (int i = 0; i < 9; ++i) {
          const Vec2 at = On(b.Chance(0.05f, 0.95f), b.Chance(0.05f, 0.95f));
          b.Fill(Ellipse(at, {b.Chance(1, 2.6f), b.Chance(0.8f, 1.5f)}), Ink.WithAlpha(0.22f));
        }
      });
    },
    Variants(4));

// Objects on the floor. Nothing here is lit from one side, because the board mirrors it.
const Picture floorBits(
    "map/floor_bits", TileSize,
    [](Brush& b) {
      const auto pebble = [&b](Vec2 at, float size) {
        b.Soft(Ellipse(at - Vec2{0, size * 0.5f}, {size * 1.2f, size * 0.5f}), 3, Ink.WithAlpha(0.4f));
        b.Solid(Ellipse(at, {size, size * 0.7f}).Rough(1, 7, b.Seed()), Mix(Floor, Mist, 0.12f),
                {.round = size, .light = 0.3f, .rim = 0.8f, .shine = Mist});
      };
      const auto grass = [&b](Vec2 at, int blades) {
        for (int i = 0; i < blades; ++i) {
          const Vec2 foot = at + Vec2{b.Chance(-11, 11), b.Chance(-4, 4)};
          const Vec2 tip = foot + Vec2{b.Chance(-6, 6), b.Chance(6, 13)};
          b.Fill(Drop(foot, 1.9f, tip, 0.5f), Mix(Mix(Moss, Leaf, b.Chance(0, 0.6f)), Deep, 0.25f));
        }
      };
      switch (b.Variant()) {
        case 1:
          pebble(On(0.16f, 0.74f), 6);
          pebble(On(0.27f, 0.8f), 3.5f);
          break;
        case 2:
          grass(On(0.83f, 0.2f), 9);
          break;
        case 3:
          b.Inside(Diamond(-4), [&] {
            b.Crack(On(0.1f, 0.5f), 24, 62, 2);
            b.Crack(On(0.5f, 0.66f), -20, 34, 1.6f);
          });
          break;
        case 4:
          grass(On(0.2f, 0.86f), 6);
          pebble(On(0.86f, 0.5f), 4);
          break;
        // Takes the fifth variant; the number of cases must agree with the count given below.
        default:
          pebble(On(0.62f, 0.14f), 4.5f);
      }
    },
    Variants(5));

// Covers all floors alike, and makes each cell stand out.
const Picture floorRim(
    "map/floor_rim", TileSize,
    [](Brush& b) {
      b.Soft(Diamond(-1).Rim(5), 7, Ink.WithAlpha(0.5f));
      b.Fill(Diamond(0.5f).Rim(2.6f), Ink.WithAlpha(0.5f));
      // The far edges get a thin faint light and the near ones, below, a wider and stronger one,
      // which gives the slab its thickness. Both lie over the dark rims.
      b.Fill(Stroke({On(0.035f, 0.965f), On(0.965f, 0.965f), On(0.965f, 0.035f)}, 1.5f), Cream.WithAlpha(0.2f));
      b.Fill(Stroke({On(0.01f, 0.99f), On(0.01f, 0.01f), On(0.99f, 0.01f)}, 2), Cream.WithAlpha(0.4f));
    },
    OnTile);

// --- Covered

const Picture rubble(
    "map/rubble", TileSize,
    [](Brush& b) {
      DrawSides(b, Mix(Earth, Night, 0.2f));
      const auto seed = b.Seed();
      b.Fill(Diamond(0.8f), [seed](Vec2 p) { return Mix(Mix(Deep, Slate, 0.3f), Ink, 0.5f * Clouds(p, 22, seed)); });
      // From the far side to the near one.
      struct Rock {
        float u, v, size;
      };
      std::vector<Rock> rocks;
      for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
          const float u = 0.2f + 0.3f * static_cast<float>(i), v = 0.2f + 0.3f * static_cast<float>(j);
          // Three by three places at 0.2, 0.5 and 0.8, shaken by up to 0.05 so that the grid does
          // not show; the middle stone is 5 larger and forms the top of the heap.
          rocks.push_back({u + b.Chance(-0.05f, 0.05f), v + b.Chance(-0.05f, 0.05f),
                           b.Chance(15, 25) + (i == 1 && j == 1 ? 5.f : 0.f)});
        }
      }
      // Greater u + v is farther away: a stone at (0.8, 0.8) is drawn before one at (0.2, 0.2), so
      // nearer stones overlap those behind them.
      std::ranges::sort(rocks, [](const Rock& a, const Rock& c) { return a.u + a.v > c.u + c.v; });
      for (const Rock& rock : rocks) {
        const Vec2 at = On(rock.u, rock.v) + Vec2{0, rock.size * 0.22f};
        const Shape stone = Ellipse(at, {rock.size, rock.size * b.Chance(0.6f, 0.74f)})
                                .Turned(b.Chance(-14, 14), at)
                                .Rough(3, 17, b.Seed());
        b.Soft(stone.Moved({1, -4}), 6, Ink.WithAlpha(0.55f));
        b.Solid(stone, Mix(Rubble, Stone, b.Chance(0, 0.3f)), Boulder);
      }
    },
    Variants(4));

// A glow between the stones hints at more below.
const Picture rubbleBits(
    "map/rubble_bits", TileSize,
    [](Brush& b) {
      const auto crystal = [&b](Vec2 at, float size, const Color& color) {
        b.Glow(at, size * 3.2f, color.WithAlpha(0.3f));
        // The nearly upright one comes last and stands in front: for a size of 9 it is 18 long and
        // the leaning ones 11.7.
        for (const float lean : {-26.f, 22.f, -2.f}) {
          const Vec2 tip = at + Vec2{0, size * (lean == -2 ? 2.f : 1.3f)}.Rotated(lean);
          b.Solid(Drop(at, size * 0.42f, tip, size * 0.1f), Mix(color, Deep, 0.12f),
                  {.round = 3, .light = 0.6f, .shade = 0.3f, .rim = 0.8f});
        }
      };
      switch (b.Variant()) {
        case 1:
          b.Glow(On(0.42f, 0.5f), 22, Amber.WithAlpha(0.28f));
          b.Fill(Ellipse(On(0.42f, 0.5f), {4, 2.4f}), Lamp.WithAlpha(0.75f));
          break;
        case 2:
          crystal(On(0.72f, 0.3f), 9, Sky);
          break;
        default:
          b.Glow(On(0.3f, 0.68f), 16, Amber.WithAlpha(0.22f));
          b.Fill(Ellipse(On(0.3f, 0.68f), {3, 2}), Lamp.WithAlpha(0.65f));
      }
    },
    Variants(3));

const Picture rubbleRim(
    "map/rubble_rim", TileSize,
    [](Brush& b) {
      b.Fill(Stroke({On(0.02f, 0.98f), On(0.015f, 0.015f), On(0.98f, 0.02f)}, 2.4f), Ink.WithAlpha(0.35f));
    },
    OnTile);

// --- Overlays

// Cannot be opened yet: lies in the dark.
const Picture veil(
    "map/veil", TileSize,
    [](Brush& b) {
      const auto seed = b.Seed();
      const Shape around = Diamond(16);
      b.Fill(around, [&](Vec2 p) {
        // Grows from 0 at the border, 16 pixels outside the cell, to 1 at 30 pixels inwards. At
        // the edge of the cell it is about 0.53, so veils of neighbours melt into one another.
        const float inner = Clamp01(-around(p) / 30);
        const float wisps = Clouds({p.x, p.y * 2}, 46, seed);
        return Mix(Night, Violet, 0.12f + 0.25f * wisps).WithAlpha(inner * (0.5f + 0.35f * wisps));
      });
    },
    OnTile);

// The two edges towards the viewer, with a stud in the corner.
void DrawEdge(Brush& b, const Color& color, float glow) {
  // The bend is at the nearest corner, and the ends stop at 0.9, which leaves a gap to the line of
  // the next cell.
  const std::vector<Vec2> line{On(0.06f, 0.9f), On(0.06f, 0.06f), On(0.9f, 0.06f)};
  b.Soft(Stroke(line, 9), 12, color.WithAlpha(glow));
  b.Solid(Stroke(line, 5.5f), color, {.round = 3, .light = 0.5f, .shade = 0.2f, .rim = 0.9f});
}

// There is something to do here.
const Picture blocked(
    "map/blocked", TileSize,
    [](Brush& b) {
      DrawEdge(b, Amber, 0.55f);
      const Vec2 at = On(0.05f, 0.05f);
      b.Solid(Polygon({at + Vec2{-13, 0}, at + Vec2{0, -8}, at + Vec2{13, 0}, at + Vec2{0, 8}}, 2), Lamp,
              {.round = 5, .light = 0.6f, .shade = 0.25f, .rim = 1.2f});
    },
    OnTile);

const Picture done(
    "map/done", TileSize,
    [](Brush& b) {
      DrawEdge(b, Mix(Moss, Deep, 0.15f), 0.2f);
      const Vec2 at = On(0.05f, 0.05f) + Vec2{0, 2};
      b.Soft(Circle(at + Vec2{0, -3}, 13), 5, Ink.WithAlpha(0.5f));
      b.Solid(Circle(at, 13), Moss, {.round = 7, .light = 0.45f, .rim = 1.4f});
      b.Fill(Stroke({at + Vec2{-5.5f, 0}, at + Vec2{-1.5f, -4.5f}, at + Vec2{6, 4.5f}}, 3.6f), Cream);
    },
    OnTile);

}  // namespace
}  // namespace pictures
