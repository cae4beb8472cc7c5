// The levels and maps that come with the game; they cannot be changed. There are two of these assets: the first levels
// that every player sees, and all the others.
#pragma once

#include "app/area_loader.h"
#include "engine/assets/asset.h"

namespace app {

class BuiltInAreaCatalog final : public engine::Asset, public AreaLoader {
 public:
  ~BuiltInAreaCatalog() override { End(); }

  const std::string& Key() const override { return Name(); }
  engine::Task<std::vector<AreaRecord>> ListAreas() override;  // in the order of the asset
  engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) override;
  engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) override;
  engine::Task<bool> DeleteArea(std::string id) override;
  engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) override;
  engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) override;

  static auto Fields() {
    return engine::FieldList(engine::Field("areas", &BuiltInAreaCatalog::_areas),
                             engine::Field("entries", &BuiltInAreaCatalog::_entries));
  }

 private:
  std::vector<CellArea> _areas;
  std::vector<AreaEntry> _entries;
};

}  // namespace app
