/*
 * Indexes the shutter prefabs by name once, in Construct, and makes windows from them on request.
 * Create needs the stack and the index from Construct, and returns a window already attached to
 * its layer.
 */
#include "flow/shutters/window_factory.h"

#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/scenes.h"
#include "flow/shutters/window_stack.h"

namespace flow {

using namespace engine;

REGISTER_COMPONENT(WindowFactory);

void WindowFactory::Construct(WindowStack& stack) {
  _stack = &stack;
  const auto add = [this](const Ref<GameObject>& prefab) {
    // emplace refuses a name that is already there. The default prefab is added first, so listing
    // it again among the others throws too.
    if (_byName.emplace(prefab->Name(), prefab).second) return;
    throw ArgumentError("window factory: two prefabs with the name \"" + prefab->Name() + "\"");
  };
  add(_defaultPrefab);
  for (const auto& prefab : _prefabs) add(prefab);
  GetObject().SetActive(false);
}

AnimatedWindow& WindowFactory::Create(const std::string& name, int layer) {
  const auto found = _byName.find(name);
  if (found == _byName.end()) {
    Log::Error("there is no shutter \"{}\" for scene \"{}\"; using \"{}\"", name, Scenes::Active().Name(),
               _defaultPrefab->Name());
  }
  // The reference points into the index or to the default, so nothing is copied before
  // Instantiate.
  const GameObject& prefab = found == _byName.end() ? *_defaultPrefab : *found->second;
  prefab.Get<AnimatedWindow>();  // throws before anything is created
  auto& window = Instantiate(prefab).Get<AnimatedWindow>();
  window.Attach(*_stack, layer);
  return window;
}

}  // namespace flow
