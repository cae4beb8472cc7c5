// Maths with fixed rules: halves round to even, conversions saturate, Clamp and Min are defined for every input.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

namespace engine {

inline constexpr float Pi = 3.14159274f;
inline constexpr float DegreesToRadians = Pi / 180;
inline constexpr float RadiansToDegrees = 180 / Pi;

template <class T>
constexpr T Min(T a, T b) {
  return a < b ? a : b;
}  // Min(NaN, b) is b
template <class T>
constexpr T Max(T a, T b) {
  return a > b ? a : b;
}
template <class T>
constexpr T Clamp(T value, T low, T high) {
  return value < low ? low : value > high ? high : value;
}  // `low` is checked first
constexpr float Clamp01(float value) { return Clamp(value, 0.f, 1.f); }

inline float Round(float value) { return std::nearbyint(value); }
inline double Round(double value) { return std::nearbyint(value); }

// Truncates. NaN gives 0, and values out of range the nearest integer.
template <class I = int>
constexpr I ToInteger(double value) {
  if (value != value) return 0;
  // The largest 64-bit integers have no exact double: compare with the next power of two.
  constexpr double End = static_cast<double>(std::numeric_limits<I>::max() / 2 + 1) * 2;
  if (value >= End) return std::numeric_limits<I>::max();
  if (value <= static_cast<double>(std::numeric_limits<I>::min())) return std::numeric_limits<I>::min();
  return static_cast<I>(value);
}
inline int RoundToInt(float value) { return ToInteger(Round(value)); }
inline int FloorToInt(float value) { return ToInteger(std::floor(value)); }
inline int CeilToInt(float value) { return ToInteger(std::ceil(value)); }

constexpr float Sign(float value) { return value < 0 ? -1.f : 1.f; }  // 1 for 0
constexpr float Lerp(float from, float to, float t) { return from + (to - from) * Clamp01(t); }
constexpr float InverseLerp(float from, float to, float value) {
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}
constexpr float MoveTowards(float value, float target, float step) {
  return value < target ? Min(value + step, target) : Max(value - step, target);
}

// `value` wrapped into [0, length).
float Repeat(float value, float length);
// The shortest turn from one angle to another, in (-180, 180].
float DeltaAngle(float from, float to);

// Follows `target` like a damped spring that never overshoots; keeps its speed in `velocity`. A step of 0 changes
// nothing.
float SmoothDamp(float value, float target, float& velocity, float smoothTime, float step,
                 float maxSpeed = std::numeric_limits<float>::infinity());
float SmoothDampAngle(float value, float target, float& velocity, float smoothTime, float step,
                      float maxSpeed = std::numeric_limits<float>::infinity());

}  // namespace engine
