/*
 * Creates game objects, attaches their components and reports changes to the ObjectWorld, which
 * owns the objects. Create gives each object its Transform and places it in the tree; every
 * component, the Transform included, then goes through Attach.
 */
#include "engine/objects/game_object.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"
#include "engine/objects/object_world.h"

namespace engine {

GameObject::GameObject(std::string name, Scene& scene) : _name(std::move(name)), _scene(&scene) {}

GameObject::~GameObject() = default;

GameObject& GameObject::Create(std::string name, Transform* parent) {
  auto* above = parent ? &parent->GetObject() : nullptr;
  if (above && above->HasEnded()) {
    throw InvalidOperationError(
        fmt::format("\"{}\" cannot be a child of \"{}\", which was destroyed", name, above->Name()));
  }
  Scene& scene = above ? above->GetScene() : ObjectWorld::Get().ActiveScene();
  auto& object = *new GameObject(std::move(name), scene);  // deleted by the world
  auto transform = std::make_unique<Transform>();
  object._transform = transform.get();
  // Set directly, since a new object's own switch is on: only its parents can make it inactive.
  object._isActive = !above || above->IsActive();
  transform->_object = &object;
  transform->_parent = parent;
  transform->_fixedUpdate = transform->_update = transform->_lateUpdate = Component::Updates::None;
  // Has to come before Attach, because the move there leaves `transform` null.
  transform->Siblings().All().push_back(transform.get());
  object.Attach(std::move(transform));
  return object;
}

Component& GameObject::Attach(std::unique_ptr<Component> component) {
  auto& result = *component;
  if (HasEnded()) {
    // Ends whatever the component started in its constructor before it is refused.
    result.End();
    throw InvalidOperationError(
        fmt::format("\"{}\" was destroyed: no {} can be added", _name, TypeName(typeid(result))));
  }
  result._object = this;
  _components.push_back(std::move(component));
  // Comes last because the component may wake inside this call and look up its object or its
  // neighbours. If it adds others, the list may grow, but `result` refers to the component itself
  // and stays valid.
  ObjectWorld::Get().Adopt(result);
  return result;
}

GameObject* GameObject::Parent() const {
  auto* parent = _transform->Parent();
  return parent ? &parent->GetObject() : nullptr;
}

int GameObject::ChildCount() const { return _transform->ChildCount(); }

GameObject& GameObject::Child(int index) const { return _transform->Child(index).GetObject(); }

void GameObject::SetLayer(int layer) {
  if (std::exchange(_layer, layer) != layer) _transform->Touch();  // move listeners need the layer, too
}

void GameObject::SetActive(bool isActive) {
  if (_isActiveSelf == isActive) return;
  _isActiveSelf = isActive;
  ObjectWorld::Get().ActivityChanged(*this);
}

void GameObject::Destroy() {
  // Only the first call reaches the world, so an object is doomed once.
  if (std::exchange(_isDoomed, true)) return;
  ObjectWorld::Get().Doom(*this);
}

void GameObject::ThrowNoComponent(const std::type_info& type) const {
  throw KeyMissingError(fmt::format("\"{}\" has no {}", _name, TypeName(type)));
}

}  // namespace engine
