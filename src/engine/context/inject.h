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

// A copy of the prefab, whose components get what they ask for before they wake. If that fails, none wakes.
GameObject& MakeObject(const GameObject& prefab, Transform* parent, Resolver& resolver);

// The same, but they get `given` by type first, and the copy's T comes back. Throws before anything is made when the
// prefab has none.
template <class T, class... G>
T& MakeFromPrefab(Container& container, const GameObject& prefab, Transform* parent = nullptr, G&&... given) {
  Given<std::remove_reference_t<G>...> resolver(container, given...);
  prefab.Get<T>();
  return MakeObject(prefab, parent, resolver).template Get<T>();
}

// For Binding::From: the T of a new copy.
template <class T>
auto InPrefab(Ref<GameObject> prefab) {
  return [prefab](Container& container) -> T& { return container.Adopt(MakeFromPrefab<T>(container, *prefab)); };
}

}  // namespace engine
