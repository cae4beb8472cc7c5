/*
 * Registers the two components and replays each animator's current state from a random point.
 */
#include "foundation/views/animator_behaviours.h"

#include "engine/assets/component_type.h"
#include "engine/base/random.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(AnimatorRandomStart);
REGISTER_COMPONENT(DeactivateOnState);

void AnimatorRandomStart::Start() {
  for (const auto& animator : _animators) {
    // Animators that are absent or have no state yet are left alone.
    if (animator && !animator->State().empty()) animator->Play(std::string(animator->State()), Random::Value());
  }
}

}  // namespace foundation
