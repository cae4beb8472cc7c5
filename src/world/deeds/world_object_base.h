// The way out of a level, used once. The character leaves through its door: an Animator on the object, in front of the
// first tiled sprite among its children. An exit without a door ends the level at once.
#pragma once

#include "world/deeds/state_zone.h"
#include "world/placing/world_entity.h"

namespace world {

class UpdateDispatcher;

class WorldObjectBase final : public WorldEntity {
 public:
  void Construct(UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }

  void Awake() override;
  void Activate() override { Get<StateZone>().Enabled.Set(true); }
  void OnBoardCells(const CellLookup& cells) override;
  void Despawn() override;

 private:
  void OnInitialized() override { BindOrientation(); }
  void Vanish();

  UpdateDispatcher* _dispatcher = nullptr;
};

}  // namespace world
