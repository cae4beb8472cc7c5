// Drivers move a body as its BodyStateModel asks. They report the body's velocity there, and control it along the
// driven axes; physics controls the others.
//
//   auto state = ZerrelExtensions::FromSingle<BodyStateModel>(object);   // beside a VelocityDriver and a Rigidbody
//   state->DrivenAxes.Set({.X = true});
//   state->TargetVelocity.Set({1.5f, 0});       // relative to its carrier
//
// To change the velocity once, use the command of the object's PointCommandModel. It does nothing along a driven axis.
#pragma once

#include <memory>

#include "engine/data/fields.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "foundation/bodies/tracked_point.h"
#include "world/bodies/body_state_model.h"

namespace world {

class BodyDriverBase : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("body", &BodyDriverBase::_body)); }

  void Start() override;

 protected:
  engine::Rigidbody& Body() const { return *_body; }
  BodyStateModel& State() const { return *_state; }
  foundation::TrackedPointSelection& Carrier() const { return *_carrier; }

 private:
  virtual void ApplyVelocity(engine::Vec2 velocity) = 0;  // for a single request
  virtual void Drive() = 0;                               // in each physics step

  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  std::shared_ptr<BodyStateModel> _state;
  std::shared_ptr<foundation::TrackedPointSelection> _carrier;
};

// Brings the body to its target velocity, and pushes its carrier the other way.
class VelocityDriver final : public BodyDriverBase {
 private:
  void ApplyVelocity(engine::Vec2 velocity) override;
  void Drive() override;
};

// For a body on a wheel, which rolls at the target velocity unless the body itself is driven.
class RollingDriver final : public BodyDriverBase {
 public:
  static auto Fields() {
    return engine::FieldList(BodyDriverBase::Fields(), engine::Field("wheelBody", &RollingDriver::_wheelBody),
                             engine::Field("wheel", &RollingDriver::_wheelCollider));
  }

 private:
  void ApplyVelocity(engine::Vec2 velocity) override;
  void Drive() override;

  engine::Ref<engine::Rigidbody> _wheelBody;
  engine::Ref<engine::CircleCollider> _wheelCollider;
};

// For a plain body without a driver: adds each requested velocity.
class VelocityRequestApplier final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("body", &VelocityRequestApplier::_body)); }

  void Start() override;

 private:
  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
};

}  // namespace world
