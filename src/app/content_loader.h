// The configuration of a map: what can stand on it and how it looks.
#pragma once

#include "foundation/amounts.h"
#include "foundation/keyed_catalog.h"

namespace app {

class ContentLoader : public foundation::KeyedAsset {
 public:
  foundation::AmountKind FlagReward = foundation::AmountKind::None;  // what the map's flags pay and count

  static auto Fields() {
    return engine::FieldList(foundation::KeyedAsset::Fields(),
                             engine::Field("flagReward", &ContentLoader::FlagReward, engine::SavedAs<engine::ByName>));
  }
};

// All maps of the game, in the order in which players reach them.
class MapCatalog : public foundation::KeyedSingleton<MapCatalog, ContentLoader> {
 public:
  explicit MapCatalog(Items items = {}) { _items = std::move(items); }
};

}  // namespace app
