// A value interpolated between keys: pushes that fade with distance, speeds that ramp up. It is constant before the
// first and after the last key.
//
//   const Curve fade({{0, 1}, {2, 0}});  // eases out of 1 and into 0
//   fade.At(1);                          // 0.5
#pragma once

#include <vector>

#include "engine/data/fields.h"

namespace engine {

struct CurveKey {
  float time = 0;
  float value = 0;
  float slopeIn = 0;   // towards the previous key, per second; infinite: holds that key's value
  float slopeOut = 0;  // towards the next key

  static auto Fields() {
    return FieldList(Field("time", &CurveKey::time), Field("value", &CurveKey::value),
                     Field("slopeIn", &CurveKey::slopeIn), Field("slopeOut", &CurveKey::slopeOut));
  }
};

class Curve {
 public:
  Curve() = default;
  explicit Curve(std::vector<CurveKey> keys);
  static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);

  float At(float time) const;  // 0 without keys
  bool IsEmpty() const { return _keys.empty(); }
  float EndTime() const { return _keys.empty() ? 0 : _keys.back().time; }
  const std::vector<CurveKey>& Keys() const { return _keys; }  // sorted by time

  static auto Fields() { return FieldList(Field("keys", &Curve::_keys)); }

 private:
  std::vector<CurveKey> _keys;
};

}  // namespace engine
