// Copies an object and everything below it: a prefab, or an object in the scene.
//
//   Lamp& lamp = Instantiate(*_lampPrefab, &GetTransform());
//
// The copy has the same names, layers, active flags, local transforms and component Fields. References into the
// original point to their counterparts in the copy. Subscriptions and run-time state are not copied. The copy wakes
// inside the call; under a HoldWaking it can be set up first.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/transform.h"

namespace engine {

GameObject& Instantiate(const GameObject& original, Transform* parent = nullptr);

namespace detail {
Component& InstantiateObjectOf(const Component& original, Transform* parent);
}

// Copies the component's whole object and returns the component's counterpart.
template <std::derived_from<Component> T>
T& Instantiate(const T& original, Transform* parent = nullptr) {
  return static_cast<T&>(detail::InstantiateObjectOf(original, parent));
}

}  // namespace engine
