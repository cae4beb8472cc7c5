// Loads scenes. A load can be requested at any time and is carried out at the start of a frame: all objects of the old
// scene are destroyed, the new scene is built, injected and woken, and only then is the load done.
//
//   Scenes::Keep(shutter);                          // survives the load
//   Scenes::Load("map", [](bool isLoaded) { ... });
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/transform.h"

namespace engine {

class Scene {
 public:
  explicit Scene(std::string name) : _name(std::move(name)) {}

  const std::string& Name() const { return _name; }
  const std::vector<Transform*>& Roots() const { return _roots.All(); }

 private:
  friend class ObjectWorld;
  friend class Transform;

  std::string _name;
  Siblings _roots;
};

class Scenes {
 public:
  using Loaded = std::function<void(bool isLoaded)>;

  static Scene& Active();
  // Calls `done` at the end of the load, with false if there is no such scene; in that case the old one stays.
  static void Load(std::string name, Loaded done = nullptr);

  static void Keep(GameObject& object);          // takes a root out of its scene: it survives loads
  static void MoveToActive(GameObject& object);  // ties it to the active scene again
  static void SetAside(GameObject& object);      // out of all scenes: it cannot be found, and only serves as a pattern

  // All living roots, kept ones first.
  static std::vector<Transform*> AllRoots();
  // The first component of a type in all scenes, active objects only; null if there is none.
  template <class T>
  static T* Find();
  template <class T>
  static std::vector<T*> FindAll(bool alsoInactive = false);
  static GameObject* FindByName(const std::string& name);  // active ones only

  // Provides the scenes: `exists` looks one up by name, `build` fills the new, active scene. Objects created by `build`
  // wake when it returns.
  struct Source {
    std::function<bool(const std::string& name)> exists;
    std::function<void(Scene& scene)> build;
  };
  static void SetSource(Source source);
};

// While one of these is on the stack, new objects do not wake, so that their fields can be filled first. The outermost
// one wakes them, in order of creation.
class HoldWaking {
 public:
  HoldWaking();
  ~HoldWaking();
  HoldWaking(const HoldWaking&) = delete;
};

template <class T>
T* Scenes::Find() {
  for (auto* root : AllRoots()) {
    if (auto* found = root->GetObject().template FindInChildren<T>()) return found;
  }
  return nullptr;
}

template <class T>
std::vector<T*> Scenes::FindAll(bool alsoInactive) {
  std::vector<T*> all;
  for (auto* root : AllRoots()) {
    for (auto* found : root->GetObject().template FindAllInChildren<T>(alsoInactive)) all.push_back(found);
  }
  return all;
}

}  // namespace engine
