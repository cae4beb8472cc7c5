// The levels and maps on this device, as JSON files that players may pass on to each other.
//
// Whoever gets a level or a map puts its file into the folder, whatever it is called. Lists take levels in, under their
// ids; a map is taken in where there is none, and else waits (shared_maps.h). What comes from others is checked: a file
// that is too large or damaged is refused with one line in the log. Names of files are made from ids, but cannot leave
// the folder.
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
  AreaFileStore();  // makes the folders
  ~AreaFileStore() override { End(); }

  const std::string& Key() const override;
  engine::Task<std::vector<AreaRecord>> ListAreas() override;  // what was made last comes first
  engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) override;
  engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) override;
  engine::Task<bool> DeleteArea(std::string id) override;
  engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) override;
  engine::Task<bool> HasEntry(std::string key) override;
  engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) override;

  // The one that came last and is nobody's here; its map is null when there is none.
  struct SharedMap {
    std::string Path{};
    std::shared_ptr<AreaEntry> Map{};
  };
  engine::Task<SharedMap> FindSharedMap(std::string key);

  // Writes each level into `folder`, named for people.
  engine::Task<> ExportAll(std::string folder);

 private:
  std::string PathOf(const std::string& name) const;  // of a level's file
  std::string AreaPath(const std::string& id) const;
  std::string RecordPath(const std::string& id) const;
  std::string EntryPath(const std::string& key) const;
  using Writes = std::map<std::string, std::function<void()>>;  // by the path of the level
  using Names = std::map<std::string, std::string>;             // what levels are called here, by their ids in files
  // A level without a record beside it, by the name of its file; absent when it cannot be read or stands here already.
  engine::Task<std::optional<AreaRecord>> TakeInAsync(std::string name, std::string text, Writes* writes,
                                                      Names* renamed);
  engine::Task<> RedirectMapsAsync(Names renamed);
  engine::Task<std::shared_ptr<CellArea>> ReadAreaAsync(std::string name);  // throws what is wrong

  const std::string _areasFolder;
  const std::string _entriesFolder;
  std::set<std::string> _damaged;  // maps that could not be read: they are set aside before others take their place
  OrderedWork _disk;
};

}  // namespace app
