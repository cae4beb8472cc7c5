#include "app/saved/area_file_store.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto/crypto.h"
#include "engine/data/json.h"

namespace app {

using engine::Files;
using engine::Log;

namespace {

constexpr std::string_view AreaEnding = ".level", RecordEnding = ".info", MapEnding = ".map";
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
  std::error_code error;  // of a folder, which cannot be read either
  const auto size = std::filesystem::file_size(path, error);
  if (!error && size > MostBytes) throw engine::FormatError("the file is too large");
  return Files::Read(path);
}

// The names without their ending.
std::vector<std::string> NamesIn(const std::string& folder, std::string_view ending) {
  std::vector<std::string> names;
  for (std::string& name : Files::FilesIn(folder)) {
    if (!name.ends_with(ending)) continue;
    name.resize(name.size() - ending.size());
    names.push_back(std::move(name));
  }
  return names;
}

std::optional<AreaRecord> ParseRecord(const std::string& name, const std::string& text) {
  try {
    auto record = AreaRecord::Parse(text);
    if (Files::SafeName(record.Id) != name) throw engine::FormatError("it is of another level, \"" + record.Id + '"');
    return record;
  } catch (const engine::Error& error) {
    Log::Error("the record of the level \"{}\": {}", name, error.what());
    return std::nullopt;
  }
}

}  // namespace

AreaFileStore::AreaFileStore() : _areasFolder(MakeFolder("/levels")), _entriesFolder(MakeFolder("/maps")) {}

const std::string& AreaFileStore::Key() const {
  static const std::string key = "Local";
  return key;
}

std::string AreaFileStore::PathOf(const std::string& name) const {
  return _areasFolder + "/" + name + std::string(AreaEnding);
}
std::string AreaFileStore::AreaPath(const std::string& id) const { return PathOf(Files::SafeName(id)); }
std::string AreaFileStore::RecordPath(const std::string& id) const {
  return _areasFolder + "/" + Files::SafeName(id) + std::string(RecordEnding);
}
std::string AreaFileStore::EntryPath(const std::string& key) const {
  return _entriesFolder + "/" + Files::SafeName(key) + std::string(MapEnding);
}

// A record stands beside each level, because it is read sooner.
engine::Task<std::vector<AreaRecord>> AreaFileStore::ListAreas() {
  std::vector<AreaRecord> areas;
  try {
    const auto levels = co_await _disk.Do([folder = _areasFolder] {
      std::vector<std::pair<std::string, std::string>> records;  // by the names of the levels; empty without one
      for (const std::string& name : NamesIn(folder, AreaEnding)) {
        std::string text;
        try {
          text = ReadFile(folder + "/" + name + std::string(RecordEnding)).value_or("");
        } catch (const engine::Error& error) {
          Log::Error("the record of the level \"{}\": {}", name, error.what());
        }
        records.emplace_back(name, std::move(text));
      }
      return records;
    });
    for (const auto& [name, text] : levels) {
      std::optional<AreaRecord> area = text.empty() ? std::nullopt : ParseRecord(name, text);
      if (!area) area = co_await TakeInAsync(name);
      if (!area) continue;
      area->SetState(this);
      areas.push_back(std::move(*area));
    }
  } catch (const engine::IoError&) {
    Log::Exception(std::current_exception(), "listing the levels");
  }
  co_return areas;
}

engine::Task<std::optional<AreaRecord>> AreaFileStore::TakeInAsync(std::string name) {
  try {
    const std::shared_ptr<CellArea> area = co_await ReadAreaAsync(name);
    const std::string own = Files::SafeName(area->GetId());
    if (own == name) {
      engine::Run(_disk.Do(
          [path = RecordPath(area->GetId()), json = engine::ToJson(area->Record)] { Files::Write(path, json); }));
      co_return area->Record;
    }
    // It came from somebody else, who may have built on a level of this player.
    const std::shared_ptr<CellArea> known = co_await LoadArea(area->GetId(), false);
    const bool isKnown = known && engine::ToJson(*known->Cells) == engine::ToJson(*area->Cells);
    if (Files::Exists(AreaPath(area->GetId()))) area->Record.Id = engine::NewGuid();
    if (!isKnown && !co_await SaveArea(area)) co_return std::nullopt;
    co_await _disk.Do([path = PathOf(name)] { Files::Delete(path); });
    co_return isKnown ? std::nullopt : std::optional(area->Record);
  } catch (const engine::Error&) {
    Log::Exception(std::current_exception(), fmt::format("listing the level \"{}\"", name));
  }
  co_return std::nullopt;
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::ReadAreaAsync(std::string name) {
  const auto text = co_await _disk.Do([path = PathOf(name)] { return ReadFile(path); });
  if (!text) throw engine::IoError("the file has just gone");
  co_return CellArea::Parse(*text);
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::LoadArea(std::string id, bool logMissing) {
  const std::string name = Files::SafeName(id);
  try {
    if (co_await _disk.Do([path = PathOf(name)] { return Files::Exists(path); })) {
      const std::shared_ptr<CellArea> area = co_await ReadAreaAsync(name);
      if (area->GetId() != id) throw engine::FormatError("the file holds another one, \"" + area->GetId() + '"');
      area->SetState(this);
      co_return area;
    }
    if (logMissing) Log::Error("there is no level \"{}\"", id);
  } catch (const engine::Error&) {
    Log::Exception(std::current_exception(), fmt::format("loading the level \"{}\"", id));
  }
  co_return nullptr;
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
  const std::string path = EntryPath(key);
  try {
    auto text = co_await _disk.Do([path] { return ReadFile(path); });
    if (text) co_return AreaEntry::Parse(*text);
  } catch (...) {
    _damaged.insert(path);
    throw;
  }
  const std::shared_ptr<AreaEntry> shared = co_await TakeInMapAsync(key);
  if (!shared) Log::Message("there is no map \"{}\" yet", key);
  co_return shared;
}

// Where there is no map yet, one that somebody has shared becomes it.
engine::Task<std::shared_ptr<AreaEntry>> AreaFileStore::TakeInMapAsync(std::string key) {
  const auto paths = co_await _disk.Do([folders = {_entriesFolder, _areasFolder}] {
    std::vector<std::string> found;
    for (const std::string& folder : folders) {
      for (const std::string& name : NamesIn(folder, MapEnding)) found.push_back(folder + "/" + name + ".map");
    }
    return found;
  });
  for (const std::string& path : paths) {
    try {
      const auto text = co_await _disk.Do([path] { return ReadFile(path); });
      auto map = AreaEntry::Parse(text.value_or(""));
      if (MapConfigKey::Write(map->GetConfig()) != key) continue;
      co_await _disk.Do([path, own = EntryPath(key)] { Files::Move(path, own); });
      co_await ListAreas();  // takes in the levels to which it leads
      co_return map;
    } catch (const engine::Error&) {
      Log::Exception(std::current_exception(), fmt::format("taking in \"{}\"", path));
    }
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
      if (!isDamaged) return Files::Write(path, json);
      // On a full disk the damaged one keeps its place, or the next start would find no map at all.
      const std::string next = path + ".next";
      Files::Write(next, json);
      if (Files::Exists(path)) Files::SetAside(path);
      Files::Move(next, path);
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
