// Turns a rolling body's picture as fast as the body moves.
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
  engine::Ref<engine::Rigidbody> _body;  // the one beside it, unless a file names another
  float _radius = 1;
  engine::Vec2 _reference{0, -1};  // towards the ground
};

}  // namespace foundation
