// Objects of one prefab that are ready for use, the last one returned first. A pool without idle ones makes more, as
// many as are asked for. Pools belong to a PoolRunner, which keeps them stocked.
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
  int InitialCount = 0;            // made at once
  int IdleTarget = 0;              // kept in stock from then on, also after some were taken
  bool ReparentOnDespawn = false;  // else they stay below what they were spawned under, and may go with it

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

  bool WarnsOfMisuse = false;  // in the log, when somebody returns an idle object or removes one in use

  void CreateInstance();  // an idle one
  PooledObject& Spawn(bool isActive, engine::Transform* parent);
  void Despawn(PooledObject& item);  // nothing for an idle one
  void Remove(PooledObject& item);   // only an idle one

 private:
  void Warn(const PooledObject& item, const char* what) const;
  PooledObject* TakeIdle();
  PooledObject& Make(engine::Transform& parent);

  const PoolEntry _entry;
  engine::Transform& _root;
  std::vector<engine::Ref<PooledObject>> _idle;
};

// A pool of which somebody knows what it holds. Absent, like a reference, when there is none.
template <std::derived_from<PooledObject> T>
class GenericPool {
 public:
  GenericPool() = default;
  explicit GenericPool(ObjectPool* pool) : _pool(pool) {}
  explicit operator bool() const { return static_cast<bool>(_pool); }

  // Without a parent it stays where it was left, at first below the runner. With one it keeps its local place.
  T& Spawn(bool isActive = true, engine::Transform* parent = nullptr) const {
    return static_cast<T&>(_pool->Spawn(isActive, parent));
  }
  T& SpawnUnder(engine::Transform& parent) const { return Spawn(true, &parent); }
  void SetWarnings(bool areWanted) const { _pool->WarnsOfMisuse = areWanted; }

 private:
  engine::Ref<ObjectPool> _pool;
};

}  // namespace app
