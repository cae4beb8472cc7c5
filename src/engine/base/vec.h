// Points, directions, sizes, rectangles and colors.
//
// `==` on vectors tolerates rounding (a distance below 0.00001). Streams and stored values must not: they compare with
// Same, which is exact.
#pragma once

#include <cmath>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/base/maths.h"

namespace engine {

struct Vec2 {
  float x = 0, y = 0;

  constexpr Vec2 operator+(Vec2 v) const { return {x + v.x, y + v.y}; }
  constexpr Vec2 operator-(Vec2 v) const { return {x - v.x, y - v.y}; }
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2 operator*(float f) const { return {x * f, y * f}; }
  constexpr Vec2 operator*(Vec2 v) const { return {x * v.x, y * v.y}; }
  constexpr Vec2 operator/(float f) const { return {x / f, y / f}; }
  constexpr Vec2& operator+=(Vec2 v) { return *this = *this + v; }
  constexpr Vec2& operator-=(Vec2 v) { return *this = *this - v; }
  constexpr Vec2& operator*=(float f) { return *this = *this * f; }
  // Compares squares, which saves the root: 1e-10 is 0.00001 squared. This equality does not carry
  // over: 0 equals 0.000008 and that equals 0.000016, but 0 does not equal 0.000016. So do not use
  // it for keys or sorting. A vector with NaN does not even equal itself.
  constexpr bool operator==(Vec2 v) const { return (*this - v).SquaredLength() < 1e-10f; }

  constexpr float SquaredLength() const { return x * x + y * y; }
  float Length() const { return std::sqrt(SquaredLength()); }
  Vec2 Normalized() const {  // zero if the length is almost 0
    const float length = Length();
    // The limit avoids a division by 0 and a direction that is mere rounding noise. (3, 4) has
    // length 5 and gives (0.6, 0.8).
    return length > 0.00001f ? *this / length : Vec2();
  }
  // Positive angles turn counter-clockwise with y upwards: (1, 0) by 90 degrees is (0, 1), apart
  // from rounding.
  Vec2 Rotated(float degrees) const {
    const float s = std::sin(degrees * DegreesToRadians), c = std::cos(degrees * DegreesToRadians);
    return {x * c - y * s, x * s + y * c};
  }
};
constexpr Vec2 operator*(float f, Vec2 v) { return v * f; }

struct Vec3 {
  float x = 0, y = 0, z = 0;

  constexpr Vec3() = default;
  constexpr Vec3(float x, float y, float z) : x(x), y(y), z(z) {}
  // Not explicit, so a Vec2 can be passed wherever a Vec3 is expected and lies at z = 0.
  constexpr Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  constexpr Vec2 XY() const { return {x, y}; }

  constexpr Vec3 operator+(Vec3 v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr Vec3 operator-(Vec3 v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr Vec3 operator-() const { return {-x, -y, -z}; }
  constexpr Vec3 operator*(float f) const { return {x * f, y * f, z * f}; }
  constexpr Vec3 operator/(float f) const { return {x / f, y / f, z / f}; }
  constexpr Vec3& operator+=(Vec3 v) { return *this = *this + v; }
  constexpr Vec3& operator-=(Vec3 v) { return *this = *this - v; }
  constexpr bool operator==(Vec3 v) const { return (*this - v).SquaredLength() < 1e-10f; }

  constexpr float SquaredLength() const { return x * x + y * y + z * z; }
  float Length() const { return std::sqrt(SquaredLength()); }
  Vec3 Normalized() const {
    const float length = Length();
    return length > 0.00001f ? *this / length : Vec3();
  }
};
constexpr Vec3 operator*(float f, Vec3 v) { return v * f; }

struct Vec2Int {
  int x = 0, y = 0;

  constexpr Vec2Int operator+(Vec2Int v) const { return {x + v.x, y + v.y}; }
  constexpr Vec2Int operator-(Vec2Int v) const { return {x - v.x, y - v.y}; }
  constexpr Vec2Int operator*(int f) const { return {x * f, y * f}; }
  // Orders by x, then by y, and also supplies an exact ==, so this type can serve as a key, unlike
  // Vec2.
  constexpr auto operator<=>(const Vec2Int&) const = default;
  // Explicit because a float holds whole numbers exactly only up to 16777216; larger ones may be
  // rounded.
  constexpr explicit operator Vec2() const { return {static_cast<float>(x), static_cast<float>(y)}; }
};

// Positive if the angle between both is below 90 degrees, 0 if it is a right one.
constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
// Positive if b lies counter-clockwise from a: (1, 0) and (0, 1) give 1. Swapping the arguments
// changes the sign.
constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
inline float Distance(Vec3 a, Vec3 b) { return (a - b).Length(); }
// t passes through Clamp01, so that a value such as 1.2 does not overshoot the target.
constexpr Vec2 Lerp(Vec2 from, Vec2 to, float t) { return from + (to - from) * Clamp01(t); }
constexpr Vec3 Lerp(Vec3 from, Vec3 to, float t) { return from + (to - from) * Clamp01(t); }
Vec2 MoveTowards(Vec2 value, Vec2 target, float step);
Vec3 MoveTowards(Vec3 value, Vec3 target, float step);
// In degrees, 0 to 180; 0 when a vector is zero.
float Angle(Vec2 from, Vec2 to);
// In degrees, counter-clockwise positive.
float SignedAngle(Vec2 from, Vec2 to);
// The velocity is passed by reference: keep one variable for each moving value and hand it in
// again at the next step.
Vec2 SmoothDamp(Vec2 value, Vec2 target, Vec2& velocity, float smoothTime, float step,
                float maxSpeed = std::numeric_limits<float>::infinity());
Vec3 SmoothDamp(Vec3 value, Vec3 target, Vec3& velocity, float smoothTime, float step,
                float maxSpeed = std::numeric_limits<float>::infinity());

// The lower left corner and the size; y grows upwards.
struct Rect {
  // Width and height should not be negative: such a rectangle contains no point.
  float x = 0, y = 0, width = 0, height = 0;

  // Expects the corners in order; nothing swaps them, so a mixed-up pair gives a negative size.
  static constexpr Rect FromCorners(Vec2 low, Vec2 high) { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
  static constexpr Rect Around(Vec2 centre, Vec2 size) {
    return {centre.x - size.x / 2, centre.y - size.y / 2, size.x, size.y};
  }
  constexpr Vec2 Low() const { return {x, y}; }
  constexpr Vec2 High() const { return {x + width, y + height}; }
  constexpr Vec2 Size() const { return {width, height}; }
  constexpr Vec2 Centre() const { return {x + width / 2, y + height / 2}; }
  // The left and lower edges belong to the rectangle, the right and upper ones do not. With
  // neighbours from 0 to 10 and 10 to 20, a point at 10 is only in the second.
  constexpr bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
  constexpr bool Overlaps(const Rect& r) const {
    // Strict comparisons: rectangles that merely share an edge do not overlap.
    return r.x < x + width && x < r.x + r.width && r.y < y + height && y < r.y + r.height;
  }
  // Exact in all four numbers, unlike == on vectors.
  constexpr bool operator==(const Rect&) const = default;
};

// Channels from 0 to 1.
struct Color {
  // Opaque white by default, which changes nothing when multiplied with another color.
  float r = 1, g = 1, b = 1, a = 1;

  static constexpr Color FromBytes(int r, int g, int b, int a = 255) {
    // Dividing by 255 rather than 256 makes the largest byte exactly 1. Values outside 0 to 255
    // are not clamped.
    return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255,
            static_cast<float>(a) / 255};
  }
  static constexpr Color FromHex(std::uint32_t rgb) {  // 0xffd27a
    // 0xffd27a gives 255, 210 and 122. Bits above the lowest 24 are ignored, so alpha cannot be
    // passed this way and is 1.
    return FromBytes(static_cast<int>(rgb >> 16 & 255), static_cast<int>(rgb >> 8 & 255), static_cast<int>(rgb & 255));
  }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  // Tints channel by channel, including alpha: two halves make a quarter.
  constexpr Color operator*(const Color& c) const { return {r * c.r, g * c.g, b * c.b, a * c.a}; }
  constexpr bool operator==(const Color&) const = default;
};
constexpr Color Lerp(const Color& from, const Color& to, float t) {
  t = Clamp01(t);
  return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
          from.a + (to.a - from.a) * t};
}

// Whether storing `b` in place of `a` would change nothing. Numbers compare by value, with NaN equal to NaN; vectors by
// their exact components; a list always counts as changed; everything else uses its own `==`. A type whose `==` ignores
// something defines its own Same beside it.
template <class T>
constexpr bool Same(const T& a, const T& b) {
  // The fallback for types without an overload below. Vectors need theirs, as their == would treat
  // small changes as none.
  return a == b;
}
// Only NaN differs from itself. Without this case a stored NaN would count as changed each time.
// Zero and minus zero count as the same.
constexpr bool Same(float a, float b) { return a == b || (a != a && b != b); }
constexpr bool Same(double a, double b) { return a == b || (a != a && b != b); }
// With the tolerant ==, a point creeping by 0.000005 at a time would never be seen as changed.
constexpr bool Same(const Vec2& a, const Vec2& b) { return Same(a.x, b.x) && Same(a.y, b.y); }
constexpr bool Same(const Vec3& a, const Vec3& b) { return Same(a.x, b.x) && Same(a.y, b.y) && Same(a.z, b.z); }
// Compares position and size as they are stored. High would be a rounded sum and could hide a
// difference.
constexpr bool Same(const Rect& a, const Rect& b) { return Same(a.Low(), b.Low()) && Same(a.Size(), b.Size()); }
constexpr bool Same(const Color& a, const Color& b) {
  return Same(a.r, b.r) && Same(a.g, b.g) && Same(a.b, b.b) && Same(a.a, b.a);
}
template <class T>
constexpr bool Same(const std::vector<T>&, const std::vector<T>&) {
  // The content is not looked at, so an identical list counts as changed too.
  return false;
}
template <class T>
constexpr bool Same(const std::optional<T>& a, const std::optional<T>& b) {
  // The first comparison makes sure that both are set or both empty, so testing a is enough before
  // reading either. This stands below the overloads for float and double because, unlike those for
  // types of this namespace, they would not be found if declared later.
  return a.has_value() == b.has_value() && (!a || Same(*a, *b));
}

}  // namespace engine

// Lets Vec2Int be a key in unordered containers, together with its exact ==.
template <>
struct std::hash<engine::Vec2Int> {
  std::size_t operator()(const engine::Vec2Int& v) const {
    // Puts x into the upper and y into the lower 32 bits, so different vectors give different
    // numbers to hash. The step through uint32_t keeps the sign of a negative y out of the upper
    // half: (1, -1) becomes 0x1FFFFFFFF.
    return std::hash<std::uint64_t>()(static_cast<std::uint64_t>(static_cast<std::uint32_t>(v.x)) << 32 |
                                      static_cast<std::uint32_t>(v.y));
  }
};
