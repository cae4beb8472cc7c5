/*
 * Moves a physical follower by velocity in normal steps, and by shifting it together with its
 * attached bodies when it has to jump.
 */
#include "world/mechanics/path_follower.h"

#include "engine/assets/component_type.h"
#include "engine/objects/scene_util.h"

namespace world {

using engine::Rigidbody;
using engine::Transform;
using engine::Vec3;

REGISTER_COMPONENT(TransformFollower);
REGISTER_COMPONENT(BodyFollower);

void BodyFollower::MoveTo(Vec3 position, float seconds) {
  if (seconds <= 0) return Teleport(position);
  // Measured from where the body really is, so a step that fell short is made up in the next.
  Get<Rigidbody>().SetVelocity((position - GetTransform().Position()).XY() / seconds);
}

void BodyFollower::Teleport(Vec3 position) {
  std::vector<Rigidbody*> bodies{&Get<Rigidbody>()};
  for (const auto& attached : _attachedBodies) bodies.push_back(&*attached);
  std::vector<Transform*> transforms;
  for (const Rigidbody* body : bodies) transforms.push_back(&body->GetTransform());
  engine::SceneUtil::OffsetRoots(transforms, {(position - GetTransform().Position()).XY(), 0});
  for (Rigidbody* body : bodies) {
    // Otherwise the velocity of the last step would carry the bodies away from their new place.
    body->SetVelocity({});
    body->SetAngularVelocity(0);
  }
}

}  // namespace world
