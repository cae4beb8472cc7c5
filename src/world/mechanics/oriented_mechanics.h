// Things that only stand there, each in its own way: how they show their orientation, and which cells they take.
#pragma once

#include "world/world_mechanic.h"

namespace world {

// Is mirrored and turned as a whole; scale and free angle do not count.
class OrientedMechanic final : public WorldMechanic {
 private:
  void OnInitialized() override;
};

// Follows the whole orientation, and needs room in the ground.
class OrientedBlockMechanic final : public WorldMechanic {
 public:
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 private:
  void OnInitialized() override { BindOrientation(); }
};

// Stands upright whatever its orientation says: it is mirrored sideways and leans by its free angle. It takes the cells
// along the middle of its colliders, one row for each.
class MirroredFootprintMechanic : public WorldMechanic {
 public:
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 protected:
  void OnInitialized() override;
  void AddOccupiedCells(Cells& cells) const override;
};

// The same for a thing whose middle has moved since the first levels were saved: old ones come down by that much.
class FootprintMechanic final : public MirroredFootprintMechanic {
 private:
  void OnInitialized() override;
};

}  // namespace world
