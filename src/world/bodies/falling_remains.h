// For objects that stand on a block of ground, or hang from it, and are destroyed with it: their visible parts, the
// children, do not vanish at once but fall and fade, and so does their light.
#pragma once

#include "engine/objects/component.h"

namespace world {

class FallingRemains final : public engine::Component {
 public:
  void Leave();  // the object itself can be destroyed after this
};

}  // namespace world
