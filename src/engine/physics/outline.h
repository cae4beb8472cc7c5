// The exact shape of a collider in the world: a convex polygon, grown by a radius. One point makes a circle, two a
// capsule.
#pragma once

#include <vector>

#include "engine/base/vec.h"

namespace engine {

struct Outline {
  std::vector<Vec2> points;  // counter-clockwise
  float radius = 0;

  static Outline Around(std::vector<Vec2> points);  // their convex hull

  Rect Bounds() const;
  Vec2 Closest(Vec2 point) const;  // the point itself when it lies inside
  bool Contains(Vec2 point) const;
};

}  // namespace engine
