// An affine map of the plane: scale, turn, mirror, then shift.
//
//   const Affine toPixels = view * Affine::Of(transform);  // applies the right one first
//   Vec2 pixel = toPixels(point);
#pragma once

#include "engine/base/vec.h"

namespace engine {

class Transform;

struct Affine {
  Vec2 right{1, 0}, up{0, 1};  // where the two axes go
  Vec2 shift;

  static Affine Of(const Transform& transform);  // from its object to the world
  static constexpr Affine Scale(Vec2 factor, Vec2 shift = {}) { return {{factor.x, 0}, {0, factor.y}, shift}; }

  constexpr Vec2 operator()(Vec2 p) const { return right * p.x + up * p.y + shift; }
  constexpr Vec2 Direction(Vec2 d) const { return right * d.x + up * d.y; }
  constexpr Affine operator*(const Affine& first) const {
    return {Direction(first.right), Direction(first.up), (*this)(first.shift)};
  }
  Affine Inverse() const;  // for a map that flattens the plane, everything to one point

  // Whether upright rectangles stay upright: only quarter turns.
  bool KeepsRects() const;
  Rect Bounds(const Rect& area) const;  // of the mapped area
};

}  // namespace engine
