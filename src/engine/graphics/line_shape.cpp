#include "engine/graphics/line_shape.h"

#include <algorithm>

namespace engine {
namespace {

bool AreSame(Vec2 a, Vec2 b) { return (a - b).SquaredLength() < 0.0001f; }

// Square to the line in a joint, and as long as the joint needs. A sharp turn would shoot out of the picture, so there
// is a limit.
Vec2 Across(Vec2 in, Vec2 out) {
  const Vec2 half = (in + out).Normalized();
  const Vec2 along = half.SquaredLength() > 0 ? half : in;
  return Vec2{-along.y, along.x} / Max(Dot(along, in), 0.5f);
}

}  // namespace

void LineShape::Build(float width, const Color& from, const Color& to) {
  _vertices.clear();
  _triangles.clear();
  points.erase(std::unique(points.begin(), points.end(), AreSame), points.end());
  const std::size_t count = points.size();
  if (count < 2) return;
  _halfWidth = Max(width, 1.f) / 2;
  const float strength = Min(width, 1.f);  // thinner than a pixel: paler instead
  const auto colorAt = [&](std::size_t i) {
    const Color color = Lerp(from, to, static_cast<float>(i) / static_cast<float>(count - 1));
    return color.WithAlpha(color.a * strength);
  };
  const auto directionAt = [&](std::size_t i) { return (points[i + 1] - points[i]).Normalized(); };

  const Vec2 start = directionAt(0), end = directionAt(count - 2);
  const bool isClosed = count > 3 && AreSame(points.front(), points.back());
  const Vec2 halfPixel = isClosed ? Vec2() : Vec2{0.5f, 0.5f};  // open ends fade out over one
  if (!isClosed) AddSection(points.front() - start * halfPixel, Across(start, start), colorAt(0).WithAlpha(0));
  AddSection(points.front() + start * halfPixel, Across(isClosed ? end : start, start), colorAt(0));
  for (std::size_t i = 1; i + 1 < count; ++i) {
    AddSection(points[i], Across(directionAt(i - 1), directionAt(i)), colorAt(i));
  }
  AddSection(points.back() - end * halfPixel, Across(end, isClosed ? start : end), colorAt(count - 1));
  if (!isClosed) AddSection(points.back() + end * halfPixel, Across(end, end), colorAt(count - 1).WithAlpha(0));
}

// Four corners, joined to those of the section before. The outer bands fade out over one pixel, so that no edge is
// jagged.
void LineShape::AddSection(Vec2 middle, Vec2 across, const Color& color) {
  const auto first = static_cast<int>(_vertices.size());
  const Pixel full = Pixel::From(color), clear = Pixel::From(color.WithAlpha(0));
  const Vec2 outer = across * (_halfWidth + 0.5f), inner = across * (_halfWidth - 0.5f);
  _vertices.insert(_vertices.end(), {{middle - outer, {}, clear},
                                     {middle - inner, {}, full},
                                     {middle + inner, {}, full},
                                     {middle + outer, {}, clear}});
  if (first == 0) return;
  for (int band = first; band < first + 3; ++band) {
    _triangles.insert(_triangles.end(), {band - 4, band - 3, band + 1, band - 4, band + 1, band});
  }
}

}  // namespace engine
