// Small helpers for objects with animators.
#pragma once

#include <vector>

#include "engine/animation/animator.h"

namespace foundation {

// Starts its animators at random points of their motions, so that a row of them does not move in step.
class AnimatorRandomStart : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("animators", &AnimatorRandomStart::_animators)); }

  void Start() override;

 private:
  std::vector<engine::Ref<engine::Animator>> _animators;
};

// Deactivates the object when a motion of its animator calls "Deactivate".
class DeactivateOnState : public engine::Component, public engine::HearsMotion {
 public:
  void OnMotionCall(const std::string& call) override {
    if (call == "Deactivate") GetObject().SetActive(false);
  }
};

}  // namespace foundation
