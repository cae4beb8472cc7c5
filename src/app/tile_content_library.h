// The look of a level: its blocks, its ground, its sounds.
#pragma once

#include "foundation/keyed_catalog.h"

namespace app {

class TileContentLibrary : public foundation::KeyedAsset {};

// All looks that a level can have; the first is that of a level without one.
class LevelLookCatalog : public foundation::KeyedSingleton<LevelLookCatalog, TileContentLibrary> {
 public:
  explicit LevelLookCatalog(Items items = {}) { _items = std::move(items); }
};

}  // namespace app
