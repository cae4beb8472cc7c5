// How far something has fallen, judging by its speed.
#pragma once

#include <cmath>

#include "engine/physics/physics.h"

namespace engine {

struct PhysicsUtil2D {
  // The height of a fall from rest that ends at this vertical speed; 0 while rising.
  static float FallDistance(float velocity) {
    return velocity >= 0 ? 0 : std::abs(velocity * velocity / (2 * Physics::Gravity.y));
  }
};

}  // namespace engine
