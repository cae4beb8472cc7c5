#include "world/world_mechanic.h"

namespace world {

MechanicState& WorldMechanic::Model() {
  if (!_model) _model = foundation::ZerrelExtensions::FromComponent<MechanicState>(*this);
  return *_model;
}

void WorldMechanic::Despawn() {
  Model().IsActive.Set(false);
  WorldEntity::Despawn();
}

}  // namespace world
