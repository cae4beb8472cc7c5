/*
 * Turns the picture each frame by the distance covered divided by the radius: speed 2 for 0.5 s at
 * radius 1 gives one radian, about 57 degrees.
 */
#include "foundation/views/rolling_rotation.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(RollingRotation);

void RollingRotation::Update() {
  const Vec2 velocity = _body->Velocity();
  const float angle = SignedAngle(velocity, _reference);
  // Movement straight away from the reference may come out as 180 or -180; the limit of 179 gives
  // both the same side.
  const float side = angle >= 0 && angle < 179 ? 1.f : -1.f;
  const float turn = Clock::GameDelta() * side * velocity.Length() / _radius * RadiansToDegrees;
  GetTransform().SetLocalRotation(GetTransform().LocalRotation() + turn);
}

}  // namespace foundation
