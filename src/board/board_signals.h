// Lets the rest of the game communicate with the board without depending on it.
//
//   signals.BuildRequests.Execute(map);
//   signals.TileTapped.Subscribe(*this, [this](const BoardSignals::Tile& tile) { ... });
//   const std::shared_ptr<app::AreaEntry> map = co_await signals.SnapshotRequests.Add();
#pragma once

#include <memory>
#include <string>

#include "app/saved/area_entry.h"
#include "board/board_objects.h"
#include "board/tile_model.h"
#include "engine/streams/observable_map.h"
#include "foundation/models/zerrel_pair_map.h"

namespace board {

class BoardSignals {
 public:
  using Tile = std::shared_ptr<TileModel>;
  using Object = engine::Ref<world::WorldEntity>;
  template <class T>
  using ByKey = engine::ObservableMap<std::string, engine::Ref<T>>;

  engine::ObservableList<Tile> Tiles;  // column by column
  engine::Command<std::shared_ptr<app::AreaEntry>> BuildRequests;
  // The map in its current state. Fails if there is no map.
  foundation::ZerrelPairMap<engine::Unit, std::shared_ptr<app::AreaEntry>> SnapshotRequests;
  engine::Subject<std::string> Built;  // a map is complete; the name of its configuration
  engine::Command<app::PlacedObjectRecord> PlaceRequests;
  engine::Command<Object> ReleaseRequests;

  engine::ObservableList<Object> Objects;  // in the order in which they were added
  ByKey<StatBoardObject> StatObjects;      // by the id of their level
  ByKey<FlagBoardObject> FlagObjects;      // by their own id
  ByKey<TimedBoardObject> TimedObjects;    // by the key of their TimedContent

  engine::Subject<Tile> TileTapped;     // only while no cell is changing
  engine::Subject<engine::Vec2> Focus;  // a cell where something has happened
};

}  // namespace board
