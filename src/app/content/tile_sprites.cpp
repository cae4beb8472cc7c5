/*
 * Chooses a tile's sprites from the state of its cell: a set of variants and, for three states, an
 * overlay. Within a set the cell's position picks the variant, so a cell keeps its look.
 */
#include "app/content/tile_sprites.h"

#include "engine/assets/asset_type.h"

namespace app {

using foundation::CellState;

REGISTER_ASSET(MapTheme);

engine::Ref<engine::Sprite> TileVariantSet::Pick(const Sprites& variants, engine::Vec2Int cell) {
  if (variants.empty()) return nullptr;
  // The cast keeps negative sums usable: with 3 variants, cell (-1, 0) becomes 4294967295 % 3 = 0.
  return variants[static_cast<unsigned>(cell.x + cell.y) % variants.size()];
}

const TileVariantSet* TileSpriteConfig::GetVariantSetByKind(CellState state) const {
  switch (state) {
    case CellState::Hidden:
      return &Hidden;
    case CellState::Marked:
    case CellState::Near:
      return &Near;
    case CellState::Open:
    case CellState::Blocked:
    case CellState::Done:
    case CellState::Sealed:
      return &Open;
  }
  return nullptr;
}

engine::Ref<engine::Sprite> TileTypeSprites::GetByType(CellState state) const {
  switch (state) {
    case CellState::Near:
      return Near;
    case CellState::Blocked:
      return Blocked;
    case CellState::Done:
      return Done;
    default:
      return nullptr;
  }
}

}  // namespace app
