// Brings game objects what their components ask for, and makes objects from prefabs that get it before they wake.
//
//   AreaListEntry& entry = MakeFromPrefab<AreaListEntry>(container, *_prefab, &GetTransform(), area);
//   container.Bind<WindowFactory>().From(InPrefab<WindowFactory>(prefab)).NonLazy();
#pragma once

#include "engine/assets/instantiate.h"
#include "engine/container/container.h"

namespace engine {

// Constructs all components of the tree that were not constructed before, in tree order.
void Inject(GameObject& tree, Resolver& resolver);

// A copy of the prefab, and its T. Its components get `given` by type and everything else from the container. Throws
// before anything is made when the prefab has no T.
template <class T, class... G>
T& MakeFromPrefab(Container& container, const GameObject& prefab, Transform* parent = nullptr, G&&... given) {
  Given<std::remove_reference_t<G>...> resolver(container, given...);
  prefab.Get<T>();
  const HoldWaking hold;
  GameObject& object = Instantiate(prefab, parent);
  Inject(object, resolver);
  return object.Get<T>();
}

// For Binding::From: the T of a new copy.
template <class T>
auto InPrefab(Ref<GameObject> prefab) {
  return [prefab](Container& container) -> T& { return container.Adopt(MakeFromPrefab<T>(container, *prefab)); };
}

}  // namespace engine
