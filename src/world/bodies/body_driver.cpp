/*
 * Connects a rigidbody with the models that the components of its object share. In each physics
 * step the base class copies the body's velocity into the state at FixedTick1. Changes of type and
 * mass, velocity requests and Drive() act on the body at FixedTick3, so Drive() calculates with a
 * velocity measured in the same step. VelocityRequestApplier stands apart: it needs no state and
 * acts as soon as a request comes.
 */
#include "world/bodies/body_driver.h"

#include "engine/assets/component_type.h"
#include "foundation/ticks/startup_services.h"

namespace world {

using engine::Vec2;
using foundation::StartupServices;
using foundation::ZerrelExtensions;

REGISTER_COMPONENT(VelocityDriver);
REGISTER_COMPONENT(RollingDriver);
REGISTER_COMPONENT(VelocityRequestApplier);

void BodyDriverBase::Start() {
  if (!_body) _body = Get<engine::Rigidbody>();
  _state = ZerrelExtensions::FromComponent<BodyStateModel>(*this);
  _carrier = ZerrelExtensions::FromComponent<foundation::TrackedPointSelection>(*this);
  const auto requests = ZerrelExtensions::FromComponent<foundation::PointCommandModel>(*this);

  // Asked at every event and not once, so a driver whose body is absent or gone stays subscribed
  // but does nothing.
  const auto hasBody = [this] { return static_cast<bool>(_body); };
  auto& driving = StartupServices::FixedTick3();
  // Despite its name, this position holds a velocity: CarrierPoint binds its own velocity to the
  // point that a carried body selects.
  _state->ReferenceVelocity.Follow(*this, _carrier->CurrentPosition());
  StartupServices::FixedTick1().Where(hasBody).SubscribeGuarded(*this,
                                                                [this] { _state->Velocity.Set(_body->Velocity()); });
  _state->IsKinematic.ObserveOn(driving).Where(hasBody).Subscribe(*this, [this](bool isKinematic) {
    _body->SetType(isKinematic ? engine::BodyType::Kinematic : engine::BodyType::Dynamic);
  });
  _state->Mass.ObserveOn(driving).Where(hasBody).Subscribe(*this, [this](float mass) { _body->SetMass(mass); });
  requests->Command.ObserveOn(driving).Where(hasBody).Subscribe(*this, [this](Vec2 v) { ApplyVelocity(v); });
  driving.Where(hasBody).SubscribeGuarded(*this, [this] { Drive(); });
}

// --- VelocityDriver

void VelocityDriver::ApplyVelocity(Vec2 velocity) {
  const auto driven = State().DrivenAxes.Value();
  const Vec2 present = Body().Velocity();
  // With X driven, a body at (3, 1) and a request of (-8, 4) give (3, 4).
  Body().SetVelocity({driven.X ? present.x : velocity.x, driven.Y ? present.y : velocity.y});
}

void VelocityDriver::Drive() {
  constexpr float MaxChange = 5;  // per step, so that a fast carrier does not jerk the body
  const auto driven = State().DrivenAxes.Value();
  const Vec2 target = State().TargetVelocity.Value();
  // Other code is moving the body. If it were carried, too, it would drive the log below it faster and faster.
  if (State().IsKinematic.Value()) return Body().SetVelocity(target);
  // Starts from the measured velocity, so along a free axis the body gets back what physics gave
  // it.
  Vec2 velocity = State().Velocity.Value();
  if (driven.X) {
    // The push goes against the walking direction: a target of 1.5 and a mass of 2 give -6. A body
    // that stands still on its carrier does not push.
    if (std::abs(target.x) > 0.01f) Carrier().GetCurrentCommand().Execute(target.x * Body().Mass() * -2);
    // Corrects the speed relative to the carrier. On a raft at speed 2, a resting body with target
    // 1.5 has a relative speed of -2, so it gains 3.5 and ends at 3.5, which is 1.5 faster than
    // the raft.
    velocity.x += engine::Clamp(target.x - State().RelativeVelocity.Value().x, -MaxChange, MaxChange);
  }
  // Unlike X, this axis reaches its full speed in one step, without a limit.
  if (driven.Y) velocity.y = target.y + State().ReferenceVelocity.Value().y;
  Body().SetVelocity(velocity);
}

// --- RollingDriver

void RollingDriver::ApplyVelocity(Vec2 velocity) {
  Body().SetVelocity(velocity);
  // The wheel is a body of its own and has to get the same velocity, or the two would drift apart.
  _wheelBody->SetVelocity(velocity);
}

void RollingDriver::Drive() {
  const auto driven = State().DrivenAxes.Value();
  const Vec2 target = State().TargetVelocity.Value();
  const Vec2 present = State().Velocity.Value();
  // While no axis is driven, the velocity is left to physics and only the wheel's spin moves the
  // cart.
  if (driven.X || driven.Y) ApplyVelocity({driven.X ? target.x : present.x, driven.Y ? target.y : present.y});
  // Rolling at speed v takes v / radius radians per second, converted to degrees here; moving
  // right means turning clockwise, hence the minus. While X is driven the wheel must not turn, or
  // it would add its own motion.
  _wheelBody->SetAngularVelocity(driven.X ? 0 : -target.x * engine::RadiansToDegrees / _wheelCollider->Radius());
}

// --- VelocityRequestApplier

void VelocityRequestApplier::Start() {
  if (!_body) _body = Get<engine::Rigidbody>();
  const auto requests = ZerrelExtensions::FromComponent<foundation::PointCommandModel>(*this);
  requests->Command.Subscribe(*this, [this](Vec2 change) {
    // Checked at each request, since the type can change at any time, for example when
    // BodyTypeSwitch makes the body kinematic.
    if (_body->Type() == engine::BodyType::Kinematic || !_body->IsSimulated()) return;
    // Applied at once and added up: (1, 2) and then (1, 0) change a resting body to (2, 2).
    _body->SetVelocity(_body->Velocity() + change);
  });
}

}  // namespace world
