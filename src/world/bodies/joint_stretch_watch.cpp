/*
 * In each physics step this measures the gap between the two ends of the joint and publishes
 * whether it has reached the limit. The subscription made in Awake destroys the rope when the
 * value turns true.
 */
#include "world/bodies/joint_stretch_watch.h"

#include "engine/assets/component_type.h"
#include "engine/physics/rigidbody.h"

namespace world {

REGISTER_COMPONENT(JointStretchWatch);

void JointStretchWatch::Awake() {
  _joint = Find<engine::Joint>();
  IsStretched.Where([this](bool isStretched) { return isStretched && _rope; }).Subscribe(*this, [this] {
    _rope->Destroy();
  });
  // Measured once after the subscription, so that IsStretched already holds a real value before
  // the first physics step.
  FixedUpdate();
}

void JointStretchWatch::FixedUpdate() {
  if (_joint) IsStretched.Set(Stretch() >= _stretchDistance);  // without a joint, the last value stays
}

float JointStretchWatch::Stretch() const {
  if (const auto* anchored = dynamic_cast<engine::AnchoredJoint*>(_joint.Get())) {
    return Distance(anchored->AnchorInWorld(), anchored->ConnectedAnchorInWorld());
  }
  if (const auto* relative = dynamic_cast<engine::RelativeJoint*>(_joint.Get())) {
    const auto* other = relative->ConnectedBody();
    // Without a connected body, the world origin stands in for the other end.
    return Distance(GetTransform().ToWorld(relative->LinearOffset()),
                    other ? other->GetTransform().Position() : engine::Vec3());
  }
  return 0;
}

}  // namespace world
