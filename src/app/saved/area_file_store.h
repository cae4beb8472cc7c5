// The levels and maps on this device, as JSON files that players may share with each other.
//
// To import levels and maps, players put the files into the folder of levels, under any name. ListAreas imports them,
// under their ids; the next version of a map replaces the one before. Files from others are checked: one that is too
// large or damaged is refused, with one line in the log. File names are made from ids, but cannot leave the folder.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>

#include "app/saved/area_loader.h"
#include "app/saved/ordered_work.h"

namespace app {

class AreaFileStore final : public AreaLoader {
 public:
  AreaFileStore();  // creates the folders
  ~AreaFileStore() override { End(); }

  const std::string& Key() const override;
  engine::Task<std::vector<AreaRecord>> ListAreas() override;  // newest first
  engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) override;
  engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) override;
  engine::Task<bool> DeleteArea(std::string id) override;
  engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) override;
  engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) override;
  engine::Task<Entries> ListSharedEntries(std::string key) override;

  // Writes each level into `folder`, under a readable name.
  engine::Task<> ExportAll(std::string folder);

 private:
  std::string PathOf(const std::string& name) const;  // of a level's file
  std::string AreaPath(const std::string& id) const;
  std::string RecordPath(const std::string& id) const;
  std::string EntryPath(const std::string& key) const;
  using Writes = std::map<std::string, std::function<void()>>;  // by the path of the level
  struct ImportedLevel {
    std::string SentId, Version;  // see AreaEntryRecord::Versions
    std::string Id;
  };
  using ImportedLevels = std::vector<ImportedLevel>;
  // Imports a level that has no record yet, by its file name. Absent if it cannot be read or is here already.
  engine::Task<std::optional<AreaRecord>> TakeInAsync(std::string name, std::string text, Writes* writes,
                                                      ImportedLevels* imported);
  engine::Task<> TakeInMapsAsync(ImportedLevels imported);
  engine::Task<std::shared_ptr<CellArea>> ReadAreaAsync(std::string name);  // throws if it cannot be read

  const std::string _areasFolder;
  const std::string _entriesFolder;
  std::set<std::string> _damaged;  // maps that could not be read: they are set aside before they are replaced
  OrderedWork _disk;
};

}  // namespace app
