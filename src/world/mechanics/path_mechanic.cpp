/*
 * Declares the path parameter and turns the path into occupied cells, which are worked out again
 * whenever it changes.
 */
#include "world/mechanics/path_mechanic.h"

#include <algorithm>

namespace world {

using engine::FloorToInt;
using engine::Vec2;
using foundation::CellKind;
using foundation::PointList;
using foundation::StepKey;

const PointList& PathMechanic::AddPath(PointList standard) {
  foundation::ParamSet spec{foundation::EditorKind::PointList};
  foundation::ParamWriter::SetFloat(spec, StepKey, 0.5f);
  auto& path = AddParamDefinition<foundation::PointListParamDefinition>(
      "path", foundation::JsonSafe::Serialize(standard), std::move(spec));
  _path = &path.Value;
  _path->Subscribe(*this, [this] { UpdateOccupiedCells(); });
  return path.Value;
}

void PathMechanic::AddOccupiedCells(Cells& cells) const {
  // Before AddPath there is nothing to follow, so the object occupies its usual cells.
  if (!_path) return WorldMechanic::AddOccupiedCells(cells);
  // The step is well below a cell's width of 1. The length limit keeps the loop to some 3,300
  // points, even for a path of 1e9.
  constexpr float Step = 0.3f, MaxLength = 1000;  // beyond any level: files may contain anything
  const float length = std::min(_path->Length(), MaxLength);
  for (int i = 0; static_cast<float>(i) * Step <= length; ++i) {
    // Points can also lie on halves: those belong to the next cell.
    const Vec2 point =
        WorldPosition().Value().XY() + _path->GetPointAtDistance(static_cast<float>(i) * Step) + Vec2(0.5f, 0.5f);
    AddCell(cells, {CellKind::Covered, FloorToInt(point.x), FloorToInt(point.y)});
  }
}

}  // namespace world
