// Injects services into the components of game objects, and of new copies of prefabs before they wake.
//
//   AreaListEntry& entry = MakeFromPrefab<AreaListEntry>(container, *_prefab, &GetTransform(), area);
//   container.Bind<WindowFactory>().From(InPrefab<WindowFactory>(prefab)).NonLazy();
#pragma once

#include "engine/assets/instantiate.h"
#include "engine/container/container.h"

namespace engine {

// Calls Construct, in tree order, on all components of the tree that have not been injected yet.
void Inject(GameObject& tree, Resolver& resolver);

// Copies a prefab and injects its components before they wake. If that fails, none of them wakes.
GameObject& MakeObject(const GameObject& prefab, Transform* parent, Resolver& resolver);

// The same, but `given` takes precedence, by type, and the result is the copy's T. If the prefab has none, throws
// before anything is created.
template <class T, class... G>
T& MakeFromPrefab(Container& container, const GameObject& prefab, Transform* parent = nullptr, G&&... given) {
  Given<std::remove_reference_t<G>...> resolver(container, given...);
  prefab.Get<T>();
  return MakeObject(prefab, parent, resolver).template Get<T>();
}

// For Binding::From: the T of a new copy of the prefab.
template <class T>
auto InPrefab(Ref<GameObject> prefab) {
  return [prefab](Container& container) -> T& { return container.Adopt(MakeFromPrefab<T>(container, *prefab)); };
}

}  // namespace engine
