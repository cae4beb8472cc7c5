/*
 * Offers the velocity of a body as a tracked point, and hands this point to whatever enters the
 * trigger. The velocity is measured at FixedTick1, before the drivers use it at FixedTick3. Pushes
 * come back through the point's command and act on the drive body at FixedTick3.
 */
#include "world/bodies/carrier_point.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/physics/collider.h"
#include "foundation/ticks/startup_services.h"

namespace world {

using foundation::StartupServices;
using foundation::TrackedPointSelection;
using foundation::ZerrelExtensions;

REGISTER_COMPONENT(CarrierPoint);

void CarrierPoint::Awake() {
  if (!_velocitySource) _velocitySource = Find<engine::Rigidbody>();
  _point = ZerrelExtensions::FromComponent<foundation::TrackedPoint>(*this);
  // The point's position is fed with a velocity, which BodyDriverBase reads as the reference
  // velocity of the carried body.
  _point->Bind(_velocity, _isAtRest);
  StartupServices::FixedTick1().SubscribeGuarded(*this, [this] { _velocity.Set(CurrentVelocity()); });
  _point->FloatCommand.ObserveOn(StartupServices::FixedTick3()).Subscribe(*this, [this](float push) {
    ApplyPush(push);
  });
}

engine::Vec2 CarrierPoint::CurrentVelocity() const {
  // One that lies on its side would be pushed by what it carries, and both would get faster and faster.
  constexpr float MaxTilt = 25;  // degrees
  // The remainder brings the angle into -180 to 180, so that 350 degrees counts as a tilt of 10
  // and not as one lying on its side.
  if (!_velocitySource || std::abs(std::remainder(GetTransform().Rotation(), 360.f)) > MaxTilt) return {};
  const engine::Vec2 velocity = _velocitySource->Velocity();
  return _mode == CarrierMode::Rotating ? engine::Vec2{2 * velocity.x, velocity.y} : velocity;
}

void CarrierPoint::ApplyPush(float push) const {
  if (!_driveBody) return;
  if (_mode == CarrierMode::Rotating) {
    // Walking to the right gives a negative push, so the torque is positive: the roller turns
    // counterclockwise and its top runs back to the left.
    _driveBody->AddTorque(-push);
  } else {
    _driveBody->AddForce({push, 0});
  }
}

void CarrierPoint::OnTriggerEnter(engine::Collider& other) {
  const auto selection = ZerrelExtensions::ForComponentGameObject<TrackedPointSelection>(other);
  // Add() refuses a further collider of a passenger already carried, so the point is selected and
  // Boarded published once per passenger.
  if (!selection || !_carried.Add(selection, other.Id())) return;
  selection->SelectCommand.Execute(_point);
  Boarded.Publish(&other);
}

void CarrierPoint::OnTriggerExit(engine::Collider& other) {
  // Remove() yields the selection only when the passenger's last touching collider has left.
  if (const auto selection = _carried.Remove(other.Id())) selection->DeselectCommand.Execute(_point);
}

// Releases whatever is still carried when only this component is destroyed, without its colliders.
void CarrierPoint::OnDestroy() {
  for (const auto& selection : _carried.All()) selection->DeselectCommand.Execute(_point);
}

}  // namespace world
