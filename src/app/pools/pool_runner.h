// The pools of one PoolSettings in the current scene. Refills them frame by frame.
//
//   PoolRunner& effects = _effects->GetRunner();
//   if (Spark* spark = effects.Spawn<Spark>()) spark->Fly(target);
//
// In a scene that has its own runner for these settings, the pools are filled from the start.
#pragma once

#include <memory>
#include <vector>

#include "app/pools/pool_settings.h"

namespace app {

class PoolRunner final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("settings", &PoolRunner::_settings)); }

  void SetSettings(PoolSettings& settings);

  // Absent, with an error in the log, if the settings have no such class.
  template <std::derived_from<PooledObject> T>
  GenericPool<T> GetPool() const {
    return GenericPool<T>(GetPool(typeid(T)));
  }
  // The pool of a particular prefab, even if no entry names it.
  template <std::derived_from<PooledObject> T>
  GenericPool<T> GetOrCreatePool(T& prefab) {
    return GenericPool<T>(&PoolOf(prefab));
  }
  template <std::derived_from<PooledObject> T>
  T* Spawn(bool isActive = true) const {
    const GenericPool<T> pool = GetPool<T>();
    return pool ? &pool.Spawn(isActive) : nullptr;
  }

  float BudgetMs() const;  // per frame

  void Awake() override;
  void Update() override;
  void OnDestroy() override { _pools.clear(); }  // objects returned later would end up under a destroyed one

 private:
  ObjectPool* FindPool(const std::type_info& type) const;
  ObjectPool* GetPool(const std::type_info& type) const;
  ObjectPool& PoolOf(PooledObject& prefab);

  engine::Ref<PoolSettings> _settings;
  std::vector<std::unique_ptr<ObjectPool>> _pools;
  std::size_t _next = 0;  // the next pool to fill
};

}  // namespace app
