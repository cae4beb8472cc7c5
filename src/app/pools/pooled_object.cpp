/*
 * Passes both calls on to the object's pool. Without one, Despawn() destroys the object and
 * Remove() does nothing.
 */
#include "app/pools/pooled_object.h"

#include "app/pools/generic_pool.h"
#include "engine/assets/component_type.h"

namespace app {

REGISTER_COMPONENT(PooledObject);

void PooledObject::Despawn() {
  if (_pool) {
    _pool->Despawn(*this);
  } else {
    GetObject().Destroy();
  }
}

void PooledObject::Remove() {
  if (_pool) _pool->Remove(*this);
}

}  // namespace app
