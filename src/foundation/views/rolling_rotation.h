// Rotates the picture of a rolling body to match its speed.
#pragma once

#include "engine/data/fields.h"
#include "engine/physics/rigidbody.h"

namespace foundation {

class RollingRotation : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("body", &RollingRotation::_body),
                             engine::Field("radius", &RollingRotation::_radius),
                             engine::Field("reference", &RollingRotation::_reference));
  }

  void Awake() override {
    if (!_body) _body = Get<engine::Rigidbody>();
  }
  void Update() override;

 private:
  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  float _radius = 1;
  engine::Vec2 _reference{0, -1};  // towards the ground
};

}  // namespace foundation
