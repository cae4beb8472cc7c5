// Things on the cells of the map, seen from the front and slightly from above.
#include "engine/base/maths.h"
#include "picture.h"

namespace pictures {
namespace {

constexpr float PixelsPerUnit = 192;
// The pivot lies 12 percent up, where the things touch the ground: at 22 of 184 pixels for the
// entrance, the height of its shadow.
const More StandsOnCell{.cut = {.pivot = {0.5f, 0.12f}, .pixelsPerUnit = PixelsPerUnit}};

constexpr Color Brass = Mix(Lamp, Amber, 0.45f);
constexpr Look Metal{.round = 4, .light = 0.5f, .shade = 0.5f, .rim = 1.2f, .shine = Mist};
constexpr Look Timber{.round = 6, .light = 0.34f, .shade = 0.4f, .rim = 1.8f, .grain = 0.06f};

// Comes before the body it belongs to, which must cover its middle.
void DrawShadow(Brush& b, Vec2 at, Vec2 radii) { b.Soft(Ellipse(at, radii), 9, Ink.WithAlpha(0.6f)); }

// The way down into a level: steps behind an arch, with light from below.
const Picture entrance(
    "map/entrance", {168, 184},
    [](Brush& b) {
      // The outline pulled in by a margin at the sides and the top, while the second box cuts off
      // the round lower corners flat at 22. With 0 it spans x from 24 to 144 and y up to 172; with
      // 17 it is the opening, from 41 to 127 and up to 155.
      const auto arch = [](float margin) {
        return Box({24 + margin, 0, 120 - 2 * margin, 172 - margin}, 58 - margin) & Box({0, 22, 168, 160});
      };
      DrawShadow(b, {84, 22}, {70, 12});
      b.Solid(arch(0), Mix(Slate, Stone, 0.75f), {.round = 8, .grain = 0.09f, .shine = Mist});
      // Rays every 22.5 degrees from 0 to 180 around (84, 114), the centre of the round top, as
      // 172 - 58 = 114. They begin within the opening, which is filled later and hides their inner
      // ends.
      for (int i = 0; i < 9; ++i) {  // joints of its stones
        const Vec2 way = Vec2{1, 0}.Rotated(22.5f * static_cast<float>(i));
        b.Inside(arch(1),
                 [&] { b.Fill(Stroke({Vec2{84, 114} + way * 38, Vec2{84, 114} + way * 64}, 2), Ink.WithAlpha(0.5f)); });
      }
      for (const float y : {58.f, 88.f}) {
        b.Inside(arch(1),
                 [&] { b.Fill(Stroke({{20, y}, {43, y}}, 2) | Stroke({{125, y}, {150, y}}, 2), Ink.WithAlpha(0.5f)); });
      }
      // Warm at a height of 24 and almost dark at 144, so the light seems to come from below.
      b.Fill(arch(17), [](Vec2 p) { return Mix(Mix(Lamp, Amber, 0.3f), Mix(Ember, Night, 0.72f), (p.y - 24) / 120); });
      b.Inside(arch(17), [&] {
        for (int i = 0; i < 3; ++i) {  // steps, each lower than the last
          // Steps farther down the passage sit higher in the picture: at 22, 37 and 52. Each is 10
          // pixels narrower and darker than the one before.
          const float y = 22 + 15 * static_cast<float>(i), in = 5 * static_cast<float>(i);
          b.Fill(Box({30 + in, y, 108 - 2 * in, 10}, 2),
                 Mix(Mix(Wood, Amber, 0.4f), Night, 0.16f * static_cast<float>(i)));
          b.Fill(Box({30 + in, y + 8, 108 - 2 * in, 2.5f}, 1), Lamp.WithAlpha(0.8f));
        }
        b.Glow({84, 60}, 62, Lamp.WithAlpha(0.4f));
      });
      b.Fill(arch(15).Rim(3), Ink.WithAlpha(0.45f));
      const Shape key = Polygon({{74, 150}, {94, 150}, {99, 178}, {69, 178}}, 2);  // with a lamp's sign
      b.Solid(key, Mix(Stone, Mist, 0.25f), {.round = 6, .shine = Mist});
      b.Solid(Circle({84, 164}, 6), Lamp, {.round = 5, .rim = 1});
      b.Glow({84, 30}, 60, Amber.WithAlpha(0.16f));
    },
    StandsOnCell);

// --- The chest: shut, ready, empty

void DrawBands(Brush& b, const Shape& part, float low, float high) {
  // Clipped to the part, so callers pass heights a little beyond its ends, as 14 to 66 for a body
  // from 16 to 64, and the bands follow its outline. The fixed x keeps those of lid and body in
  // line.
  b.Inside(part, [&] {
    for (const float x : {32.f, 98.f}) {
      const Shape band = Box({x, low, 10, high - low}, 2);
      b.Soft(band.Moved({1, -2}), 3, Ink.WithAlpha(0.45f));
      b.Solid(band, Brass, Metal);
    }
  });
}

void DrawChestBody(Brush& b) {
  DrawShadow(b, {70, 20}, {62, 11});
  const Shape body = Box({12, 16, 116, 48}, 8);
  b.Solid(body, Mix(Wood, Amber, 0.24f), Timber);
  b.Inside(body, [&] {
    for (const float y : {31.f, 46.f}) b.Fill(Stroke({{10, y}, {130, y}}, 1.6f), Ink.WithAlpha(0.35f));
  });
  DrawBands(b, body, 14, 66);
}

void DrawLid(Brush& b, float bottom) {
  // The second box cuts away what lies below the bottom, leaving the rounded top 40 pixels high.
  // With 62 the lid reaches from 62 to 102 and overlaps the body, which ends at 64; with 76 it
  // stands open by 12.
  const Shape lid = Box({8, bottom - 30, 124, 70}, 30) & Box({0, bottom, 140, 60}, 3);
  b.Soft(lid.Moved({0, -4}), 4, Ink.WithAlpha(0.5f));
  b.Solid(lid, Mix(Wood, Amber, 0.36f), Timber);
  DrawBands(b, lid, bottom - 2, bottom + 50);
}

void DrawLock(Brush& b, float y) {
  b.Solid(Box({59, y, 22, 22}, 5), Brass, Metal);
  b.Fill(Circle({70, y + 12.5f}, 3) | Stroke({{70, y + 12}, {70, y + 6}}, 2.6f), Ink.WithAlpha(0.8f));
}

const Picture chest(
    "map/chest", {140, 124},
    [](Brush& b) {
      DrawChestBody(b);
      DrawLid(b, 62);
      // The lock spans the seam between body and lid, from 50 to 72, and must come last.
      DrawLock(b, 50);
    },
    StandsOnCell);

const Picture chestReady(
    "map/chest_ready", {140, 124},
    [](Brush& b) {
      b.Glow({70, 68}, 66, Lamp.WithAlpha(0.75f));
      DrawChestBody(b);
      // Fills the slit between the body and the raised lid, 64 to 76; without shade or rim it
      // looks like light and not like a thing.
      b.Solid(Box({14, 58, 112, 18}, 4), Lamp, {.round = 4, .light = 0.6f, .shade = 0, .rim = 0});
      for (int i = 0; i < 7; ++i) {  // it is full to the brim
        const Vec2 at{26 + 15 * static_cast<float>(i), b.Chance(63, 68)};
        b.Solid(Ellipse(at, {9, 7}), Mix(Lamp, Amber, b.Chance(0.1f, 0.5f)), {.round = 5, .light = 0.6f, .rim = 1});
      }
      DrawLid(b, 76);
      b.Fill(Star({112, 104}, 9, 2.5f, 4, 0.5f) | Star({28, 84}, 6, 1.8f, 4, 0.5f), Cream);
    },
    StandsOnCell);

const Picture chestOpen(
    "map/chest_open", {140, 124},
    [](Brush& b) {
      const Shape lid = Box({12, 62, 116, 42}, 12);  // folded back, showing its inside
      b.Solid(lid, Mix(Wood, Deep, 0.3f), Timber);
      b.Fill(Box({20, 62, 100, 34}, 8), Mix(Wood, Ink, 0.62f));
      DrawBands(b, lid.Rim(7), 60, 106);
      // The body hides the lower edge of the lid, which stands behind it.
      DrawChestBody(b);
      b.Fill(Box({17, 56, 106, 13}, 5), Mix(Wood, Ink, 0.8f));
    },
    StandsOnCell);

// --- A flag on a heap of stones

const Picture flag(
    "map/flag", {120, 176},
    [](Brush& b) {
      DrawShadow(b, {58, 21}, {38, 9});
      b.Solid(Stroke({{56, 24}, {56, 164}}, 6), Mix(Wood, Amber, 0.3f), Timber);
      b.Solid(Circle({56, 166}, 6), Lamp, {.round = 5, .rim = 1});
      const Shape cloth = [](Vec2 p) {  // waves a little, with two tips
        const float along = p.x - 59, wave = 5 * std::sin(along * 0.075f + 0.4f);
        // Cuts 14 pixels into the free end at mid-height and nothing 24 above or below, so the
        // cloth is 40 long in the middle and 54 at its tips.
        const float notch = 14 * (1 - std::abs(p.y - 132 - wave) / 24);
        // A distance like the other shapes, negative inside. The slant of the notch makes it grow
        // by about 1.16 per pixel; 0.85 brings that back to nearly 1, so that rims and shadows
        // keep an even width.
        return engine::Max(engine::Max(-along, along - 54 + notch), std::abs(p.y - 132 - wave) - 24) * 0.85f;
      };
      b.Soft(cloth.Moved({1, -3}), 4, Ink.WithAlpha(0.4f));
      b.Solid(cloth, Ember, {.round = 10, .light = 0.42f, .shade = 0.35f, .rim = 1.6f, .grain = 0.04f});
      b.Inside(cloth, [&] {
        b.Fill([](Vec2 p) { return std::abs(p.x - 84) - 6; }, Ink.WithAlpha(0.12f));
        b.Solid(Star({79, 135}, 12.5f, 6, 5, 1.5f), Lamp, {.round = 3, .rim = 0.8f});
      });
      // After the pole, whose foot must disappear in the heap.
      for (const Vec2 at : {Vec2{44, 30}, Vec2{68, 29}, Vec2{56, 39}, Vec2{33, 23}, Vec2{79, 22}, Vec2{56, 23}}) {
        const Shape stone = Ellipse(at, {b.Chance(10, 13), b.Chance(7, 9)}).Rough(1.5f, 9, b.Seed());
        b.Solid(stone, Mix(Slate, Stone, b.Chance(0.5f, 0.95f)), {.round = 7, .rim = 1.2f, .shine = Mist});
      }
    },
    StandsOnCell);

// --- Plants

const Picture mushrooms("map/mushrooms", {150, 150},
                        [](Brush& b) {
                          DrawShadow(b, {74, 22}, {46, 9});
                          struct Cap {
                            Vec2 foot;
                            float height, size;
                          };
                          // The second variant is roughly the first one mirrored, with the tall
                          // mushroom on the right instead of the left.
                          const bool isFirst = b.Variant() == 1;
                          const Cap caps[] = {{{isFirst ? 62.f : 88.f, 24}, 78, 33},
                                              {{isFirst ? 100.f : 48.f, 20}, 44, 21},
                                              {{isFirst ? 32.f : 112.f, 19}, 24, 13}};
                          for (const Cap& cap : caps) {
                            // Stems lean away from the middle at 74: one at 100 shifts its cap by
                            // 3.1 pixels to the right.
                            const Vec2 top = cap.foot + Vec2{(cap.foot.x - 74) * 0.12f, cap.height};
                            b.Glow(top, cap.size * 1.9f, Sky.WithAlpha(0.28f));
                            b.Solid(Drop(cap.foot, cap.size * 0.27f, top, cap.size * 0.17f), Mix(Cream, Sky, 0.42f),
                                    {.round = 6, .light = 0.3f, .shade = 0.5f, .rim = 1.2f});
                            const Shape hat = Ellipse(top, {cap.size, cap.size * 0.78f}) &
                                              Box({0, top.y - cap.size * 0.16f, 150, 150}, 5);
                            b.Solid(hat, Mix(Sky, Teal, 0.45f),
                                    {.round = cap.size * 0.6f, .light = 0.5f, .shade = 0.35f, .rim = 1.6f});
                            b.Inside(hat, [&] {
                              for (int i = 0; i < 5; ++i) {
                                // Measured in cap sizes, so that the spots fit small and large
                                // hats alike.
                                const Vec2 at = top + Vec2{b.Chance(-0.75f, 0.75f), b.Chance(0.05f, 0.62f)} * cap.size;
                                b.Fill(Ellipse(at, Vec2{0.13f, 0.1f} * cap.size),
                                       Mix(Cream, Sky, 0.25f).WithAlpha(0.85f));
                              }
                            });
                          }
                        },
                        {.variants = 2, .cut = {.pivot = {0.5f, 0.12f}, .pixelsPerUnit = PixelsPerUnit}});

}  // namespace
}  // namespace pictures
