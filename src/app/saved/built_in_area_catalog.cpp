/*
 * Reads all levels and maps of one folder on first use and keeps them for as long as the catalog
 * lives. Loading searches these lists and hands out copies, so callers can change what they get.
 * Saving and deleting are refused with an exception.
 */
#include "app/saved/built_in_area_catalog.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/content.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {

REGISTER_ASSET(BuiltInAreaCatalog);

namespace {

// A file that cannot be read is logged and left out, so the others still load.
template <class T>
std::vector<std::shared_ptr<T>> ReadAll(const std::string& folder, std::string_view ending) {
  std::vector<std::shared_ptr<T>> all;
  for (const std::string& address : engine::Content::List(folder, ending)) {
    try {
      all.push_back(T::Parse(engine::Files::Read(engine::Content::Find(address, ending))));
    } catch (...) {
      engine::Log::Exception(std::current_exception(), "loading " + address + std::string(ending));
    }
  }
  return all;
}

[[noreturn]] void Refuse(const std::string& key) {
  throw engine::NotSupportedError("levels and maps of \"" + key + "\" come with the game and cannot be changed");
}

}  // namespace

const BuiltInAreaCatalog::Areas& BuiltInAreaCatalog::GetAreas() {
  if (!_areas) {
    // An empty list is remembered too, so a folder without levels is not read again.
    _areas = ReadAll<CellArea>(Folder, ".level");
    for (const auto& area : *_areas) area->SetState(this);
  }
  return *_areas;
}

const BuiltInAreaCatalog::Entries& BuiltInAreaCatalog::GetEntries() {
  if (!_entries) _entries = ReadAll<AreaEntry>(Folder, ".map");
  return *_entries;
}

engine::Task<std::vector<AreaRecord>> BuiltInAreaCatalog::ListAreas() {
  std::vector<AreaRecord> records;
  for (const auto& area : GetAreas()) records.push_back(area->Record);
  co_return records;
}

// Returns a copy: changes to a level, such as those for a test play, must not affect the original.
engine::Task<std::shared_ptr<CellArea>> BuiltInAreaCatalog::LoadArea(std::string id, bool logMissing) {
  const Areas& areas = GetAreas();
  const auto found = std::ranges::find(areas, id, [](const auto& area) { return area->GetId(); });
  if (found == areas.end()) {
    if (logMissing) engine::Log::Error("there is no level \"{}\" in \"{}\"", id, Key());
    co_return nullptr;
  }
  auto copy = std::make_shared<CellArea>(**found);
  // Copying the level copies only the pointer to its cells, so they need a copy of their own.
  copy->Cells = std::make_shared<AreaCells>(*copy->Cells);
  co_return copy;
}

engine::Task<std::shared_ptr<AreaEntry>> BuiltInAreaCatalog::LoadEntry(std::string key) {
  const Entries& entries = GetEntries();
  // Maps are found by the key of their configuration, not by id or file name. If two have the same
  // key, the first counts.
  const auto found =
      std::ranges::find(entries, key, [](const auto& entry) { return MapConfigKey::Write(entry->GetConfig()); });
  if (found != entries.end()) co_return std::make_shared<AreaEntry>(**found);
  engine::Log::Error("there is no map \"{}\" in \"{}\"", key, Key());
  co_return nullptr;
}

// These three are not coroutines, so they throw at the call and not when the task is awaited.
engine::Task<bool> BuiltInAreaCatalog::SaveArea(std::shared_ptr<CellArea>) { Refuse(Key()); }
engine::Task<bool> BuiltInAreaCatalog::DeleteArea(std::string) { Refuse(Key()); }
engine::Task<bool> BuiltInAreaCatalog::SaveEntry(std::shared_ptr<AreaEntry>) { Refuse(Key()); }

}  // namespace app
