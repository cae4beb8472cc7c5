/*
 * Implements smoothing, stepping and angle functions for numbers and vectors. One template does
 * the damping for all three types, and another the stepping for both vector types; the public
 * overloads only forward to them. Nothing is stored between calls: the caller keeps the velocity
 * and passes it back each step.
 */
#include "engine/base/maths.h"

#include "engine/base/vec.h"

namespace engine {
namespace {

// These overloads give plain numbers the same operations as vectors, so that Damp needs only one
// body.
float LengthOf(float v) { return std::abs(v); }
float LengthOf(Vec2 v) { return v.Length(); }
float LengthOf(Vec3 v) { return v.Length(); }
float DotOf(float a, float b) { return a * b; }
float DotOf(Vec2 a, Vec2 b) { return Dot(a, b); }
float DotOf(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

// A critically damped spring, its exponential replaced by a rational function (within 0.1 %).
template <class T>
T Damp(T value, T target, T& velocity, float smoothTime, float step, float maxSpeed) {
  // Written as a negation so that NaN is caught as well as zero and negative steps.
  if (!(step > 0)) return value;
  smoothTime = Max(0.0001f, smoothTime);
  const float omega = 2 / smoothTime;
  const float x = omega * step;
  const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);

  T away = value - target;
  // Speed is limited by pretending that the target is nearer. With the default, infinity, the
  // comparison below is never true.
  const float maxAway = maxSpeed * smoothTime;
  if (const float distance = LengthOf(away); distance > maxAway) away = away * (maxAway / distance);
  const T end = value - away;
  const T push = (velocity + away * omega) * step;
  velocity = (velocity - push * omega) * decay;
  const T next = end + (away + push) * decay;

  // A positive product means that the value has passed the target: from 0 to 10 with next at 10.2,
  // it is 10 * 0.2 = 2.
  if (DotOf(target - value, next - target) <= 0) return next;
  velocity = T();  // it would overshoot
  return target;
}

// From (0, 0) to (3, 4) with step 1, the distance is 5 and the result (0.6, 0.8). The test for
// distance 0 avoids a division by zero when the step is negative.
template <class T>
T Towards(T value, T target, float step) {
  const T way = target - value;
  const float distance = way.Length();
  return distance <= step || distance == 0 ? target : value + way * (step / distance);
}

}  // namespace

// Rounding down also wraps negative values: -30 with length 360 gives -30 + 360 = 330. The clamp
// catches rounding errors at the ends.
float Repeat(float value, float length) { return Clamp(value - std::floor(value / length) * length, 0.f, length); }

// From 350 to 10 the difference -340 wraps to 20; from 10 to 350 it is 340, which becomes -20.
float DeltaAngle(float from, float to) {
  const float delta = Repeat(to - from, 360);
  return delta > 180 ? delta - 360 : delta;
}

float SmoothDamp(float value, float target, float& velocity, float smoothTime, float step, float maxSpeed) {
  return Damp(value, target, velocity, smoothTime, step, maxSpeed);
}
float SmoothDampAngle(float value, float target, float& velocity, float smoothTime, float step, float maxSpeed) {
  // Aims at the equivalent angle nearest to the value, so the result can leave the 0 to 360 range:
  // from 350 towards 10 it approaches 370.
  return Damp(value, value + DeltaAngle(value, target), velocity, smoothTime, step, maxSpeed);
}
Vec2 SmoothDamp(Vec2 value, Vec2 target, Vec2& velocity, float smoothTime, float step, float maxSpeed) {
  return Damp(value, target, velocity, smoothTime, step, maxSpeed);
}
Vec3 SmoothDamp(Vec3 value, Vec3 target, Vec3& velocity, float smoothTime, float step, float maxSpeed) {
  return Damp(value, target, velocity, smoothTime, step, maxSpeed);
}

Vec2 MoveTowards(Vec2 value, Vec2 target, float step) { return Towards(value, target, step); }
Vec3 MoveTowards(Vec3 value, Vec3 target, float step) { return Towards(value, target, step); }

float Angle(Vec2 from, Vec2 to) {
  const float lengths = std::sqrt(from.SquaredLength() * to.SquaredLength());
  // A vector without length has no direction and gives 0. Rounding can push the quotient just past
  // 1, where acos would return NaN.
  return lengths < 1e-15f ? 0 : std::acos(Clamp(Dot(from, to) / lengths, -1.f, 1.f)) * RadiansToDegrees;
}

// Opposite vectors have a cross product of 0, whose sign counts as positive: the angle is 180, not
// -180.
float SignedAngle(Vec2 from, Vec2 to) { return Angle(from, to) * Sign(Cross(from, to)); }

}  // namespace engine
