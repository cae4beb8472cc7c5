/*
 * Computes white sprites of rounded squares pixel by pixel and caches them, so that a panel takes
 * only a few sliced, tinted draws. DrawPanel asks Panels for its shapes; Find rounds their lengths
 * to whole pixels and calls Make only for a combination that is not cached. The references handed
 * out point into the cache, and a later request may evict their sprite, so use them at once.
 */
#include "engine/graphics/panel.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace engine {
namespace {

enum class Shape { Round, Frame, Shadow };

// The signed distance to a rounded square around the origin: negative inside.
float DistanceToSquare(Vec2 point, float half, float radius) {
  // With half 10 and radius 4, (10, 0) gives corner (4, -6) and distance 0, on the edge; (9, 9)
  // gives (3, 3) and about 0.24, just outside the rounding.
  const Vec2 corner{std::abs(point.x) - half + radius, std::abs(point.y) - half + radius};
  const Vec2 outside{Max(corner.x, 0.f), Max(corner.y, 0.f)};
  return outside.Length() + Min(Max(corner.x, corner.y), 0.f) - radius;
}

float AlphaAt(Shape shape, float distance, float extent) {
  // An edge through the pixel's centre gives half coverage, which smooths it over one pixel. A
  // frame subtracts the same shape, shrunk by `extent`.
  const float filled = Clamp01(0.5f - distance);
  if (shape == Shape::Frame) return filled - Clamp01(0.5f - distance - extent);
  if (shape == Shape::Round) return filled;
  const float fade = InverseLerp(extent, -extent, distance);  // half of the blur lies within
  return fade * fade * (3 - 2 * fade);
}

// All in pixels. The middle is 2 pixels wide and stretches.
std::unique_ptr<Sprite> Make(Shape shape, int radius, int extent, float pixelsPerUnit) {
  const int margin = shape == Shape::Shadow ? extent : 0;
  const int inner = shape == Shape::Round ? 0 : extent;
  // The blur also fades inwards, so the border must hold the larger of radius and extent, or the
  // fade would reach the stretched middle. A shadow with radius 8 and extent 6 gets border 14,
  // side 30 and half 9.
  const int border = margin + Max(radius, inner);
  const int side = 2 * border + 2;
  const float half = static_cast<float>(side) / 2 - static_cast<float>(margin);
  std::vector<Pixel> pixels(static_cast<std::size_t>(side) * side);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      const Vec2 place = Vec2(Vec2Int{x, y}) + Vec2{0.5f, 0.5f} - Vec2(Vec2Int{side, side}) / 2;
      const float distance = DistanceToSquare(place, half, static_cast<float>(radius));
      const float alpha = AlphaAt(shape, distance, static_cast<float>(extent));
      pixels[static_cast<std::size_t>(y) * side + x] = Pixel::From(Color(1, 1, 1, alpha));
    }
  }
  auto texture = std::make_shared<Texture>(side, side);
  texture->SetPixels(pixels);
  const auto b = static_cast<float>(border);
  return std::make_unique<Sprite>(texture, Sprite::Cut{.pixelsPerUnit = pixelsPerUnit, .borders = {b, b, b, b}});
}

Sprite& Find(Shape shape, float radius, float extent, float pixelsPerUnit) {
  struct Made {
    std::unique_ptr<Sprite> sprite;
    std::uint64_t lastUse;
  };
  static std::map<std::tuple<Shape, int, int, float>, Made> made;
  static std::uint64_t uses = 0;
  constexpr std::size_t MaxMade = 128;  // far more than a frame needs; resizing a window asks for new ones all the time
  constexpr int MaxPixels = 256;
  const int radiusInPixels = Clamp(RoundToInt(radius * pixelsPerUnit), 0, MaxPixels);
  // An extent of 0 would make a frame fully transparent.
  const int extentInPixels = Clamp(RoundToInt(extent * pixelsPerUnit), shape == Shape::Round ? 0 : 1, MaxPixels);
  auto& [sprite, lastUse] = made[{shape, radiusInPixels, extentInPixels, pixelsPerUnit}];
  lastUse = ++uses;
  if (!sprite) {
    sprite = Make(shape, radiusInPixels, extentInPixels, pixelsPerUnit);
    if (made.size() > MaxMade) {
      // The new entry has the highest `lastUse`, so it is never the one erased here.
      made.erase(std::ranges::min_element(made, {}, [](const auto& entry) { return entry.second.lastUse; }));
    }
  }
  return *sprite;
}

Rect Grown(const Rect& area, float by) { return {area.x - by, area.y - by, area.width + 2 * by, area.height + 2 * by}; }

}  // namespace

Sprite& Panels::Round(float radius, float pixelsPerUnit) { return Find(Shape::Round, radius, 0, pixelsPerUnit); }
Sprite& Panels::Frame(float radius, float thickness, float pixelsPerUnit) {
  return Find(Shape::Frame, radius, thickness, pixelsPerUnit);
}
Sprite& Panels::Shadow(float radius, float blur, float pixelsPerUnit) {
  return Find(Shape::Shadow, radius, blur, pixelsPerUnit);
}

void DrawPanel(Painter& painter, const Rect& area, const PanelLook& look) {
  const float scale = look.pixelsPerUnit;
  // An area of 200 x 30 with edge 4 has a face 26 high, so a radius of 16 becomes 13.
  const float radius = Min(look.radius, Min(area.width, area.height - look.edge) / 2);
  if (look.shadow > 0) {
    // A shadow of 12 falls by 4: it reaches 16 below the area and 8 above.
    const Rect fallen{area.x, area.y - look.shadow / 3, area.width, area.height};
    painter.DrawSliced(Panels::Shadow(radius, look.shadow, scale), Grown(fallen, look.shadow), look.shadowColor);
  }
  const Sprite& shape = Panels::Round(radius, scale);
  if (look.edge > 0) {
    const Color edge = look.edgeColor.a > 0 ? look.edgeColor : look.color * Color(0.62f, 0.62f, 0.7f);
    painter.DrawSliced(shape, area, edge.WithAlpha(edge.a * look.color.a));
  }
  // The face covers the edge's shape except for a strip at the bottom.
  painter.DrawSliced(shape, {area.x, area.y + look.edge, area.width, area.height - look.edge}, look.color);
}

}  // namespace engine
