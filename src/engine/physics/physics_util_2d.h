// How deep something has fallen, told by its speed.
#pragma once

#include <cmath>

#include "engine/physics/physics.h"

namespace engine {

struct PhysicsUtil2D {
  // From rest, at this vertical speed; 0 while it rises.
  static float FallDistance(float velocity) {
    return velocity >= 0 ? 0 : std::abs(velocity * velocity / (2 * Physics::Gravity.y));
  }
};

}  // namespace engine
