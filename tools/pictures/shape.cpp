/*
 * Builds shapes as functions from a point to its signed distance, and combines them by wrapping
 * copies of their operands, so a shape stays valid after its parts are gone. Some operations move
 * the point before the inner shape sees it, others change the distance that comes back. Outlines
 * such as arcs and stars are first turned into points, then handed to Stroke or Polygon. The noise
 * at the end roughens rims and depends on nothing but its arguments.
 */
#include "shape.h"

#include <algorithm>
#include <cmath>

#include "engine/base/maths.h"

namespace pictures {

using namespace engine;

Shape Shape::Moved(Vec2 by) const {
  return [inner = *this, by](Vec2 p) { return inner(p - by); };
}
// Turning the shape one way equals turning the point the other way: the dot products with the
// turned axes do that, without computing angles again per point.
Shape Shape::Turned(float degrees, Vec2 about) const {
  const Vec2 x = Vec2{1, 0}.Rotated(degrees), y = Vec2{0, 1}.Rotated(degrees);
  return [inner = *this, x, y, about](Vec2 p) {
    const Vec2 way = p - about;
    return inner(about + Vec2{Dot(way, x), Dot(way, y)});
  };
}
// The result is multiplied back so that it stays in pixels. A circle of radius 10 scaled by 2
// measures a point at 25 as 12.5 - 10 = 2.5, times 2 is 5. The factor must not be 0.
Shape Shape::Scaled(float factor, Vec2 about) const {
  return [inner = *this, factor, about](Vec2 p) { return inner(about + (p - about) / factor) * factor; };
}
Shape Shape::Grown(float by) const {
  return [inner = *this, by](Vec2 p) { return inner(p) - by; };
}
// With width 4, a depth of 2 gives -2, the middle of the band; a depth of 5 gives 1, which is
// outside again.
Shape Shape::Rim(float width) const {
  return [inner = *this, width](Vec2 p) {
    const float d = inner(p);
    return Max(d, -d - width);
  };
}
// Clouds lies between 0 and 1, so the rim moves by at most `by` in either direction.
Shape Shape::Rough(float by, float size, std::uint32_t seed) const {
  return [inner = *this, by, size, seed](Vec2 p) { return inner(p) + (Clouds(p, size, seed) - 0.5f) * 2 * by; };
}

Shape operator|(Shape a, Shape b) {
  return [a = std::move(a), b = std::move(b)](Vec2 p) { return Min(a(p), b(p)); };
}
Shape operator&(Shape a, Shape b) {
  return [a = std::move(a), b = std::move(b)](Vec2 p) { return Max(a(p), b(p)); };
}
Shape operator-(Shape a, Shape b) {
  return [a = std::move(a), b = std::move(b)](Vec2 p) { return Max(a(p), -b(p)); };
}
// Where both distances are equal, the joint gains softness / 4; the gain fades to nothing once
// they differ by softness. With softness 8, a point 1 pixel outside both ends up at 1 - 2 = -1,
// inside. Softness must be above 0.
Shape Melted(Shape a, Shape b, float softness) {
  return [a = std::move(a), b = std::move(b), softness](Vec2 p) {
    const float da = a(p), db = b(p);
    const float near = Max(softness - std::abs(da - db), 0.f) / softness;
    return Min(da, db) - near * near * softness / 4;
  };
}

Shape Everywhere() {
  return [](Vec2) { return -1000.f; };
}

Shape Circle(Vec2 centre, float radius) {
  return [=](Vec2 p) { return Distance(p, centre) - radius; };
}

Shape Ellipse(Vec2 centre, Vec2 radii) {
  return [=](Vec2 p) {  // close enough near the rim
    const Vec2 way = p - centre;
    const float k = Vec2{way.x / radii.x, way.y / radii.y}.Length();
    // The slope is 0 at the centre, and the division below would fail.
    if (k < 1e-4f) return -Min(radii.x, radii.y);
    const float slope = Vec2{way.x / (radii.x * radii.x), way.y / (radii.y * radii.y)}.Length();
    // Here k is 1 on the rim, and dividing by the slope turns it into pixels. For radii of 10, a
    // point at 15 gives 1.5 * 0.5 / 0.15 = 5.
    return k * (k - 1) / slope;
  };
}

Shape Box(const Rect& area, float radius) {
  const Vec2 half = area.Size() / 2;
  // A radius above half the shorter side is cut down to it, which gives round ends.
  return [half, centre = area.Centre(), radius = Min(radius, Min(half.x, half.y))](Vec2 p) {
    const Vec2 corner{std::abs(p.x - centre.x) - half.x + radius, std::abs(p.y - centre.y) - half.y + radius};
    // The first term measures points beyond the rounded corners or sides, the second the depth
    // inside.
    return Vec2{Max(corner.x, 0.f), Max(corner.y, 0.f)}.Length() + Min(Max(corner.x, corner.y), 0.f) - radius;
  };
}

static float DistanceToLine(Vec2 p, Vec2 a, Vec2 b) {
  const Vec2 way = b - a;
  // Clamping keeps the nearest point between the ends; a line without length counts as its first
  // point.
  const float share = way.SquaredLength() > 0 ? Clamp01(Dot(p - a, way) / way.SquaredLength()) : 0;
  return Distance(p, a + way * share);
}

Shape Polygon(std::vector<Vec2> points, float radius) {
  return [points = std::move(points), radius](Vec2 p) {
    float nearest = 1e9f;
    bool isInside = false;
    for (std::size_t i = 0, last = points.size() - 1; i < points.size(); last = i++) {
      const Vec2 a = points[i], b = points[last];
      nearest = Min(nearest, DistanceToLine(p, a, b));
      // Counts the edges crossed to the right of the point; an odd number means inside. Comparing
      // with > on both ends counts a shared corner once and skips level edges, so the divisor is
      // not 0.
      if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) isInside = !isInside;
    }
    return (isInside ? -nearest : nearest) - radius;
  };
}

Shape Drop(Vec2 from, float fromRadius, Vec2 to, float toRadius) {
  const Vec2 way = to - from;
  const float length = way.Length();
  // The straight sides lean by the difference of the radii over the length, so the two points must
  // not coincide.
  const float slope = (fromRadius - toRadius) / length, across = std::sqrt(Max(1 - slope * slope, 0.f));
  return [=](Vec2 p) {
    const Vec2 along = way / length, offset = p - from;
    const float x = std::abs(Cross(along, offset)), y = Dot(along, offset);
    // Tells which part is nearest: below 0 the first circle, beyond across * length the second, in
    // between the straight side.
    const float k = y * across - x * slope;
    if (k < 0) return offset.Length() - fromRadius;
    if (k > across * length) return Distance(p, to) - toRadius;
    return x * across + y * slope - fromRadius;
  };
}

Shape Stroke(std::vector<Vec2> points, float width) {
  return [points = std::move(points), width](Vec2 p) {
    float nearest = 1e9f;
    // Needs two points or more; a single one draws nothing.
    for (std::size_t i = 1; i < points.size(); ++i) nearest = Min(nearest, DistanceToLine(p, points[i - 1], points[i]));
    return nearest - width / 2;
  };
}

Shape Arc(Vec2 centre, float radius, float fromDegrees, float toDegrees, float width) {
  std::vector<Vec2> points;
  constexpr int Steps = 40;
  for (int i = 0; i <= Steps; ++i) {
    points.push_back(centre + Vec2{radius, 0}.Rotated(Lerp(fromDegrees, toDegrees, i / static_cast<float>(Steps))));
  }
  return Stroke(std::move(points), width);
}

Shape Star(Vec2 centre, float radius, float inner, int points, float round) {
  std::vector<Vec2> corners;
  for (int i = 0; i < 2 * points; ++i) {
    // Polygon grows the outline by round again, so the tips end at radius.
    const float length = (i % 2 == 0 ? radius : inner) - round;
    corners.push_back(centre + Vec2{0, length}.Rotated(180.f * static_cast<float>(i) / static_cast<float>(points)));
  }
  return Polygon(std::move(corners), round);
}

std::vector<Vec2> Bend(Vec2 from, Vec2 control, Vec2 to) {
  std::vector<Vec2> points;
  constexpr int Steps = 16;
  for (int i = 0; i <= Steps; ++i) {
    const float t = i / static_cast<float>(Steps);
    // A quadratic curve in 17 points. It is drawn towards the control point without reaching it:
    // halfway it is a quarter from, half control and a quarter to.
    points.push_back(Lerp(Lerp(from, control, t), Lerp(control, to, t), t));
  }
  return points;
}

// --- Noise

static float Hash(int x, int y, std::uint32_t seed) {
  // Unsigned arithmetic wraps around, so negative coordinates work too.
  std::uint32_t h =
      static_cast<std::uint32_t>(x) * 0x8da6b343u ^ static_cast<std::uint32_t>(y) * 0xd8163841u ^ seed * 0xcb1ab31fu;
  h = (h ^ h >> 15) * 0x2c1b3c6du;
  h = (h ^ h >> 12) * 0x297a2d39u;
  // The upper 24 bits fit a float exactly, so the result stays below 1.
  return static_cast<float>((h ^ h >> 15) >> 8) / static_cast<float>(1 << 24);
}

float Noise(Vec2 point, float size, std::uint32_t seed) {
  const Vec2 p = point / size;
  const int x = FloorToInt(p.x), y = FloorToInt(p.y);
  // Flat at both ends, so no creases show along the grid lines.
  const auto smooth = [](float t) { return t * t * (3 - 2 * t); };
  const float right = smooth(p.x - std::floor(p.x)), up = smooth(p.y - std::floor(p.y));
  return Lerp(Lerp(Hash(x, y, seed), Hash(x + 1, y, seed), right),
              Lerp(Hash(x, y + 1, seed), Hash(x + 1, y + 1, seed), right), up);
}

float Clouds(Vec2 point, float size, std::uint32_t seed) {
  // The weights 4, 2 and 1 add up to 7, which keeps the sum between 0 and 1. Separate seeds keep
  // the layers from repeating each other.
  return (Noise(point, size, seed) * 4 + Noise(point, size / 2, seed + 1) * 2 + Noise(point, size / 4, seed + 2)) / 7;
}

}  // namespace pictures
