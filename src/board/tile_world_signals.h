// Through these the rest of a scene talks to the view of its level.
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
  std::shared_ptr<app::CellArea> Area{};                                // the look of which is loaded
  const ObjectStateRegistry* Registry = &ObjectStateRegistry::Empty();  // what is collected there stays away
};

class TileWorldSignals {
 public:
  using Entity = engine::Ref<world::WorldEntity>;

  CellStateMap CellInfos;
  engine::Subject<engine::Unit> Built;          // all blocks and objects stand
  engine::Subject<engine::Vec2Int> CellTapped;  // also outside of the level
  engine::Command<std::pair<engine::Vec2Int, app::CellBlockRecord>> Paint;
  engine::Command<app::PlacedObjectRecord> Spawn;
  engine::Command<Entity> Release;
  engine::Command<LevelLoad> Load;
  foundation::ZerrelPairMap<AreaResizeRequest, std::shared_ptr<app::CellArea>> ResizeRequests;  // answered at once
  engine::ObservableList<Entity> Objects;
  engine::Property<engine::Vec2Int> Size;  // of the level, in cells; (0, 0) without one

  bool IsInside(engine::Vec2Int cell) const;
  // Rectangles of placed objects come from files that anybody may have written: whoever walks over the cells of one
  // does so over this part, which keeps to the level and its rim.
  engine::Rect Bound(const engine::Rect& area) const;
};

}  // namespace board
