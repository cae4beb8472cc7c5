// One cell of the map: its position, the objects on it, and the state that its tile should show. The board writes it
// and TileView shows it; both get it from the tile's object.
//
//   tile->CellState.Value() == CellState::Marked         // can be opened
//   tile->Occupants.Contains(chest)
#pragma once

#include "app/content/content_loader.h"
#include "engine/streams/command.h"
#include "engine/streams/observable_list.h"
#include "foundation/cells/cell_state_stack.h"
#include "foundation/models/zerrel_composite.h"
#include "world/placing/world_entity.h"

namespace board {

struct TileEvent {
  engine::Ref<app::ContentLoader> Config;  // of the map, with its theme
  foundation::CellState State = foundation::CellState::Hidden;
  bool Animate = false;
};

class TileModel final : public foundation::ZerrelCompositeOf<TileModel> {
 public:
  engine::Property<engine::Vec2Int> CellPosition;
  engine::Command<> Pokes;  // for every tap on it
  engine::Subject<TileEvent> TileEvents;
  const engine::Held<foundation::CellState> CellState{
      *this, TileEvents.Select([](const TileEvent& event) { return event.State; }), foundation::CellState::Hidden};
  engine::ObservableList<engine::Ref<world::WorldEntity>> Occupants;
};

}  // namespace board
