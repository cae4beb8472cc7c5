#include "world/mechanics/path_follower.h"

#include <algorithm>

#include "engine/assets/component_type.h"

namespace world {

using engine::Rigidbody;
using engine::Transform;
using engine::Vec2;
using engine::Vec3;

REGISTER_COMPONENT(TransformFollower);
REGISTER_COMPONENT(BodyFollower);

void BodyFollower::MoveTo(Vec3 position, float seconds) {
  if (seconds <= 0) return Teleport(position);
  Get<Rigidbody>().SetVelocity((position - GetTransform().Position()).XY() / seconds);
}

void BodyFollower::Teleport(Vec3 position) {
  const Vec2 way = (position - GetTransform().Position()).XY();
  std::vector<Rigidbody*> bodies{&Get<Rigidbody>()};
  for (const auto& attached : _attachedBodies) bodies.push_back(&*attached);
  for (const Rigidbody* body : bodies) {
    // What hangs below another of them is taken along by that one.
    const bool isTakenAlong = std::ranges::any_of(bodies, [body](const Rigidbody* other) {
      return other != body && body->GetTransform().IsChildOf(other->GetTransform());
    });
    if (!isTakenAlong) body->GetTransform().SetPosition(body->GetTransform().Position() + way);
  }
  for (Rigidbody* body : bodies) {
    body->SetVelocity({});
    body->SetAngularVelocity(0);
  }
}

}  // namespace world
