#include "engine/physics/outline.h"

#include <algorithm>

namespace engine {
namespace {

Vec2 ClosestOnEdge(Vec2 a, Vec2 b, Vec2 point) {
  const Vec2 edge = b - a;
  const float length = edge.SquaredLength();
  return length > 0 ? a + edge * Clamp01(Dot(point - a, edge) / length) : a;
}

}  // namespace

Outline Outline::Around(std::vector<Vec2> points) {
  const auto isBefore = [](Vec2 a, Vec2 b) { return a.x < b.x || (a.x == b.x && a.y < b.y); };
  std::ranges::sort(points, isBefore);
  points.erase(std::unique(points.begin(), points.end(), [](Vec2 a, Vec2 b) { return Same(a, b); }), points.end());
  if (points.size() < 3) return {std::move(points)};

  // The lower side from left to right, then the upper one back, without the points that make no left turn.
  std::vector<Vec2> hull;
  const auto add = [&hull](Vec2 point, std::size_t start) {
    while (hull.size() >= start + 2 && Cross(hull.back() - hull[hull.size() - 2], point - hull.back()) <= 0) {
      hull.pop_back();
    }
    hull.push_back(point);
  };
  for (const Vec2 point : points) add(point, 0);
  const std::size_t turn = hull.size() - 1;
  for (auto point = points.rbegin() + 1; point != points.rend(); ++point) add(*point, turn);
  hull.pop_back();  // the first point again
  return {std::move(hull)};
}

Rect Outline::Bounds() const {
  if (points.empty()) return {};
  Vec2 low = points[0], high = points[0];
  for (const Vec2 p : points) {
    low = {Min(low.x, p.x), Min(low.y, p.y)};
    high = {Max(high.x, p.x), Max(high.y, p.y)};
  }
  const Vec2 rim{radius, radius};
  return Rect::FromCorners(low - rim, high + rim);
}

Vec2 Outline::Closest(Vec2 point) const {
  if (points.empty()) return point;
  const auto count = points.size();
  bool isInside = count > 2;
  Vec2 closest = points[0];
  for (std::size_t i = 0; i < count; ++i) {
    const Vec2 a = points[i], b = points[(i + 1) % count];
    isInside &= Cross(b - a, point - a) >= 0;
    const Vec2 onEdge = ClosestOnEdge(a, b, point);
    if ((point - onEdge).SquaredLength() < (point - closest).SquaredLength()) closest = onEdge;
  }
  const Vec2 way = point - closest;
  const float distance = way.Length();
  return isInside || distance <= radius ? point : closest + way * (radius / distance);
}

bool Outline::Contains(Vec2 point) const { return !points.empty() && Same(Closest(point), point); }

}  // namespace engine
