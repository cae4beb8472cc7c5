// Levels and maps in memory.
#pragma once

#include <map>

#include "app/content/tile_content_library.h"
#include "app/saved/area_loader.h"
#include "engine/base/errors.h"

namespace flow {

// An area loader that keeps levels and a single map in memory. Tests choose the outcomes through
// its public fields: `listed` holds the ids to list, separately from the levels that exist,
// `canSave` is the result of saving, and `isBroken` makes loading the map throw.
struct TestAreas final : app::AreaLoader {
  explicit TestAreas(std::string k) : key(std::move(k)) {}
  // Ends it here because the members are destroyed before the destructor of the base class runs.
  ~TestAreas() override { End(); }

  std::shared_ptr<app::CellArea> Add(const std::string& id) {
    auto area = std::make_shared<app::CellArea>();
    area->Record.Id = area->Record.Name = id;
    area->Record.State = this;
    area->Record.Config = look;
    // An area with the same id is replaced.
    return areas[id] = area;
  }

  const std::string& Key() const override { return key; }
  // Depends on the key alone, so a loader can offer saving and still report a failure through
  // `canSave`.
  bool CanSave() const override { return key == "Local"; }
  engine::Task<std::vector<app::AreaRecord>> ListAreas() override {
    std::vector<app::AreaRecord> records;
    // An id without a level yields an empty record, so the list keeps its length and order.
    for (const auto& id : listed) records.push_back(areas.contains(id) ? areas[id]->Record : app::AreaRecord());
    co_return records;
  }
  engine::Task<std::shared_ptr<app::CellArea>> LoadArea(std::string id, bool) override {
    const auto found = areas.find(id);
    co_return found == areas.end() ? nullptr : found->second;
  }
  engine::Task<bool> SaveArea(std::shared_ptr<app::CellArea> area) override {
    // Stored even if the result is false; a test of a failed save has to look at the result, not
    // at the contents.
    areas[area->GetId()] = area;
    co_return canSave;
  }
  engine::Task<bool> DeleteArea(std::string id) override { co_return areas.erase(id) > 0; }
  engine::Task<std::shared_ptr<app::AreaEntry>> LoadEntry(std::string) override {
    if (isBroken) throw engine::IoError("the disk is gone");
    co_return map;
  }
  engine::Task<bool> SaveEntry(std::shared_ptr<app::AreaEntry> entry) override {
    map = entry;
    co_return canSave;
  }
  engine::Task<Entries> ListSharedEntries(std::string) override { co_return shared; }

  app::TileContentLibrary look;
  std::string key;
  std::vector<std::string> listed;
  std::map<std::string, std::shared_ptr<app::CellArea>> areas;
  std::shared_ptr<app::AreaEntry> map = std::make_shared<app::AreaEntry>();
  Entries shared;
  bool canSave = true;
  bool isBroken = false;
};

}  // namespace flow
