/*
 * Builds the pools of a PoolSettings, finds them by class or prefab and keeps them stocked. The
 * settings create their runner when it is first asked for; SetSettings links the two and makes a
 * pool for each usable entry, with its initial objects. After that, Update adds idle objects
 * within a time budget that depends on the priority.
 */
#include "app/pools/pool_runner.h"

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"

namespace app {

REGISTER_ASSET(PoolSettings);
REGISTER_COMPONENT(PoolRunner);

namespace {

// A derived class counts as a different one.
bool IsSameClass(const PooledObject& a, const PooledObject& b) { return typeid(a) == typeid(b); }

}  // namespace

PoolEntry& PoolSettings::CreatePool(engine::GameObject& prefab) {
  auto* const item = prefab.Find<PooledObject>();
  if (!item) throw engine::ArgumentError("pools \"" + Name() + "\": \"" + prefab.Name() + "\" is not a PooledObject");
  for (const PoolEntry& entry : Entries) {
    // Pools are looked up by class, so GetPool could never reach the second of two.
    if (entry.Prefab && IsSameClass(*entry.Prefab, *item)) {
      throw engine::ArgumentError("pools \"" + Name() + "\": two entries for " + engine::TypeName(typeid(*item)));
    }
  }
  return Entries.emplace_back(PoolEntry{*item});
}

PoolRunner& PoolSettings::GetRunner() {
  // SetSettings also sets _runner, which the next line relies on.
  if (!_runner) engine::GameObject::Create(Name()).Add<PoolRunner>().SetSettings(*this);
  return *_runner;
}

void PoolRunner::Awake() {
  // With pools in place, a second SetSettings would find their classes taken and throw.
  if (_settings && _pools.empty()) SetSettings(*_settings);
}

void PoolRunner::SetSettings(PoolSettings& settings) {
  _settings = settings;
  settings._runner = *this;
  for (const PoolEntry& entry : settings.Entries) {
    if (!entry.Prefab) continue;  // its file is broken, which has been logged
    const PooledObject& prefab = *entry.Prefab;
    if (FindPool(typeid(prefab))) {
      throw engine::ArgumentError("pools \"" + settings.Name() + "\": two entries for " +
                                  engine::TypeName(typeid(prefab)));
    }
    _pools.push_back(std::make_unique<ObjectPool>(entry, GetTransform()));
  }
}

// Creates at most one object per pool in each pass, so that no pool waits for another.
void PoolRunner::Update() {
  const double start = engine::Clock::SteadySeconds();
  // _next outlives the call: if the budget ends at the second of five pools, the next frame goes
  // on with the third.
  while (_next < _pools.size()) {
    ObjectPool& pool = *_pools[_next++];
    if (pool.IsStocked()) continue;
    pool.CreateInstance();
    const int milliseconds = static_cast<int>((engine::Clock::SteadySeconds() - start) * 1000);
    // Checked after creating, so that even a slow prefab gets its object. Fractions are cut off:
    // with a budget of 2.08 ms, 2.9 ms count as 2 and the pass goes on.
    if (static_cast<float>(milliseconds) > BudgetMs()) return;
  }
  _next = 0;
}

float PoolRunner::BudgetMs() const {
  // At 60 frames per second a frame has 16.7 ms, and an eighth is 2.08 ms. A rate of 0 or less
  // counts as 30.
  const float frame = 1000.f / static_cast<float>(std::clamp(engine::Clock::TargetFrameRate(), 30, 120));
  switch (_settings->Priority) {
    case PoolPriority::Eighth:
      return frame / 8;
    case PoolPriority::Sixth:
      return frame / 6;
    case PoolPriority::Fifth:
      return frame / 5;
    case PoolPriority::Quarter:
      return frame / 4;
    case PoolPriority::Third:
      return frame / 3;
    case PoolPriority::Half:
      return frame / 2;
  }
  throw engine::OutOfRangeError("pools \"" + _settings->Name() + "\": no such priority");
}

ObjectPool* PoolRunner::FindPool(const std::type_info& type) const {
  for (const auto& pool : _pools) {
    const PooledObject& prefab = pool->Prefab();
    if (typeid(prefab) == type) return pool.get();
  }
  return nullptr;
}

ObjectPool* PoolRunner::GetPool(const std::type_info& type) const {
  ObjectPool* const pool = FindPool(type);
  if (!pool) engine::Log::Error("pools \"{}\": none for {}", Name(), engine::TypeName(type));
  return pool;
}

ObjectPool& PoolRunner::PoolOf(PooledObject& prefab) {
  for (const auto& pool : _pools) {
    // Compares the prefab itself, so another prefab of the same class gets its own pool here.
    if (&pool->Prefab() == &prefab) return *pool;
  }
  // Both counts are 0, so nothing is made in advance and Update passes this pool by. Pools keep
  // their address when the vector grows, since it holds pointers.
  return *_pools.emplace_back(std::make_unique<ObjectPool>(PoolEntry{prefab}, GetTransform()));
}

}  // namespace app
