// Creates objects from prefabs and injects their components' dependencies before they wake.
//
//   class WorldMechanic : public Component {
//    public:
//     using Factory = ObjectFactory<WorldMechanic>;
//   };
//   container.Bind<WorldMechanic::Factory>();
//   WorldMechanic& gate = mechanics.Create(*_prefab, &GetTransform());
#pragma once

#include "engine/base/errors.h"
#include "engine/base/type_name.h"
#include "engine/context/inject.h"

namespace foundation {

template <class T>
class ObjectFactory {
 public:
  explicit ObjectFactory(engine::Container& container) : _container(container) {}

  T& Create(const engine::Ref<engine::GameObject>& prefab, engine::Transform* parent = nullptr) const {
    if (!prefab) throw engine::ArgumentAbsentError("no prefab to make a " + engine::TypeName(typeid(T)) + " from");
    return engine::MakeFromPrefab<T>(_container, *prefab, parent);
  }

 private:
  engine::Container& _container;
};

}  // namespace foundation
