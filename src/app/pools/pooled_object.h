// What is needed again and again: shots, sparks, labels. Such an object goes back to its pool instead of being
// destroyed, and is handed out again as it was left: whoever takes it sets what differs.
//
//   class Spark : public PooledObject {
//    public:
//     void Fly(Vec2 to) {
//       TweenTo(WhileSpawned(), ...);
//       Timer(0.5f).Subscribe(WhileSpawned(), [this] { Despawn(); });
//     }
//   };
//
// What lives only as long as one use belongs to WhileSpawned(), not to the object itself, which lives through many. A
// prefab without code of its own gets a plain PooledObject.
#pragma once

#include "engine/objects/component.h"

namespace app {

class ObjectPool;

enum class PooledObjectState { Idle, Spawned, Removed };

class PooledObject : public engine::Component {
 public:
  PooledObjectState State() const { return _state; }
  engine::Owner& WhileSpawned() { return _use; }

  void Despawn();  // ready for its next use; destroyed when it has no pool any more
  void Remove();   // an idle one: it is not handed out any more, unless it is despawned again

 protected:
  virtual void OnSpawned() {}    // active already, if it was asked for so
  virtual void OnDespawned() {}  // still active, and with what belongs to this use

 private:
  friend class ObjectPool;

  engine::Ref<ObjectPool> _pool;
  PooledObjectState _state = PooledObjectState::Spawned;
  engine::Scope _use{*this};
};

}  // namespace app
