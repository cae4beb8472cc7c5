// A thing in a scene: a name, a place, and components.
//
//   GameObject& lamp = GameObject::Create("lamp");
//   lamp.Add<SpriteRenderer>().SetSprite(Assets::Find<Sprite>("pictures/things/lever"));
//   lamp.Destroy();
//
// An object belongs to the scene of its parent, or else the active one, and is destroyed with it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/objects/layers.h"
#include "engine/objects/object.h"
#include "engine/streams/owner.h"

namespace engine {

class Component;
class Scene;
class Transform;

class GameObject final : public Object, public Owner {
 public:
  static GameObject& Create(std::string name, Transform* parent = nullptr);

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  Transform& GetTransform() const { return *_transform; }
  Scene& GetScene() const { return *_scene; }

  int Layer() const { return _layer; }  // see layers.h
  void SetLayer(int layer);

  bool IsActive() const { return _isActive; }          // it and all its parents are switched on
  bool IsActiveSelf() const { return _isActiveSelf; }  // its own switch
  void SetActive(bool isActive);

  void Destroy();  // with its children; alive until the end of the frame
  bool IsDoomed() const { return _isDoomed; }

  // A component that is added to an active object wakes inside this call.
  template <class T, class... A>
  T& Add(A&&... args) {
    auto component = std::make_unique<T>(std::forward<A>(args)...);
    T& result = *component;
    if constexpr (std::is_default_constructible_v<T> && !requires { T::Fields(); }) {
      result._makeAnother = []() -> Component* { return new T; };
    }
    Attach(std::move(component));
    return result;
  }
  Component& Attach(std::unique_ptr<Component> component);

  // By type, base class or interface, in the order in which they were added. Find returns null if there is none, Get
  // throws. Children are searched in tree order, starting with the object itself.
  template <class T>
  T* Find() const;
  template <class T>
  T& Get() const;
  template <class T>
  std::vector<T*> FindAll() const;
  template <class T>
  T* FindInChildren(bool alsoInactive = false) const;
  template <class T>
  std::vector<T*> FindAllInChildren(bool alsoInactive = false) const;
  template <class T>
  T* FindInParents() const;

  // May grow during iteration, when components add others. Still includes doomed components.
  const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

  GameObject* Parent() const;
  int ChildCount() const;
  GameObject& Child(int index) const;
  // Calls `visit(GameObject&)` for this object and all below, parents first.
  template <class F>
  void ForTree(F visit);

 private:
  friend class ObjectWorld;
  friend class Transform;

  GameObject(std::string name, Scene& scene);
  ~GameObject() override;
  [[noreturn]] void ThrowNoComponent(const std::type_info& type) const;

  std::string _name;
  Scene* _scene;
  Transform* _transform = nullptr;
  std::vector<std::unique_ptr<Component>> _components;
  int _layer = 0;
  bool _isActiveSelf = true;
  bool _isActive = false;
  bool _isDoomed = false;
};

template <class T>
T* GameObject::Find() const {
  for (auto& component : _components) {
    if (auto* found = dynamic_cast<T*>(component.get())) return found;
  }
  return nullptr;
}

template <class T>
T& GameObject::Get() const {
  if (auto* found = Find<T>()) return *found;
  ThrowNoComponent(typeid(T));
}

template <class T>
std::vector<T*> GameObject::FindAll() const {
  std::vector<T*> all;
  for (auto& component : _components) {
    if (auto* found = dynamic_cast<T*>(component.get())) all.push_back(found);
  }
  return all;
}

template <class T>
T* GameObject::FindInChildren(bool alsoInactive) const {
  if (!alsoInactive && !_isActive) return nullptr;
  if (auto* found = Find<T>()) return found;
  for (int i = 0; i < ChildCount(); ++i) {
    if (auto* found = Child(i).FindInChildren<T>(alsoInactive)) return found;
  }
  return nullptr;
}

template <class T>
std::vector<T*> GameObject::FindAllInChildren(bool alsoInactive) const {
  std::vector<T*> all;
  const_cast<GameObject*>(this)->ForTree([&](GameObject& object) {
    if (!alsoInactive && !object._isActive) return;
    for (auto* found : object.FindAll<T>()) all.push_back(found);
  });
  return all;
}

template <class T>
T* GameObject::FindInParents() const {
  for (auto* object = this; object; object = object->Parent()) {
    if (auto* found = object->Find<T>()) return found;
  }
  return nullptr;
}

}  // namespace engine

#include "engine/objects/component.h"  // either is of little use without the other
