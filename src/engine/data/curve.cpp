/*
 * Keeps keys sorted by time and evaluates the curve by finding the two keys around a time and
 * blending between them.
 */
#include "engine/data/curve.h"

#include <algorithm>
#include <cmath>

namespace engine {

Curve::Curve(std::vector<CurveKey> keys) : _keys(std::move(keys)) {
  // Stable, so keys with equal times keep their given order and form a jump.
  std::ranges::stable_sort(_keys, {}, &CurveKey::time);
}

Curve Curve::Linear(float fromTime, float fromValue, float toTime, float toValue) {
  const float slope = fromTime == toTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
  return Curve({{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}});
}

float Curve::At(float time) const {
  // The first key strictly after `time`, so `length` below is never 0.
  const auto next = std::ranges::upper_bound(_keys, time, {}, &CurveKey::time);
  if (_keys.empty()) return 0;
  if (next == _keys.begin()) return next->value;
  const auto& from = *(next - 1);
  if (next == _keys.end()) return from.value;
  // Has to return before the cubic, where an infinite slope times 0 would give NaN.
  if (std::isinf(from.slopeOut) || std::isinf(next->slopeIn)) return from.value;

  // A cubic with the given values and slopes at both ends.
  const float length = next->time - from.time;
  const float t = (time - from.time) / length;
  const float t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.slopeOut +
         (3 * t2 - 2 * t3) * next->value + (t3 - t2) * length * next->slopeIn;
}

}  // namespace engine
