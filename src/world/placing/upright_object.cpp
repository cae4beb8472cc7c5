/*
 * Lets an object several cells high claim its whole column: it notifies the block on each of these
 * cells and lists them as occupied.
 */
#include "world/placing/upright_object.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "world/placing/cell_block_model.h"

namespace world {

using foundation::CellKind;

REGISTER_ASSET(UprightDefinition);
REGISTER_COMPONENT(UprightObject);

void UprightObject::OnBoardCells(const CellLookup& cells) {
  for (int i = 0; i < Height(); ++i) cells(Position.Value() + engine::Vec2(0, static_cast<float>(i)))->NotifyChanged();
}

void UprightObject::AddOccupiedCells(Cells& cells) const {
  AddFootprintCells(cells);
  for (int i = 0; i < Height(); ++i) {
    // Only the lowest cell is the anchor. With a height of 3 at (4, 2), that is (4, 2), while (4,
    // 3) and (4, 4) are covered.
    const auto kind = i == 0 ? CellKind::Anchor : CellKind::Covered;
    AddCell(cells, {kind, Position.Value() + engine::Vec2(0, static_cast<float>(i))});
  }
}

}  // namespace world
