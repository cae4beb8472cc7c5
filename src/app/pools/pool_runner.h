// The pools of one PoolSettings in the present scene. Frame by frame it fills up what was taken out.
//
//   PoolRunner& effects = _effects->GetRunner();
//   if (Spark* spark = effects.Spawn<Spark>()) spark->Fly(target);
//
// A scene that has one of its own, with its settings, finds the pools filled from the start.
#pragma once

#include <memory>
#include <vector>

#include "app/pools/pool_settings.h"

namespace app {

class PoolRunner final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("settings", &PoolRunner::_settings)); }

  void SetSettings(PoolSettings& settings);

  // Absent, with an error in the log, when the settings have no such class.
  template <std::derived_from<PooledObject> T>
  GenericPool<T> GetPool() const {
    return GenericPool<T>(GetPool(typeid(T)));
  }
  // The pool of a certain prefab, also when no entry names it.
  template <std::derived_from<PooledObject> T>
  GenericPool<T> GetOrCreatePool(T& prefab) {
    return GenericPool<T>(&PoolOf(prefab));
  }
  template <std::derived_from<PooledObject> T>
  T* Spawn(bool isActive = true) const {
    const GenericPool<T> pool = GetPool<T>();
    return pool ? &pool.Spawn(isActive) : nullptr;
  }

  float BudgetMs() const;  // of a frame

  void Awake() override;
  void Update() override;
  void OnDestroy() override { _pools.clear(); }  // what comes back now would hang under an object that is gone

 private:
  ObjectPool* FindPool(const std::type_info& type) const;
  ObjectPool* GetPool(const std::type_info& type) const;
  ObjectPool& PoolOf(PooledObject& prefab);

  engine::Ref<PoolSettings> _settings;
  std::vector<std::unique_ptr<ObjectPool>> _pools;
  std::size_t _next = 0;  // where the walk over the pools goes on
};

}  // namespace app
