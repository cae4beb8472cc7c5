#include "app/saved/area_file_store.h"

#include <fmt/format.h>

#include <filesystem>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/data/json.h"

namespace app {

using engine::Files;
using engine::Log;

namespace {

constexpr std::string_view RecordEnding = ".info";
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
  return _areasFolder + "/" + Files::SafeName(id) + ".level";
}
std::string AreaFileStore::RecordPath(const std::string& id) const {
  return _areasFolder + "/" + Files::SafeName(id) + std::string(RecordEnding);
}
std::string AreaFileStore::EntryPath(const std::string& key) const {
  return _entriesFolder + "/" + Files::SafeName(key) + ".map";
}

engine::Task<std::vector<AreaRecord>> AreaFileStore::ListAreas() {
  using Texts = std::vector<std::pair<std::string, std::string>>;
  std::vector<AreaRecord> areas;
  try {
    const Texts texts = co_await _disk.Do([folder = _areasFolder] {
      Texts all;
      for (const std::string& name : Files::FilesIn(folder)) {
        if (!name.ends_with(RecordEnding)) continue;
        try {
          all.emplace_back(name, ReadFile(folder + "/" + name).value_or(""));
        } catch (...) {
          Log::Exception(std::current_exception(), fmt::format("listing the level in \"{}\"", name));
        }
      }
      return all;
    });
    for (const auto& [name, text] : texts) {
      try {
        auto area = engine::FromJson<AreaRecord>(text);
        CheckId(name, Files::SafeName(area.Id) + std::string(RecordEnding));
        area.SetState(this);
        areas.push_back(std::move(area));
      } catch (...) {
        Log::Exception(std::current_exception(), fmt::format("listing the level in \"{}\"", name));
      }
    }
  } catch (const engine::IoError&) {
    Log::Exception(std::current_exception(), "listing the levels");
  }
  co_return areas;
}

engine::Task<std::shared_ptr<CellArea>> AreaFileStore::LoadArea(std::string id, bool logMissing) {
  try {
    const auto text = co_await _disk.Do([path = AreaPath(id)] { return ReadFile(path); });
    if (text) {
      auto area = CellArea::Parse(*text);
      CheckId(id, area->GetId());
      area->SetState(this);
      co_return area;
    }
    if (logMissing) Log::Error("there is no level \"{}\"", id);
  } catch (...) {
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
  try {
    const auto text = co_await _disk.Do([path = EntryPath(key)] { return ReadFile(path); });
    if (text) co_return AreaEntry::Parse(*text);
    Log::Message("there is no map \"{}\" yet", key);
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("loading the map \"{}\"", key));
  }
  co_return nullptr;
}

engine::Task<bool> AreaFileStore::SaveEntry(std::shared_ptr<AreaEntry> entry) {
  try {
    entry->EnsureUniqueId();
    const std::string key = MapConfigKey::Write(entry->GetConfig());
    if (key.empty()) throw engine::ArgumentError("it has no configuration, whose key would name the file");
    co_await _disk.Do([path = EntryPath(key), json = engine::ToJson(*entry)] { Files::Write(path, json); });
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
    co_await _disk.Do([path = folder + "/" + Files::SafeName(area->GetLabel()) + ".json", json = engine::ToJson(*area)] {
      Files::Write(path, json);
    });
  }
}

}  // namespace app
