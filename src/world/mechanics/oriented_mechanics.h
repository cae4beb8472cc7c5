// Mechanisms that never move. They differ in how they show their orientation, and in the cells that they occupy.
#pragma once

#include "world/world_mechanic.h"

namespace world {

// Mirrored and rotated as a whole; scale and free angle are ignored.
class OrientedMechanic final : public WorldMechanic {
 private:
  void OnInitialized() override;
};

// Follows the whole orientation, and needs room in the ground. If it hurts what touches it, it only does so while the
// level is being played: in an editor, things are dragged over it.
class OrientedBlockMechanic final : public WorldMechanic {
 public:
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 private:
  void OnInitialized() override;
};

// Stays upright whatever its orientation: it is mirrored sideways and tilted by its free angle. It occupies the cells
// along the middle of its colliders, one row for each.
class MirroredFootprintMechanic : public WorldMechanic {
 public:
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 protected:
  void OnInitialized() override;
  void AddOccupiedCells(Cells& cells) const override;
};

// The same for an object whose origin has moved since the first levels were saved: objects in old levels are moved down
// to match.
class FootprintMechanic final : public MirroredFootprintMechanic {
 private:
  void OnInitialized() override;
};

}  // namespace world
