// The sprites of a map's tiles, by the state of their cells.
#pragma once

#include <vector>

#include "engine/assets/asset.h"
#include "engine/graphics/sprite.h"
#include "foundation/cells/cell_state_stack.h"

namespace app {

struct TileVariantSet {
  using Sprites = std::vector<engine::Ref<engine::Sprite>>;

  engine::Ref<engine::Sprite> Base;
  Sprites FirstVariants, SecondVariants;  // drawn below it, the first ones lowest; they vary by cell

  engine::Ref<engine::Sprite> PickFirst(engine::Vec2Int cell) const { return Pick(FirstVariants, cell); }
  engine::Ref<engine::Sprite> PickSecond(engine::Vec2Int cell) const { return Pick(SecondVariants, cell); }

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("base", &TileVariantSet::Base), Field("first", &TileVariantSet::FirstVariants),
                             Field("second", &TileVariantSet::SecondVariants));
  }

 private:
  static engine::Ref<engine::Sprite> Pick(const Sprites& variants, engine::Vec2Int cell);
};

struct TileSpriteConfig {
  TileVariantSet Hidden, Near, Open;

  const TileVariantSet* GetVariantSetByKind(foundation::CellState state) const;  // null if unknown

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("hidden", &TileSpriteConfig::Hidden), Field("near", &TileSpriteConfig::Near),
                             Field("open", &TileSpriteConfig::Open));
  }
};

// Drawn over the objects on the tile.
struct TileTypeSprites {
  engine::Ref<engine::Sprite> Near, Blocked, Done;

  engine::Ref<engine::Sprite> GetByType(foundation::CellState state) const;  // absent for the other states

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("near", &TileTypeSprites::Near), Field("blocked", &TileTypeSprites::Blocked),
                             Field("done", &TileTypeSprites::Done));
  }
};

class MapTheme : public engine::Asset {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("tiles", &MapTheme::Tiles), engine::Field("overlays", &MapTheme::Overlays));
  }

  TileSpriteConfig Tiles;
  TileTypeSprites Overlays;
};

}  // namespace app
