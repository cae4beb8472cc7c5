/*
 * Keeps levels and maps as JSON files in two folders and takes in the files that other players'
 * levels and maps arrive in. File access goes through _disk, mostly with copies of the paths and
 * texts it needs. ListAreas() reads the short records beside the levels, and imports any level
 * whose file name does not match its id, followed by the maps that came along. Loading remembers
 * damaged files in _damaged, and the next save to such a path sets the old file aside instead of
 * overwriting it.
 */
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

constexpr std::string_view AreaEnding = ".level", RecordEnding = ".info", MapEnding = ".map";
// This is 4 MiB, or 4,194,304 bytes. A file of exactly this size is still read.
constexpr std::uintmax_t MaxBytes = 4 << 20;  // about twenty times the largest level that the editor creates

std::string MakeFolder(const char* name) {
  std::string folder = Files::DataFolder() + name;
  try {
    Files::CreateFolder(folder);
  } catch (const engine::IoError& error) {
    // The path is returned even so: the store can be created without its folders, and each later
    // access reports its own failure.
    Log::Error("levels and maps cannot be saved: {}", error.what());
  }
  return folder;
}

// Absent if there is no such file.
std::optional<std::string> ReadFile(const std::string& path) {
  if (!Files::Exists(path)) return std::nullopt;
  std::error_code error;
  const auto size = std::filesystem::file_size(path, error);
  if (error) throw engine::IoError(error.message());  // not a regular file: reading a pipe or a device may never end
  // Checked before reading, so that an oversized file is never loaded into memory.
  if (size > MaxBytes) throw engine::FormatError("the file is too large");
  return Files::Read(path);
}

// The names without `ending`, those of the newest files last.
std::vector<std::string> NamesIn(const std::string& folder, std::string_view ending) {
  // Sorted by time, and files with equal times are all kept. If the time cannot be read, it is the
  // earliest possible one, so that file comes first.
  std::multimap<std::filesystem::file_time_type, std::string> files;
  for (const std::string& name : Files::FilesIn(folder)) {
    std::error_code error;  // the file may just have been deleted
    if (name.ends_with(ending)) files.emplace(std::filesystem::last_write_time(folder + "/" + name, error), name);
  }
  std::vector<std::string> names;
  for (const auto& [time, name] : files) names.push_back(name.substr(0, name.size() - ending.size()));
  return names;
}

// The files of a level. The level itself is read only if it has no record.
struct LevelFiles {
  std::string Name, Record, Whole;
};

std::string TryRead(const std::string& path) {
  try {
    return ReadFile(path).value_or("");
  } catch (const engine::Error&) {
    return std::string();  // reported when it is parsed
  }
}

std::vector<LevelFiles> ReadLevels(const std::string& folder) {
  std::vector<LevelFiles> levels;
  for (const std::string& name : NamesIn(folder, AreaEnding)) {
    const std::string path = folder + "/" + name;
    LevelFiles level{name, TryRead(path + std::string(RecordEnding)), {}};
    // If there is a record but it turns out to be invalid, Whole is empty as well, and
    // TakeInAsync() reads the level itself.
    if (level.Record.empty()) level.Whole = TryRead(path + std::string(AreaEnding));
    levels.push_back(std::move(level));
  }
  return levels;
}

struct MapFile {
  std::string Path, Text;
};

std::vector<MapFile> ReadMaps(const std::string& folder) {
  std::vector<MapFile> maps;
  try {
    for (const std::string& name : NamesIn(folder, MapEnding)) {
      const std::string path = folder + "/" + name + std::string(MapEnding);
      maps.push_back({path, TryRead(path)});
    }
  } catch (const engine::IoError&) {
    Log::Exception(std::current_exception(), "listing the maps");
  }
  return maps;
}

// Sets a damaged file aside, but only once the new one is written: otherwise, a full disk would leave neither.
void Write(const std::string& path, const std::string& json, bool isDamaged) {
  if (!isDamaged) return Files::Write(path, json);
  // This ending differs from those of levels and maps, so a file left over from an interrupted
  // save is not listed.
  const std::string next = path + ".next";
  Files::Write(next, json);
  if (Files::Exists(path)) Files::SetAside(path);
  Files::Move(next, path);
}

void WriteAll(const std::map<std::string, std::function<void()>>& writes) {
  // Each failure is caught by itself, so that one file that cannot be written does not hold up the
  // others.
  for (const auto& [path, write] : writes) {
    try {
      write();
    } catch (const engine::IoError& error) {
      Log::Error("importing the level {}: {}", path, error.what());
    }
  }
}

std::optional<AreaRecord> ParseRecord(const LevelFiles& level) {
  try {
    auto record = AreaRecord::Parse(level.Record);
    // A record is found by its file name, so one that was copied or renamed could describe a
    // different level. The id inside decides.
    if (Files::SafeName(record.Id) == level.Name) return record;
    throw engine::FormatError("it belongs to another level, \"" + record.Id + '"');
  } catch (const engine::Error& error) {
    Log::Error("the record of the level \"{}\": {}", level.Name, error.what());
    return std::nullopt;
  }
}

}  // namespace

AreaFileStore::AreaFileStore() : _areasFolder(MakeFolder("/levels")), _entriesFolder(MakeFolder("/maps")) {}

const std::string& AreaFileStore::Key() const {
  static const std::string key = "Local";
  return key;
}

// Takes a name that is already fit for a file, as in a listing. AreaPath() takes an id and
// converts it first.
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

// Each level has a record beside it, which is faster to read. Without a valid one, the level itself is read.
engine::Task<std::vector<AreaRecord>> AreaFileStore::ListAreas() {
  std::vector<AreaRecord> areas;
  try {
    const auto files = co_await _disk.Do([folder = _areasFolder] { return ReadLevels(folder); });
    Writes writes;
    ImportedLevels imported;
    for (const LevelFiles& level : files) {
      std::optional<AreaRecord> area = level.Record.empty() ? std::nullopt : ParseRecord(level);
      // An empty result is no reason to stop: the level was either damaged, which is in the log,
      // or is already listed under its own file.
      if (!area) area = co_await TakeInAsync(level.Name, level.Whole, &writes, &imported);
      if (!area) continue;
      area->SetState(this);
      areas.push_back(std::move(*area));
    }
    // The files of their levels are deleted last: if the program ends before that, the next start repeats all this.
    co_await TakeInMapsAsync(std::move(imported));
    // Not awaited, as the list is complete without it. These are the missing records of own levels
    // and the deletions of imported files.
    if (!writes.empty()) engine::Run(_disk.Do([writes = std::move(writes)] { WriteAll(writes); }));
  } catch (const engine::IoError&) {
    Log::Exception(std::current_exception(), "listing the levels");
  }
  // Newest first. Levels created at the same time stay in the order of their files.
  std::ranges::stable_sort(areas, std::ranges::greater(), &AreaRecord::CreatedAt);
  co_return areas;
}

// Handles a level without a valid record. If the file name matches the id, only the record is
// missing and is queued in `writes`. Otherwise the level is imported: saved under an id that is
// free, noted in `imported` for the maps, and its old file queued for deletion.
engine::Task<std::optional<AreaRecord>> AreaFileStore::TakeInAsync(std::string name, std::string text, Writes* writes,
                                                                   ImportedLevels* imported) {
  try {
    // The text is empty if there was an invalid record or if reading failed. Reading again then
    // either succeeds or throws the error that gets logged.
    const std::shared_ptr<CellArea> area = text.empty() ? co_await ReadAreaAsync(name) : CellArea::Parse(text);
    const std::string old = PathOf(name);
    if (old == AreaPath(area->GetId())) {
      (*writes)[old] = [path = RecordPath(area->GetId()), json = engine::ToJson(area->Record)] {
        Files::Write(path, json);
      };
      co_return area->Record;
    }
    // The file comes from another player. It may be a changed copy of a level that is already here, or the same level.
    const std::string id = area->GetId(), cells = engine::ToJson(*area->Cells);
    bool isKnown = false;
    // Ends at the same level or at a free id. Say level A is here with other cells: the new one
    // becomes B, derived from A and its cells. When the same file arrives again, it leads to B
    // once more, finds equal cells there and is known. A level here that cannot be loaded counts
    // as different, so its file is not overwritten.
    while (!isKnown && Files::Exists(AreaPath(area->GetId()))) {
      const auto known = co_await LoadArea(area->GetId(), false);
      isKnown = known && engine::ToJson(*known->Cells) == cells;
      if (!isKnown) area->Record.Id = DeriveId(area->GetId(), cells);
    }
    if (!isKnown) {
      // Awaited, unlike the queued writes: the new file must exist before the old one is deleted,
      // and before the next level is compared with those that are here.
      co_await _disk.Do([path = AreaPath(area->GetId()), json = engine::ToJson(*area)] { Files::Write(path, json); });
    }
    // Noted for known levels too, since a map that came with this file still has to find the level
    // under its present id.
    imported->push_back({id, DeriveId(id, cells), area->GetId()});
    (*writes)[old] = [old] { Files::Delete(old); };
    // A known level is listed through its own file and would otherwise appear twice.
    if (!isKnown) co_return area->Record;
  } catch (const engine::Error&) {
    Log::Exception(std::current_exception(), fmt::format("listing the level \"{}\"", name));
  }
  co_return std::nullopt;
}

// Maps lead to the levels that came with them, whatever ids these have now. Two players may have sent different
// versions of the same level.
engine::Task<> AreaFileStore::TakeInMapsAsync(ImportedLevels imported) {
  // Maps from other players arrive in the folder of the levels, and move to that of the maps here.
  for (const MapFile& file : co_await _disk.Do([folder = _areasFolder] { return ReadMaps(folder); })) {
    try {
      const auto map = AreaEntry::Parse(file.Text);
      // Needed only for this assignment, and therefore not saved with the imported map.
      auto versions = std::exchange(map->Record.Versions, {});
      std::map<std::string, std::string> ids;
      // First a fallback: any level sent under this id will do, the last one if there are several.
      for (const ImportedLevel& level : imported) ids[level.SentId] = level.Id;
      for (const ImportedLevel& level : imported) {
        // The exact version takes precedence. If level A arrived in the versions P and Q, now with
        // the ids A and B, the loop above leads to B, but a map that names P for A is led back to
        // A.
        if (versions[level.SentId] == level.Version) ids[level.SentId] = level.Id;
      }
      map->Redirect(ids);
      // Written before the old file is deleted, so the map is not lost in between. The shared key
      // contains the map's id, so a map sent again replaces its earlier copy, while the player's
      // own map is stored under the key of its configuration.
      co_await _disk.Do([old = file.Path, path = EntryPath(map->GetSharedKey()), json = engine::ToJson(*map)] {
        Files::Write(path, json);
        Files::Delete(old);
      });
    } catch (const engine::Error&) {
      Log::Exception(std::current_exception(), fmt::format("the map \"{}\"", file.Path));
    }
  }
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::ReadAreaAsync(std::string name) {
  const auto text = co_await _disk.Do([path = PathOf(name)] { return ReadFile(path); });
  if (!text) throw engine::IoError("the file was just deleted");
  co_return CellArea::Parse(*text);
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::LoadArea(std::string id, bool logMissing) {
  const std::string name = Files::SafeName(id);
  try {
    // Asked separately, so that a level that does not exist is not marked as damaged.
    if (co_await _disk.Do([path = PathOf(name)] { return Files::Exists(path); })) {
      const std::shared_ptr<CellArea> area = co_await ReadAreaAsync(name);
      if (area->GetId() != id) throw engine::FormatError("the file contains another level, \"" + area->GetId() + '"');
      area->SetState(this);
      co_return area;
    }
    if (logMissing) Log::Error("there is no level \"{}\"", id);
  } catch (const engine::Error&) {
    // The caller only gets null and may save a new level under this id. SaveArea() then keeps the
    // unreadable file.
    _damaged.insert(PathOf(name));
    Log::Exception(std::current_exception(), fmt::format("loading the level \"{}\"", id));
  }
  co_return nullptr;
}

engine::Task<bool> AreaFileStore::SaveArea(std::shared_ptr<CellArea> area) {
  try {
    area->SetState(this);
    const std::string path = AreaPath(area->GetId());
    // The texts are created here, before the disk work starts, so changes made to the level in the
    // meantime do not get into the files.
    co_await _disk.Do([path, json = engine::ToJson(*area), isDamaged = _damaged.contains(path),
                       recordPath = RecordPath(area->GetId()), recordJson = engine::ToJson(area->Record)] {
      Write(path, json, isDamaged);
      Files::Write(recordPath, recordJson);
    });
    // Only after success: if writing failed, the damaged file may still be in place and has to be
    // set aside next time.
    _damaged.erase(path);
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("saving the level \"{}\"", area->GetId()));
  }
  co_return false;
}

engine::Task<bool> AreaFileStore::DeleteArea(std::string id) {
  try {
    co_await _disk.Do([path = AreaPath(id), recordPath = RecordPath(id)] {
      // The level goes first. Listings look for level files, so a record left alone by a failure
      // does not bring the level back.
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
    const auto text = co_await _disk.Do([path] { return ReadFile(path); });
    if (text) co_return AreaEntry::Parse(*text);
  } catch (...) {
    _damaged.insert(path);
    // Unlike LoadArea(), this passes the error on: null means that there is no map yet, which a
    // caller must be able to tell from a damaged one.
    throw;
  }
  Log::Message("there is no map \"{}\" yet", key);
  co_return nullptr;
}

engine::Task<AreaFileStore::Entries> AreaFileStore::ListSharedEntries(std::string key) {
  co_await ListAreas();  // imports those that have arrived
  Entries maps;
  for (const MapFile& file : co_await _disk.Do([folder = _entriesFolder] { return ReadMaps(folder); })) {
    // This is the player's own map for the configuration. Those for other configurations are in
    // the same folder, and drop out when the keys are compared.
    if (file.Path == EntryPath(key)) continue;
    try {
      const auto map = AreaEntry::Parse(file.Text);
      map->IsShared = true;
      if (MapConfigKey::Write(map->GetConfig()) == key) maps.push_back(map);
    } catch (const engine::Error&) {
      Log::Exception(std::current_exception(), fmt::format("the shared map \"{}\"", file.Path));
    }
  }
  co_return maps;
}

engine::Task<bool> AreaFileStore::SaveEntry(std::shared_ptr<AreaEntry> entry) {
  try {
    // Before the map is turned into JSON, so that the new id is saved with it.
    entry->EnsureUniqueId();
    const std::string key = MapConfigKey::Write(entry->GetConfig());
    // Caught below like any other failure: it is logged, and the caller gets false.
    if (key.empty()) throw engine::ArgumentError("it has no configuration, whose key is needed for the file name");
    const std::string path = EntryPath(key);
    co_await _disk.Do(
        [path, json = engine::ToJson(*entry), isDamaged = _damaged.contains(path)] { Write(path, json, isDamaged); });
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
    // A record has no cells, so each level is loaded in full. Only those that cannot be loaded are
    // skipped: a failed write ends the export and reaches the caller.
    const std::shared_ptr<CellArea> area = co_await LoadArea(record.Id, false);
    if (!area) continue;  // damaged, or just deleted
    co_await _disk.Do([path = folder + "/" + Files::SafeName(area->GetLabel()) + std::string(AreaEnding),
                       json = engine::ToJson(*area)] { Files::Write(path, json); });
  }
}

}  // namespace app
