// A stock of ready objects of one prefab; the last one returned is the first one reused. An empty pool creates objects
// on demand. Pools are owned by a PoolRunner, which keeps them stocked.
//
//   GenericPool<Spark> sparks = _effects->GetRunner().GetPool<Spark>();
//   Spark& spark = sparks.Spawn();
//   spark.Despawn();
#pragma once

#include <concepts>
#include <vector>

#include "app/pools/pooled_object.h"
#include "engine/data/fields.h"

namespace app {

struct PoolEntry {
  engine::Ref<PooledObject> Prefab;
  int InitialCount = 0;            // created at once
  int IdleTarget = 0;              // kept in stock after that, even when some are taken
  bool ReparentOnDespawn = false;  // otherwise they stay under their last parent, and may be destroyed with it

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("prefab", &PoolEntry::Prefab), Field("initialCount", &PoolEntry::InitialCount),
                             Field("idleTarget", &PoolEntry::IdleTarget),
                             Field("reparentOnDespawn", &PoolEntry::ReparentOnDespawn));
  }
};

class ObjectPool final : public engine::Object {
 public:
  ObjectPool(PoolEntry entry, engine::Transform& root);

  const PooledObject& Prefab() const { return *_entry.Prefab; }
  int IdleCount() const;
  bool IsStocked() const { return IdleCount() >= _entry.IdleTarget; }

  bool WarnsOfMisuse = false;  // logs when an idle object is returned or one in use is removed

  void CreateInstance();  // an idle one
  PooledObject& Spawn(bool isActive, engine::Transform* parent);
  void Despawn(PooledObject& item);  // does nothing if it is idle
  void Remove(PooledObject& item);   // only if it is idle

 private:
  void Warn(const PooledObject& item, const char* what) const;
  PooledObject* TakeIdle();
  PooledObject& Make(engine::Transform& parent);

  const PoolEntry _entry;
  engine::Transform& _root;
  std::vector<engine::Ref<PooledObject>> _idle;
};

// A pool whose class of objects is known. May be absent, like a reference.
template <std::derived_from<PooledObject> T>
class GenericPool {
 public:
  GenericPool() = default;
  explicit GenericPool(ObjectPool* pool) : _pool(pool) {}
  explicit operator bool() const { return static_cast<bool>(_pool); }

  // Without a parent, the object stays where it was left, initially under the runner. With one, it keeps its local
  // position.
  T& Spawn(bool isActive = true, engine::Transform* parent = nullptr) const {
    return static_cast<T&>(_pool->Spawn(isActive, parent));
  }
  T& SpawnUnder(engine::Transform& parent) const { return Spawn(true, &parent); }
  void SetWarnings(bool areWanted) const { _pool->WarnsOfMisuse = areWanted; }

 private:
  engine::Ref<ObjectPool> _pool;
};

}  // namespace app
