#include "app/saved/area_file_store.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/data/json.h"

namespace app {

using engine::Files;
using engine::Log;

namespace {

constexpr std::string_view AreaEnding = ".level", RecordEnding = ".info";
constexpr std::uintmax_t MostBytes = 4 << 20;  // some twenty times the largest level that the editor makes

std::string MakeFolder(const char* name) {
  std::string folder = Files::DataFolder() + name;
  try {
    Files::CreateFolder(folder);
  } catch (const engine::IoError& error) {
    Log::Error("no levels and maps can be saved: {}", error.what());
  }
  return folder;
}

// Absent when there is no such file.
std::optional<std::string> ReadFile(const std::string& path) {
  if (!Files::Exists(path)) return std::nullopt;
  if (std::filesystem::file_size(path) > MostBytes) throw engine::FormatError("the file is too large");
  return Files::Read(path);
}

void CheckId(const std::string& expected, const std::string& found) {
  if (found != expected) throw engine::FormatError(fmt::format("the file holds another one, \"{}\"", found));
}

}  // namespace

AreaFileStore::AreaFileStore() : _areasFolder(MakeFolder("/levels")), _entriesFolder(MakeFolder("/maps")) {}

const std::string& AreaFileStore::Key() const {
  static const std::string key = "Local";
  return key;
}

std::string AreaFileStore::AreaPath(const std::string& id) const {
  return _areasFolder + "/" + Files::SafeName(id) + std::string(AreaEnding);
}
std::string AreaFileStore::RecordPath(const std::string& id) const {
  return _areasFolder + "/" + Files::SafeName(id) + std::string(RecordEnding);
}
std::string AreaFileStore::EntryPath(const std::string& key) const {
  return _entriesFolder + "/" + Files::SafeName(key) + ".map";
}

// A record stands beside each level, because it is read sooner. Without a sound one the level itself tells.
engine::Task<std::vector<AreaRecord>> AreaFileStore::ListAreas() {
  std::vector<AreaRecord> areas;
  try {
    const auto files = co_await _disk.Do([folder = _areasFolder] {
      std::vector<std::string> levels;
      std::ranges::copy_if(Files::FilesIn(folder), std::back_inserter(levels),
                           [](const std::string& name) { return name.ends_with(AreaEnding); });
      return levels;
    });
    for (const std::string& file : files) {
      const std::string name = file.substr(0, file.size() - AreaEnding.size());
      std::optional<AreaRecord> area = co_await ReadRecordAsync(name);
      if (!area) {
        if (const auto whole = co_await ReadAreaAsync(name)) area = whole->Record;
      }
      if (!area) continue;
      area->SetState(this);
      areas.push_back(std::move(*area));
    }
  } catch (const engine::IoError&) {
    Log::Exception(std::current_exception(), "listing the levels");
  }
  co_return areas;
}

engine::Task<std::optional<AreaRecord>> AreaFileStore::ReadRecordAsync(std::string name) {
  const std::string file = name + std::string(RecordEnding);
  try {
    const auto text = co_await _disk.Do([path = _areasFolder + "/" + file] { return ReadFile(path); });
    if (!text) co_return std::nullopt;
    auto record = engine::FromJson<AreaRecord>(*text);
    CheckId(name, Files::SafeName(record.Id));
    co_return record;
  } catch (const engine::Error&) {
    Log::Exception(std::current_exception(), fmt::format("listing the level in \"{}\"", file));
  }
  co_return std::nullopt;
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::ReadAreaAsync(std::string name) {
  try {
    const auto text =
        co_await _disk.Do([path = _areasFolder + "/" + name + std::string(AreaEnding)] { return ReadFile(path); });
    if (!text) co_return nullptr;
    auto area = CellArea::Parse(*text);
    const std::string own = AreaPath(area->GetId());
    // One that somebody has shared is called by its title; from now on it stands under its id, unless that is taken.
    const bool isNew = co_await _disk.Do([own, path = _areasFolder + "/" + name + std::string(AreaEnding)] {
      if (Files::Exists(own)) return false;
      Files::Move(path, own);
      return true;
    });
    if (!isNew) CheckId(name, Files::SafeName(area->GetId()));
    area->SetState(this);
    co_return area;
  } catch (const engine::Error&) {
    Log::Exception(std::current_exception(), fmt::format("loading the level \"{}\"", name));
  }
  co_return nullptr;
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::LoadArea(std::string id, bool logMissing) {
  const bool isThere = co_await _disk.Do([path = AreaPath(id)] { return Files::Exists(path); });
  std::shared_ptr<CellArea> area;
  if (isThere) {
    area = co_await ReadAreaAsync(Files::SafeName(id));
  } else if (logMissing) {
    Log::Error("there is no level \"{}\"", id);
  }
  co_return area;
}

engine::Task<bool> AreaFileStore::SaveArea(std::shared_ptr<CellArea> area) {
  try {
    area->SetState(this);
    co_await _disk.Do([path = AreaPath(area->GetId()), json = engine::ToJson(*area),
                       recordPath = RecordPath(area->GetId()), recordJson = engine::ToJson(area->Record)] {
      Files::Write(path, json);
      Files::Write(recordPath, recordJson);
    });
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("saving the level \"{}\"", area->GetId()));
  }
  co_return false;
}

engine::Task<bool> AreaFileStore::DeleteArea(std::string id) {
  try {
    co_await _disk.Do([path = AreaPath(id), recordPath = RecordPath(id)] {
      Files::Delete(path);
      Files::Delete(recordPath);
    });
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("deleting the level \"{}\"", id));
  }
  co_return false;
}

engine::Task<std::shared_ptr<AreaEntry>> AreaFileStore::LoadEntry(std::string key) {
  try {
    const auto text = co_await _disk.Do([path = EntryPath(key)] { return ReadFile(path); });
    if (text) co_return AreaEntry::Parse(*text);
    Log::Error("there is no map \"{}\" yet", key);
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("loading the map \"{}\"", key));
    _damaged.insert(EntryPath(key));
  }
  co_return nullptr;
}

engine::Task<bool> AreaFileStore::SaveEntry(std::shared_ptr<AreaEntry> entry) {
  try {
    entry->EnsureUniqueId();
    const std::string key = MapConfigKey::Write(entry->GetConfig());
    if (key.empty()) throw engine::ArgumentError("it has no configuration, whose key would name the file");
    const std::string path = EntryPath(key);
    co_await _disk.Do([path, json = engine::ToJson(*entry), isDamaged = _damaged.contains(path)] {
      if (isDamaged) Files::Move(path, path + ".damaged");  // the only copy; somebody may mend it
      Files::Write(path, json);
    });
    _damaged.erase(path);
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("saving the map \"{}\"", entry->GetId()));
  }
  co_return false;
}

engine::Task<> AreaFileStore::ExportAll(std::string folder) {
  const std::vector<AreaRecord> records = co_await ListAreas();
  for (const AreaRecord& record : records) {
    const std::shared_ptr<CellArea> area = co_await LoadArea(record.Id, true);
    if (!area) continue;
    co_await _disk.Do([path = folder + "/" + Files::SafeName(area->GetLabel()) + std::string(AreaEnding),
                       json = engine::ToJson(*area)] { Files::Write(path, json); });
  }
}

}  // namespace app
