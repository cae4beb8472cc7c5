// The motion of a body, shared by all components of its object: one requests it, another drives the body, a third shows
// it.
//
//   _body = ZerrelExtensions::FromComponent<BodyStateModel>(*this);
//   _body->TargetVelocity.Set({speed, 0});
#pragma once

#include "engine/streams/combine.h"
#include "engine/streams/property.h"
#include "foundation/models/zerrel_composite.h"

namespace world {

struct AxisPair {
  bool X = false;
  bool Y = false;

  bool operator==(const AxisPair&) const = default;
};

class BodyStateModel final : public foundation::ZerrelCompositeOf<BodyStateModel> {
 public:
  engine::Property<bool> IsKinematic;
  engine::Property<AxisPair> DrivenAxes;  // along which the velocity is controlled, not left to physics
  engine::Property<float> Mass;
  engine::Property<engine::Vec2> MaxSpeed{{1, 1}};

  engine::Property<engine::Vec2> Velocity;
  engine::Property<engine::Vec2> ReferenceVelocity;  // of its carrier
  engine::Property<engine::Vec2> TargetVelocity;     // relative to that

  engine::Held<engine::Vec2> RelativeVelocity{
      *this, engine::CombineLatest(ReferenceVelocity, Velocity).Select([](engine::Vec2 reference, engine::Vec2 own) {
        return own - reference;
      })};
  engine::Held<engine::Vec2> RelativeVelocityRatio{
      *this, engine::CombineLatest(RelativeVelocity, MaxSpeed).Select([](engine::Vec2 velocity, engine::Vec2 most) {
        return engine::Vec2{velocity.x / most.x, velocity.y / most.y};
      })};
};

}  // namespace world
