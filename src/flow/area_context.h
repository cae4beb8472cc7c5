// Which map or level the player is in, is going to, and will return to. Scenes pass it on to one another.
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
  std::shared_ptr<app::CellArea> PendingArea;                  // the level to play
  bool IsMapBroken = false;                                    // the map failed to open; the title tells the player
  engine::Subject<std::shared_ptr<app::CellArea>> AreaStream;  // sets PendingArea, and shows it at once

  // Trying out a level from the editor costs nothing and pays nothing.
  bool IsTrial() const { return PendingArea && PendingArea->IgnoresSavedProgress; }

  // Loads the map that players start on. If the loader has none, there is no current map afterwards.
  engine::Task<> LoadStartAreaAsync(app::AreaLoader& loader);
  // Creates an empty map if there is none.
  void EnsureCurrentArea();
};

}  // namespace flow
