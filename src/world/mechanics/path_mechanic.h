// The base of mechanisms that move along a path, which the author of a level draws. They occupy every cell that it
// passes.
#pragma once

#include "world/world_mechanic.h"

namespace world {

class PathMechanic : public WorldMechanic {
 protected:
  // Declares the path parameter. Its points are relative to the object's position.
  const foundation::PointList& AddPath(foundation::PointList standard = foundation::PointList(2));
  void AddOccupiedCells(Cells& cells) const override;

 private:
  const foundation::PointList* _path = nullptr;
};

}  // namespace world
