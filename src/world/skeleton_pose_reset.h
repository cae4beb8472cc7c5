// Stops a skeleton and resets its pose when a motion of the animator on the same object calls "ResetPose": a beetle on
// its back no longer walks.
#pragma once

#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"

namespace world {

class SkeletonPoseReset final : public engine::Component, public engine::HearsMotion {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("skeleton", &SkeletonPoseReset::_skeleton)); }

  void ResetPose();
  void OnMotionCall(const std::string& call) override {
    if (call == "ResetPose") ResetPose();
  }

 private:
  engine::Ref<engine::Skeleton> _skeleton;
};

}  // namespace world
