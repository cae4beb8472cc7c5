/*
 * Walks object trees to construct their components from a resolver, and makes prefab copies that
 * stay asleep until this has succeeded.
 */
#include "engine/context/inject.h"

#include <fmt/format.h>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"

namespace engine {

void Inject(GameObject& tree, Resolver& resolver) {
  tree.ForTree([&](GameObject& object) {
    for (std::size_t i = 0; i < object.Components().size(); ++i) {
      auto& component = *object.Components()[i];
      // Marked before Construct runs, so a component whose Construct throws is not tried again.
      if (!component.MarkConstructed()) continue;
      try {
        ComponentTypes::Construct(component, resolver);
      } catch (const KeyMissingError& error) {
        throw KeyMissingError(fmt::format("\"{}\": {}", object.Name(), error.what()));
      }
    }
  });
}

GameObject& MakeObject(const GameObject& prefab, Transform* parent, Resolver& resolver) {
  // Declared first so that it outlives injection and, on failure, the deactivation below.
  const HoldWaking hold;
  GameObject& object = Instantiate(prefab, parent);
  try {
    Inject(object, resolver);
  } catch (...) {
    object.SetActive(false);
    object.Destroy();
    throw;
  }
  return object;
}

}  // namespace engine
