/*
 * Shows the kind of block and the coordinates of one cell, and follows the cell map while spawned.
 * When its cell becomes unset, the label despawns itself, so the owner need not remove it then.
 */
#include "screens/editors/cell_state_label.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "foundation/cells/grid_coords.h"
#include "screens/editors/catalog_model.h"

namespace ui {

using namespace engine;
using foundation::BlockPhase;
using foundation::CellBlockState;

REGISTER_COMPONENT(CellStateLabel);

void CellStateLabel::Bind(Vec2Int cell, const board::CellStateMap& cells) {
  cells.Replaced().Subscribe(WhileSpawned(),
                             [this, cell](Vec2Int changed, const CellBlockState& /*old*/, const CellBlockState& now) {
                               // The map reports changes of other cells too.
                               if (changed != cell) return;
                               if (now.Phase == BlockPhase::Unset) {
                                 Despawn();
                               } else {
                                 _text->SetText(FormatState(now));
                               }
                             });
  // The subscription handles replacements, so the present state is written here.
  _text->SetText(FormatState(cells[cell]));
  GetTransform().SetPosition(foundation::GridCoords::ToWorld(cell));
}

std::string CellStateLabel::FormatState(const CellBlockState& state) {
  // The block name gets a line of its own above the coordinates; without a block, only "3, 4"
  // remains.
  const std::string block = state.Kind == foundation::BlockKind::None ? "" : NameOfGround(state.Kind) + "\n";
  return fmt::format("{}{}, {}", block, state.Cell.x, state.Cell.y);
}

}  // namespace ui
