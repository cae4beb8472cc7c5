// A store of levels and maps: the files on this device (area_file_store.h), or the game's own
// (built_in_area_catalog.h).
//
//   for (const AreaRecord& area : co_await loader.ListAreas()) ...
//   std::shared_ptr<CellArea> level = co_await loader.LoadArea(area.Id, true);
//   std::shared_ptr<AreaEntry> map = co_await loader.LoadEntry(MapCatalog::FirstItem()->Key);
//
// The caller owns the loaded objects. The State of a level is its loader.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/saved/area_entry.h"
#include "app/saved/cell_area.h"
#include "engine/streams/task.h"

namespace app {

class AreaLoader : public engine::Owner {
 public:
  virtual ~AreaLoader() = default;

  virtual const std::string& Key() const = 0;  // such as "Local"; progress is saved under it
  virtual bool CanSave() const { return true; }

  virtual engine::Task<std::vector<AreaRecord>> ListAreas() = 0;
  // Null if it cannot be read, or if there is none, which is logged only with `logMissing`.
  virtual engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) = 0;
  // These two return false on failure. A loader that cannot save throws a NotSupportedError.
  virtual engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) = 0;
  virtual engine::Task<bool> DeleteArea(std::string id) = 0;

  // Maps, by the key of their configuration. Null if there is none; throws if it cannot be read.
  virtual engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) = 0;
  virtual engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) = 0;
  // Those of other players, the newest last.
  using Entries = std::vector<std::shared_ptr<AreaEntry>>;
  virtual engine::Task<Entries> ListSharedEntries(std::string) { co_return Entries(); }
};

}  // namespace app
