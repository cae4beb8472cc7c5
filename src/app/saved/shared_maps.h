// The map that another player has shared, for a player who already has one. Its levels are stored among the player's
// own, its progress separately from that of every other map.
#pragma once

#include "app/saved/area_file_store.h"

namespace app {

class SharedMaps final : public AreaLoader {
 public:
  explicit SharedMaps(AreaFileStore& store) : _store(store) {}
  ~SharedMaps() override { End(); }

  const std::string& Key() const override { return _key; }  // contains the id of the last map loaded

  engine::Task<std::vector<AreaRecord>> ListAreas() override { return _store.ListAreas(); }
  engine::Task<std::shared_ptr<CellArea>> LoadArea(std::string id, bool logMissing) override {
    return _store.LoadArea(std::move(id), logMissing);
  }
  engine::Task<bool> SaveArea(std::shared_ptr<CellArea> area) override { return _store.SaveArea(std::move(area)); }
  engine::Task<bool> DeleteArea(std::string id) override { return _store.DeleteArea(std::move(id)); }
  engine::Task<std::shared_ptr<AreaEntry>> LoadEntry(std::string key) override {
    const auto shared = co_await _store.FindSharedMap(key);
    if (!shared.Map) co_return nullptr;
    // The next version of a map that has become the player's own continues its progress.
    const auto own = co_await _store.LoadEntry(key);
    _key = own && own->GetId() == shared.Map->GetId() ? _store.Key() : "Shared " + shared.Map->GetId();
    co_return shared.Map;
  }
  engine::Task<bool> SaveEntry(std::shared_ptr<AreaEntry> entry) override { return _store.SaveEntry(std::move(entry)); }

 private:
  AreaFileStore& _store;
  std::string _key = "Shared";
};

}  // namespace app
