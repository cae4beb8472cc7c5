/*
 * Hands out objects of one prefab and takes them back. Spawn reuses an idle object or makes a new
 * one; Despawn switches it off and puts it on the idle list. The state of each item tells whether
 * it is on that list, which keeps it from being added twice.
 */
#include "app/pools/generic_pool.h"

#include <algorithm>

#include "engine/assets/instantiate.h"
#include "engine/base/log.h"

namespace app {

namespace {

// Whether the object is being destroyed in this frame, itself or with a parent.
bool IsGoing(const PooledObject& item) {
  if (item.IsDoomed()) return true;
  // An idle object may still stand under its last parent, so the whole chain above it counts.
  for (const engine::GameObject* object = &item.GetObject(); object; object = object->Parent()) {
    if (object->IsDoomed()) return true;
  }
  return false;
}

}  // namespace

ObjectPool::ObjectPool(PoolEntry entry, engine::Transform& root) : _entry(std::move(entry)), _root(root) {
  for (int i = 0; i < _entry.InitialCount; ++i) CreateInstance();
}

int ObjectPool::IdleCount() const {
  // Idle objects that were destroyed leave empty references until TakeIdle drops them. Counting
  // these would make the pool look stocked.
  return static_cast<int>(std::ranges::count_if(_idle, [](const auto& item) { return static_cast<bool>(item); }));
}

void ObjectPool::CreateInstance() {
  PooledObject& item = Make(_root);
  item._state = PooledObjectState::Idle;
  item.GetObject().SetActive(false);
  _idle.push_back(item);
}

PooledObject& ObjectPool::Spawn(bool isActive, engine::Transform* parent) {
  PooledObject* item = TakeIdle();
  if (!item) {
    item = &Make(parent ? *parent : _root);
  } else if (parent) {
    item->GetTransform().SetParent(parent, false);
  }
  // Set before OnSpawned, so that a Despawn from within it is not mistaken for a second return.
  item->_state = PooledObjectState::Spawned;
  item->GetObject().SetActive(isActive);
  item->OnSpawned();
  return *item;
}

void ObjectPool::Despawn(PooledObject& item) {
  if (item._state == PooledObjectState::Idle) return Warn(item, "returned, although it is idle");
  // Set before OnDespawned, so that returning the item again from there ends at the check above.
  item._state = PooledObjectState::Idle;
  item.OnDespawned();
  item._use.Clear();
  item.GetObject().SetActive(false);
  if (_entry.ReparentOnDespawn) item.GetTransform().SetParent(&_root, false);
  _idle.push_back(item);
}

void ObjectPool::Remove(PooledObject& item) {
  if (item._state != PooledObjectState::Idle) return Warn(item, "removed, although it is in use");
  item._state = PooledObjectState::Removed;
  std::erase_if(_idle, [&](const auto& idle) { return idle.Get() == &item; });
}

void ObjectPool::Warn(const PooledObject& item, const char* what) const {
  if (WarnsOfMisuse) engine::Log::Warning("{} was {}", item.Name(), what);
}

PooledObject* ObjectPool::TakeIdle() {
  while (!_idle.empty()) {
    // Unusable entries are dropped on the way: with A, B and C idle and C destroyed, B is returned
    // and A stays.
    PooledObject* const item = _idle.back().Get();
    _idle.pop_back();
    if (item && !IsGoing(*item)) return item;
  }
  return nullptr;
}

PooledObject& ObjectPool::Make(engine::Transform& parent) {
  PooledObject& item = engine::Instantiate(*_entry.Prefab, &parent);
  item._pool = this;
  return item;
}

}  // namespace app
