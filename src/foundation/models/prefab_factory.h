// Creates copies of one prefab. Their components get dependencies from the container, and the other arguments from the
// caller.
//
//   class SignFactoryInstaller final : public PrefabFactoryInstaller<Sign, std::string> {};
//   {"SignFactoryInstaller": {"prefab": "things/sign"}}                                        in a scene
//   void Construct(PrefabFactory<Sign, std::string>& signs) { signs.Create("To the lamps"); }
#pragma once

#include "engine/context/contexts.h"
#include "engine/context/inject.h"
#include "engine/data/fields.h"

namespace foundation {

template <class T, class Parameter>
class PrefabFactory {
 public:
  PrefabFactory(engine::Container& container, const engine::Ref<engine::GameObject>& prefab)
      : _container(container), _prefab(prefab) {}

  T& Create(const Parameter& parameter, engine::Transform* parent = nullptr) const {
    return engine::MakeFromPrefab<T>(_container, *_prefab, parent, parameter);
  }

 private:
  engine::Container& _container;
  engine::Ref<engine::GameObject> _prefab;
};

template <class T, class Parameter>
class PrefabFactoryInstaller : public engine::Installer {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("prefab", &PrefabFactoryInstaller::_prefab)); }

  void Install(engine::Container& container) override {
    using Factory = PrefabFactory<T, Parameter>;
    container.Bind<Factory>().From(
        [prefab = _prefab](engine::Container& c) { return std::make_unique<Factory>(c, prefab); });
  }

 private:
  engine::Ref<engine::GameObject> _prefab;
};

}  // namespace foundation
