// Copies an object with all below it: prefabs, and objects that stand in the scene.
//
//   Lamp& lamp = Instantiate(*_lampPrefab, &GetTransform());
//
// The copy has the same names, layers, switches and local places, and what the components' Fields name. References to
// something inside the original point to its counterpart in the copy. Subscriptions and run-time state are not copied.
// The copy wakes inside the call; under a HoldWaking it can be prepared first.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/transform.h"

namespace engine {

GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);

namespace detail {
Component& InstantiateObjectOf(const Component& original, Transform* parent);
}

// Copies the component's whole object and gives the component's counterpart.
template <std::derived_from<Component> T>
T& Instantiate(const T& original, Transform* parent = nullptr) {
  return static_cast<T&>(detail::InstantiateObjectOf(original, parent));
}

}  // namespace engine
