// The dark rock around levels, made of partial cells that fit together, and what grows out of it into view.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

using engine::Clamp01;
using engine::Max;
using engine::Min;

constexpr Color White{1, 1, 1, 1};
constexpr float Half = Cell / 2;

// A part that is stretched outwards repeats its second to last pixels.
constexpr engine::Sprite::Cut Stretching{.pixelsPerUnit = Cell, .borders = {Cell - 2, Cell - 2, 1, 1}};
constexpr engine::Sprite::Cut Stiff{.pixelsPerUnit = Cell, .borders = {1, 1, 1, 1}};
constexpr engine::Sprite::Cut StretchingDown{.pixelsPerUnit = Cell, .borders = {1, 1, Cell - 2, Cell - 2}};

// Borders cross the middle of the cell's sides at a right angle, so that any two parts fit.
float Uneven(float along, std::uint32_t seed) {
  // The offset is 0 at both ends of the cell and grows with the square, so the rim starts out flat
  // there. It reaches full strength 22 pixels in, where it is at most 13 pixels up or down. At 11
  // pixels, inner is 0.5 and the limit a quarter of that, 3.25.
  const float inner = Clamp01(Min(along, Cell - along) / 22);
  return inner * inner * (Clouds({along, 0}, 30, seed) - 0.5f) * 26;
}

void DrawPart(Brush& b, const Shape& rock) { b.Soft(rock, 11, White); }

// The box ends at the middle of the cell on two sides, and its other sides lie far outside the
// picture. So one rounded corner shows: for {0, 0} the box runs from -200 to 48 in both
// directions.
Shape Quarter(Vec2 corner) {
  const float left = corner.x < Half ? -200 : Half, low = corner.y < Half ? -200 : Half;
  return Box({left, low, 200 + Half, 200 + Half}, 20);
}

const Picture full("rock/full", {96, 96}, [](Brush& b) { b.Fill(Everywhere(), White); }, {.cut = Stiff});

const Picture side("rock/side", {96, 96},
                   [](Brush& b) {
                     // Read once and captured, so that the whole rim follows one noise field.
                     const auto seed = b.Seed();
                     // Rock is the lower half. The height above the rim overstates the distance
                     // where the rim slopes, and 0.85 makes up for some of that.
                     DrawPart(b, [seed](Vec2 p) { return (p.y - Half - Uneven(p.x, seed)) * 0.85f; });
                   },
                   {.variants = 4, .cut = StretchingDown});

// Everywhere is far below zero, so the difference is the quarter turned inside out, and its rim
// still crosses the sides at 48.
const Picture threeCorners("rock/three_corners", {96, 96},
                           [](Brush& b) { DrawPart(b, Everywhere() - Quarter({0, 0})); }, {.cut = Stretching});

const Picture diagonal("rock/diagonal", {96, 96},
                       [](Brush& b) { DrawPart(b, Quarter({0, 0}) | Quarter({Cell, Cell})); });

const Picture corner("rock/corner", {96, 96}, [](Brush& b) { DrawPart(b, Quarter({0, 0})); });

// --- Things that hang from the middle of their upper edge, which is deep in the rock.

constexpr More Hanging{.variants = 3, .cut = {.pivot = {0.5f, 0.8f}, .pixelsPerUnit = Cell}};
constexpr Color Dark = Mix(Ink, Night, 0.25f);

const Picture roots(
    "rock/roots", {144, 192},
    [](Brush& b) {
      // Variants count from 1, so this gives 6, 7 or 8 roots.
      for (int i = 0; i < 5 + b.Variant(); ++i) {
        // Roots further out are shorter: the factor is 1 at x = 72 and about 0.58 at 26 or 118.
        const float x = b.Chance(26, 118), length = b.Chance(40, 150) * (1 - std::abs(x - 72) / 110);
        const float end = x + b.Chance(-18, 18);
        // The end is at y = 10 or higher, as length stays below 150, so roots do not run out of
        // the picture.
        const auto root = Bend({x, 190}, {x + b.Chance(-16, 16), 190 - length * 0.4f}, {end, 160 - length});
        for (std::size_t part = 1; part < root.size(); ++part) {
          // The radius tapers along the 17 points of the curve, from about 7 to 1.3; the 0.9 keeps
          // the tip from vanishing.
          const float thick = 6.5f * (1 - static_cast<float>(part) / static_cast<float>(root.size())) + 0.9f;
          b.Soft(Drop(root[part - 1], thick, root[part], thick * 0.9f), 1.6f, Dark);
        }
      }
    },
    Hanging);

const Picture fern(
    "rock/fern", {192, 192},
    [](Brush& b) {
      const int leaves = 4 + b.Variant();
      for (int leaf = 0; leaf < leaves; ++leaf) {
        // Spreads the leaves evenly from -62 to 62 degrees before the random part; five leaves
        // give -62, -31, 0, 31 and 62. There are at least five, so the divisor is not 0.
        const float lean = -62 + 124 * static_cast<float>(leaf) / static_cast<float>(leaves - 1) + b.Chance(-7, 7);
        const Vec2 foot{96, 168};
        const Vec2 tip = foot - Vec2{0, b.Chance(88, 132)}.Rotated(lean);
        // The control point leans less than the tip, so a leaf leaves the foot steeply and then
        // bends outwards.
        const auto rib = Bend(foot, foot - Vec2{0, 84}.Rotated(lean * 0.4f), tip);
        b.Soft(Stroke(rib, 2.2f), 1.6f, Dark);
        // The first three points stay bare as a stalk, and the last has no successor to take a
        // direction from.
        for (std::size_t i = 3; i + 1 < rib.size(); ++i) {
          // Leaflets shrink from about 16.5 pixels to 2.4; the 3 added below keeps those near the
          // tip visible.
          const float size = 20 * (1 - static_cast<float>(i) / static_cast<float>(rib.size()));
          const Vec2 along = (rib[i + 1] - rib[i]).Normalized();
          for (const float turn : {-55.f, 55.f}) {
            b.Soft(Drop(rib[i], 1.8f, rib[i] + along.Rotated(turn) * (size + 3), 0.7f), 1.6f, Dark);
          }
        }
      }
    },
    Hanging);

// --- Digging, from above: the growing hole frame by frame, and the crumbs along its rim.

constexpr int Frames = 6;
// The 96 pixels of a cell and 24 more on either side.
constexpr float Around = 144;  // also removes plants on the block

// The rim of the hole at a point, and its depth.
float HoleEnd(float x, int frame) {
  // Runs from 1/6 in the first frame to 1 in the last.
  const float share = static_cast<float>(frame) / Frames;
  const float hollow = 1 - std::abs(x - Around / 2) / (Around / 2);  // deeper in its middle
  // The rim starts from 120, the top of the cell, and the clamp limits the dig to the cell's 96
  // pixels. Halfway through, it is at 120 - 60 = 60 in the middle, before noise. The noise fades
  // out towards the last frame, and its fixed seed gives hole and crumbs the same rim.
  return Around - 24 - 96 * Clamp01(share * (0.75f + 0.5f * hollow)) -
         (Clouds({x, 0}, 20, 5) - 0.5f) * 22 * (1 - share);
}

const Picture hole("effects/dig_hole", {144, 144},
                   [](Brush& b) {
                     const int frame = b.Variant();
                     if (frame == Frames) return b.Fill(Everywhere(), White);
                     // Negative above the rim, so the part already dug away is what gets filled.
                     b.Fill([frame](Vec2 p) { return (HoleEnd(p.x, frame) - p.y) * 0.7f; }, White);
                   },
                   {.variants = Frames});

const Picture crumbs("effects/dig_crumbs", {144, 144},
                     [](Brush& b) {
                       const int frame = b.Variant();
                       // The hole fills the whole picture by now, so there is no rim left to lie
                       // on.
                       if (frame == Frames) return;
                       const Color soil = Mix(Earth, Clay, 0.6f);
                       for (int i = 0; i < 16; ++i) {
                         const float x = b.Chance(28, 116), size = b.Chance(2.5f, 7.5f);
                         // Scattered from 2 pixels below the rim to 5 above it.
                         const Vec2 at{x, HoleEnd(x, frame) + b.Chance(-2, 5)};
                         b.Solid(
                             Ellipse(at, {size, size * 0.75f}).Turned(b.Chance(-40, 40), at).Rough(1.4f, 8, b.Seed()),
                             Mix(soil, Sand, b.Chance(0.1f, 0.6f)),
                             {.round = size, .light = 0.3f, .shade = 0.35f, .rim = 1.2f});
                       }
                     },
                     {.variants = Frames});

const Picture chip("effects/chip", {32, 32},  // flies off when a block bursts
                   [](Brush& b) {
                     const Shape stone =
                         Ellipse(b.Middle(), {b.Chance(7, 11), b.Chance(5, 8)}).Turned(b.Chance(0, 90), b.Middle());
                     const Color earth = Mix(Clay, Sand, b.Chance(0, 0.5f));
                     // Variant 2 is a stone chip, 1 and 3 are earth.
                     b.Solid(stone.Rough(2, 9, b.Seed()), b.Variant() == 2 ? Mix(Stone, Mist, 0.2f) : earth,
                             {.round = 6, .light = 0.35f, .shade = 0.4f, .rim = 1.4f});
                   },
                   {.variants = 3});

}  // namespace
}  // namespace pictures
