/*
 * Transforms outlines point by point on a copy, so the original stays as it is and the corners
 * keep their order.
 */
#include "foundation/cells/point_set.h"

namespace foundation {

using engine::Vec2;

PointSet PointSet::CloneTransformed(const TileOrientation& orientation) const {
  PointSet clone = *this;
  for (Vec2& point : clone.Points) point = orientation.TransformPoint(point);
  return clone;
}

PointSet PointSet::CloneScaled(const TileOrientation& orientation, Vec2 rotationPivot, Vec2 scalePivot) const {
  PointSet clone = *this;
  for (Vec2& point : clone.Points) {
    // Scaling comes first; the rotation pivot then applies to the point already scaled.
    const Vec2 scaled = OrientationMath::ScalePoint(orientation, point - scalePivot) + scalePivot;
    point = OrientationMath::RotatePoint(orientation, scaled - rotationPivot) + rotationPivot;
  }
  return clone;
}

}  // namespace foundation
