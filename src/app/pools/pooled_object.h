// An object that is used frequently, such as a shot, a spark or a label. It returns to its pool instead of being
// destroyed, and is reused in the state in which it was left: each user sets what differs.
//
//   class Spark : public PooledObject {
//    public:
//     void Fly(Vec2 to) {
//       TweenTo(WhileSpawned(), ...);
//       Timer(0.5f).Subscribe(WhileSpawned(), [this] { Despawn(); });
//     }
//   };
//
// Anything that should last for a single use must be owned by WhileSpawned(), not by the object itself, which is
// reused. A prefab without code of its own gets a plain PooledObject.
#pragma once

#include "engine/objects/component.h"

namespace app {

class ObjectPool;

enum class PooledObjectState { Idle, Spawned, Removed };

class PooledObject : public engine::Component {
 public:
  PooledObjectState State() const { return _state; }
  engine::Owner& WhileSpawned() { return _use; }

  void Despawn();  // ready for its next use; destroyed if its pool is gone
  void Remove();   // only if idle: it is not handed out again until it is despawned

 protected:
  virtual void OnSpawned() {}    // already active, if that was requested
  virtual void OnDespawned() {}  // still active; WhileSpawned() ends afterwards

 private:
  friend class ObjectPool;

  engine::Ref<ObjectPool> _pool;
  PooledObjectState _state = PooledObjectState::Spawned;
  engine::Scope _use{*this};
};

}  // namespace app
