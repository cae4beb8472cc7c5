// The base of the mechanisms in a level: switches, gates, lifts, shooters. The container provides the hub through which
// they talk to each other; their parts get their state from the object.
#pragma once

#include "world/mechanic_state.h"
#include "world/message_hub.h"
#include "world/placing/world_entity.h"

namespace world {

class WorldMechanic : public WorldEntity {
 public:
  void Construct(MessageHub& hub) { _hub = &hub; }

  MessageHub& GetMessageHub() const { return *_hub; }
  MechanicState& Model();

  void Activate() override { Model().IsActive.Set(true); }
  void Despawn() override;

 protected:
  // For OnBoardCells of mechanisms that need room in the ground.
  void ClearOwnCell(const CellLookup& cells) const;

 private:
  MessageHub* _hub = nullptr;
  std::shared_ptr<MechanicState> _model;
};

}  // namespace world
