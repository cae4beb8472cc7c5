// Which map or level the player is in, goes to, and comes back to. Scenes hand it on to each other.
#pragma once

#include <memory>

#include "app/saved/area_entry.h"
#include "app/saved/area_loader.h"
#include "app/saved/cell_area.h"
#include "engine/container/resolver.h"
#include "engine/streams/subject.h"
#include "foundation/models/flow_model.h"

namespace flow {

class AreaContext : public engine::Owner {
 public:
  explicit AreaContext(engine::Named<app::AreaLoader, "Local"> ownAreas);
  ~AreaContext() { End(); }

  foundation::SceneId Code = foundation::SceneId::Menu;        // where a level leads back to
  app::AreaLoader* Loader;                                     // where both are kept
  std::shared_ptr<app::AreaEntry> CurrentArea;                 // the map
  std::shared_ptr<app::CellArea> PendingArea;                  // the level that is to be played
  bool IsMapBroken = false;                                    // one that led back to the title, which says so
  engine::Subject<std::shared_ptr<app::CellArea>> AreaStream;  // becomes the pending one, and is shown at once

  // To try what one is building costs nothing and pays nothing.
  bool IsTrial() const { return PendingArea && PendingArea->IgnoresSavedProgress; }

  // Takes the map on which players begin. Without one in the loader there is none afterwards.
  engine::Task<> LoadStartAreaAsync(app::AreaLoader& loader);
  // A new and empty one, unless there is one.
  void EnsureCurrentArea();
};

}  // namespace flow
