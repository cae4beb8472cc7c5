// The base of mechanisms that move along a path, which the author of a level draws. They take every cell that it
// passes.
#pragma once

#include "world/world_mechanic.h"

namespace world {

class PathMechanic : public WorldMechanic {
 protected:
  // Declares the parameter, whose points lie around the object's place.
  const foundation::PointList& AddPath(foundation::PointList standard = foundation::PointList(2));
  void AddOccupiedCells(Cells& cells) const override;

 private:
  const foundation::PointList* _path = nullptr;
};

}  // namespace world
