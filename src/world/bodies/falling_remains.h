// For what stands on a block of ground, or hangs from it, and goes with it: what one sees of it, its children, is not
// gone at once but falls and fades, and so does its light.
#pragma once

#include "engine/objects/component.h"

namespace world {

class FallingRemains final : public engine::Component {
 public:
  void Leave();  // the object itself can go now
};

}  // namespace world
