// Lets the rest of a scene talk to the view of its level.
//
//   signals.Load.Execute({area, &states.Registry});
//   signals.Built.Subscribe(*this, [this] { ... });
//   const std::shared_ptr<CellArea> larger = co_await signals.ResizeRequests.Add({size, {0, 0}, {1, 0}});
#pragma once

#include <memory>
#include <utility>

#include "board/area_resize_request.h"
#include "board/ground_edges.h"
#include "board/object_state_registry.h"
#include "engine/streams/command.h"
#include "engine/streams/observable_list.h"
#include "world/placing/world_entity.h"

namespace board {

struct LevelLoad {
  std::shared_ptr<app::CellArea> Area{};                                // its look must be loaded
  const ObjectStateRegistry* Registry = &ObjectStateRegistry::Empty();  // objects that are collected there are left out
};

class TileWorldSignals {
 public:
  using Entity = engine::Ref<world::WorldEntity>;

  CellStateMap CellInfos;
  engine::Subject<engine::Unit> Built;          // all blocks and objects are in place
  engine::Subject<engine::Vec2Int> CellTapped;  // also outside the level
  engine::Command<std::pair<engine::Vec2Int, app::CellBlockRecord>> Paint;
  engine::Command<app::PlacedObjectRecord> Spawn;
  engine::Command<Entity> Release;
  engine::Command<LevelLoad> Load;
  foundation::ZerrelPairMap<AreaResizeRequest, std::shared_ptr<app::CellArea>> ResizeRequests;  // answered immediately
  engine::ObservableList<Entity> Objects;
  engine::Property<engine::Vec2Int> Size;  // in cells; (0, 0) without a level

  bool IsInside(engine::Vec2Int cell) const;
  // Placed objects come from untrusted files, so their rectangles can be huge. Iterate over this part only: it is
  // limited to the level and its border.
  engine::Rect Bound(const engine::Rect& area) const;
};

}  // namespace board
