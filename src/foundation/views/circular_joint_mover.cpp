/*
 * Each physics step turns game time into an angle and gives the joint that point of the circle as
 * its target, while Start places the joint itself at the start angle.
 */
#include "foundation/views/circular_joint_mover.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(CircularJointMover);

void CircularJointMover::Start() { _joint->GetTransform().SetPosition(PointAt(_startAngle)); }

void CircularJointMover::FixedUpdate() {
  const double turns = Clock::GameTime() * _turnsPerSecond;
  // Drops whole turns before the value becomes a float, so the angle stays exact after long play:
  // 7.25 turns leave 0.25, which is 90 degrees.
  const auto part = static_cast<float>(turns - std::floor(turns));
  _joint->SetTarget(PointAt(_startAngle + part * 360).XY());
}

Vec3 CircularJointMover::PointAt(float degrees) const {
  return GetTransform().ToWorld(Vec2{_radius, 0}.Rotated(degrees));
}

}  // namespace foundation
