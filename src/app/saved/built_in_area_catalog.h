// The levels and maps that come with the game and cannot be changed. There are two of these assets: "Tutorial" has the
// first levels that every player sees, "Production" all the others.
//
// The files are in one folder of content/, ordered by name, as the editors save them: NAME.level, NAME.map.
#pragma once

#include <optional>

#include "app/saved/area_loader.h"
#include "engine/assets/asset.h"

namespace app {

class BuiltInAreaCatalog final : public engine::Asset, public AreaLoader {
 public:
  ~BuiltInAreaCatalog() override { End(); }

  std::string Folder;  // an address, such as "levels/tutorial"

  const std::string& Key() const override { return Name(); }
  bool CanSave() const override { return false; }
  engine::Task<std::vector<AreaRecord>> ListAreas() override;
  engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) override;
  engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) override;
  engine::Task<bool> DeleteArea(std::string id) override;
  engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) override;
  engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) override;

  static auto Fields() { return engine::FieldList(engine::Field("folder", &BuiltInAreaCatalog::Folder)); }

 private:
  using Areas = std::vector<std::shared_ptr<CellArea>>;
  const Areas& GetAreas();
  const Entries& GetEntries();

  std::optional<Areas> _areas;  // read on first use
  std::optional<Entries> _entries;
};

}  // namespace app
