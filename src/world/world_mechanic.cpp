/*
 * Keeps the state of a mechanism, which is fetched at the first call of Model and then reused.
 * Despawning marks it inactive before the base class acts.
 */
#include "world/world_mechanic.h"

#include "world/placing/cell_block_model.h"

namespace world {

MechanicState& WorldMechanic::Model() {
  if (!_model) _model = foundation::ZerrelExtensions::FromComponent<MechanicState>(*this);
  return *_model;
}

void WorldMechanic::Despawn() {
  Model().IsActive.Set(false);
  WorldEntity::Despawn();
}

void WorldMechanic::ClearOwnCell(const CellLookup& cells) const { cells(Position.Value())->NotifyChanged(); }

}  // namespace world
