// Advances all enabled animators and skeletons, before the tweens.
#pragma once

#include <vector>

#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/objects/system.h"

namespace engine {

class AnimationSystem : public System {
 public:
  void Animate() override;

  std::vector<Ref<Animator>> animators;
  std::vector<Ref<Skeleton>> skeletons;
};

}  // namespace engine
