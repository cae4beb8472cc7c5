/*
 * Derives affine maps from transforms, inverts them and finds what they do to upright rectangles.
 */
#include "engine/graphics/affine.h"

#include <algorithm>

#include "engine/objects/transform.h"

namespace engine {
namespace {

// Whether a value is only the rounding error of a quarter turn.
bool IsNothing(float value, float besides) { return std::abs(value) <= std::abs(besides) * 1e-5f; }

}  // namespace

Affine Affine::Of(const Transform& transform) {
  const Vec2 origin = transform.ToWorld({}).XY();
  // Subtracting the origin leaves pure directions: with scale 2 at (5, 0), the point (1, 0) lands
  // on (7, 0), so `right` is (2, 0).
  return {transform.ToWorld({1, 0, 0}).XY() - origin, transform.ToWorld({0, 1, 0}).XY() - origin, origin};
}

Affine Affine::Inverse() const {
  const float determinant = Cross(right, up);
  if (determinant == 0) return {{}, {}, {}};
  Affine inverse{Vec2{up.y, -right.y} / determinant, Vec2{-up.x, right.x} / determinant, {}};
  // Uses the axes set above, so it must follow them. For scale (2, 4) and shift (6, 8), the
  // inverse scales by (0.5, 0.25) and shifts by (-3, -2).
  inverse.shift = -inverse.Direction(shift);
  return inverse;
}

bool Affine::KeepsRects() const {
  // Either each axis stays on its own line, as with no turn or a half turn, or the two swap, as
  // with a quarter turn.
  return (IsNothing(right.y, right.x) && IsNothing(up.x, up.y)) ||
         (IsNothing(right.x, right.y) && IsNothing(up.y, up.x));
}

Rect Affine::Bounds(const Rect& area) const {
  const Vec2 middle = (*this)(area.Centre());
  // Absolute values add up the reach of both sides: a quarter turn makes an area of 4 by 2 into
  // one of 2 by 4.
  const Vec2 size{std::abs(right.x) * area.width + std::abs(up.x) * area.height,
                  std::abs(right.y) * area.width + std::abs(up.y) * area.height};
  return Rect::Around(middle, size);
}

}  // namespace engine
