/*
 * Moves the enabled animators and then the skeletons, logging exceptions so that one failure does
 * not stop the rest.
 */
#include "engine/animation/animation_system.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace engine {

REGISTER_SYSTEM(AnimationSystem, Animation);

void AnimationSystem::Animate() {
  const auto advance = [](const auto& ref, float seconds) {
    const Running running;
    try {
      if (ref) ref->Advance(seconds);
    } catch (...) {
      Log::Exception(std::current_exception(), "an animation");
    }
  };
  // Works on a copy, since calls made by an animation may enable or disable others.
  for (auto& animator : std::vector(animators)) {
    advance(animator, animator && animator->IsRealTime() ? Clock::RealDelta() : Clock::GameDelta());
  }
  for (auto& skeleton : std::vector(skeletons)) advance(skeleton, Clock::GameDelta());
}

}  // namespace engine
