// Where levels and maps are kept: on this device (area_file_store.h), or in the game itself (built_in_area_catalog.h).
//
//   for (const AreaRecord& area : co_await loader.ListAreas()) ...
//   std::shared_ptr<CellArea> level = co_await loader.LoadArea(area.Id, true);
//   std::shared_ptr<AreaEntry> map = co_await loader.LoadEntry(MapCatalog::FirstItem()->Key);
//
// What is loaded belongs to the caller, and knows its loader as its State.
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

  virtual const std::string& Key() const = 0;  // "Local"; progress is saved under it
  virtual bool CanSave() const { return true; }

  virtual engine::Task<std::vector<AreaRecord>> ListAreas() = 0;
  // Null when there is none, which is logged only if asked for, and when it cannot be read.
  virtual engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) = 0;
  // These two are false when they failed. Where nothing can be saved they throw a NotSupportedError.
  virtual engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) = 0;
  virtual engine::Task<bool> DeleteArea(std::string id) = 0;

  // Maps, by the start-area key of their configuration. Null when there is none; one that cannot be read throws.
  virtual engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) = 0;
  // The same without taking in one that somebody else has shared.
  virtual engine::Task<bool> HasEntry(std::string key) { co_return co_await LoadEntry(std::move(key)) != nullptr; }
  virtual engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) = 0;
};

}  // namespace app
