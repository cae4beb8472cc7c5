// An outline: the corners of the area that an object covers, in its own units.
#pragma once

#include <vector>

#include "foundation/cells/tile_orientation.h"

namespace foundation {

struct PointSet {
  std::vector<engine::Vec2> Points;

  static auto Fields() { return engine::FieldList(engine::Field("points", &PointSet::Points)); }

  // The area covered in this orientation.
  PointSet CloneTransformed(const TileOrientation& orientation) const;
  // The same for an object that is scaled about one point and rotated about another.
  PointSet CloneScaled(const TileOrientation& orientation, engine::Vec2 rotationPivot, engine::Vec2 scalePivot) const;
};

}  // namespace foundation
