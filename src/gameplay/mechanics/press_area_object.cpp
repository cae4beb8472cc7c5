/*
 * Hands a treasure to the collection tracker when its area is used, and shows its glints according
 * to the category in its model. A buried one takes that category from the block state of its own
 * cell, so digging reaches the glints through the model. One that is not buried clears its cell
 * instead.
 */
#include "gameplay/mechanics/press_area_object.h"

#include "board/object_state_registry.h"
#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/physics/rigidbody.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

using foundation::CellBlockState;

REGISTER_ASSET(TreasureDefinition);
REGISTER_COMPONENT(PressAreaObject);

void PressAreaObject::OnInitialized() {
  if (_indicator) _indicator->BindModel(Model());
  DeclareArea("area", OwnCell, Zone());
  DeclarePriority();
  BindZone();
  // A category of 0 or less keeps the glints active; they go out once it rises above 0.
  Model().Category.Subscribe(*this, [this](int category) {
    for (const auto& child : _children) child->SetActive(category <= 0);
  });
  Model().IsActive.Subscribe(*this, [this](bool isActive) {
    if (auto* const body = Find<engine::Rigidbody>()) body->SetSimulated(isActive);
  });
}

void PressAreaObject::OnUsed() {
  if (_spark) _spark->Play();
  const auto& definition = GetDefinitionAs<TreasureDefinition>();
  _handler->StartCollect(*this, {.Object = _taken,
                                 .StartState = static_cast<int>(definition.Before),
                                 .EndState = static_cast<int>(definition.After),
                                 .PlaySound = [sounds = _pressSource](int sound) {
                                   // The lambda holds its own copy of the reference, so playing a
                                   // sound does not reach back through this object.
                                   if (sounds) sounds->Events.PlayId.Publish(static_cast<app::SoundId>(sound));
                                 }});
}

void PressAreaObject::OnBoardCells(const world::CellLookup& cells) {
  if (!IsBuried()) ClearOwnCell(cells);
}

void PressAreaObject::WatchSupportCells(const world::CellLookup& cells) {
  AreaMechanic::WatchSupportCells(cells);
  if (!IsBuried()) return;
  Model().Category.Follow(*this, cells(Position.Value())->State.Select([](const CellBlockState& state) {
    return foundation::CellBlockRules::TypeToCategory(state.Phase);
  }));
}

}  // namespace gameplay
