// Moves a body around a circle by moving the target of its joint, in the space of this object.
#pragma once

#include "engine/data/fields.h"
#include "engine/physics/joint.h"

namespace foundation {

class CircularJointMover : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("joint", &CircularJointMover::_joint), Field("radius", &CircularJointMover::_radius),
                             Field("turnsPerSecond", &CircularJointMover::_turnsPerSecond),
                             Field("startAngle", &CircularJointMover::_startAngle));
  }

  void Start() override;
  void FixedUpdate() override;

 private:
  engine::Vec3 PointAt(float degrees) const;

  engine::Ref<engine::TargetJoint> _joint;
  float _radius = 1;
  float _turnsPerSecond = 0.5f;  // counter-clockwise
  float _startAngle = 0;         // at game time 0, in degrees
};

}  // namespace foundation
