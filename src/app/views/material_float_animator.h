// Animates a value of the renderer on the same object along a curve, such as the phase of a glow.
#pragma once

#include <string>

#include "engine/data/curve.h"
#include "engine/objects/component.h"

namespace app {

class MaterialFloatAnimator final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using M = MaterialFloatAnimator;
    return engine::FieldList(Field("value", &M::_value), Field("curve", &M::_curve), Field("speed", &M::_speed),
                             Field("amplitude", &M::_amplitude));
  }

  void Start() override;
  void Update() override;

 private:
  std::string _value;
  engine::Curve _curve;
  float _speed = 1;
  float _amplitude = 1;
  double _startedAt = 0;
};

}  // namespace app
