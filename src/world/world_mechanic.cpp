#include "world/world_mechanic.h"

namespace world {

void WorldMechanic::Awake() { _model = foundation::ZerrelExtensions::FromComponent<MechanicState>(*this); }

void WorldMechanic::Despawn() {
  _model->IsActive.Set(false);
  WorldEntity::Despawn();
}

}  // namespace world
