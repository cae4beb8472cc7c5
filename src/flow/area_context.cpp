/*
 * Keeps the current map and the level to play, and fills in the start map from a loader or an
 * empty one.
 */
#include "flow/area_context.h"

#include "app/content/content_loader.h"

namespace flow {

using namespace engine;

AreaContext::AreaContext(Named<app::AreaLoader, "Local"> ownAreas) : Loader(&*ownAreas) {
  AreaStream.Subscribe(*this, [this](const std::shared_ptr<app::CellArea>& area) { PendingArea = area; });
}

Task<> AreaContext::LoadStartAreaAsync(app::AreaLoader& loader) {
  Loader = &loader;
  // Cleared before the wait, so a map of the previous loader does not remain if loading fails or
  // the catalog is empty.
  CurrentArea = nullptr;
  if (const auto first = app::MapCatalog::FirstItem()) CurrentArea = co_await loader.LoadEntry(first->Key);
}

void AreaContext::EnsureCurrentArea() {
  if (CurrentArea) return;
  CurrentArea = std::make_shared<app::AreaEntry>();
  CurrentArea->Record = app::AreaEntryRecord(app::MapCatalog::FirstItem());
}

}  // namespace flow
