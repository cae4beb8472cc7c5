/*
 * Registers the component and clears its skeleton before returning it to the setup pose.
 */
#include "world/skeleton_pose_reset.h"

#include "engine/assets/component_type.h"

namespace world {

REGISTER_COMPONENT(SkeletonPoseReset);

void SkeletonPoseReset::ResetPose() {
  _skeleton->Clear();
  _skeleton->SetToSetupPose();
}

}  // namespace world
