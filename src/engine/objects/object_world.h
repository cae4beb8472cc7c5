// All living objects of a stage, and the order in which they are called. Only this folder includes it.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/objects/component.h"
#include "engine/objects/game_object.h"
#include "engine/objects/scenes.h"
#include "engine/objects/transform.h"

namespace engine {

class ObjectWorld {
 public:
  ObjectWorld();
  ~ObjectWorld();
  static ObjectWorld& Get();  // throws InvalidOperationError where no stage stands

  // --- The frame
  void RunStarts();
  void RunFixedUpdates();
  void RunUpdates();
  void RunLateUpdates();
  void DestroyDoomed();

  // --- Scenes
  Scene& ActiveScene() { return *_active; }
  Scene& KeptScene() { return *_kept; }
  Scene& AsideScene() { return *_aside; }
  void RequestLoad(std::string name, Scenes::Loaded done);
  // Carries out what was asked for; `unloaded` is called when the old objects have gone.
  void RunDueLoad(const std::function<void()>& unloaded);
  void DestroyAll();

  // --- Objects
  void Hold() { ++_holds; }
  void Release();
  void Adopt(Component& component);  // a new one
  void Doom(GameObject& object) { _doomedObjects.push_back(object); }
  void Doom(Component& component) { _doomedComponents.push_back(component); }
  void ActivityChanged(GameObject& object);  // brings it and those below up to date
  void EnabledChanged(Component& component);
  void SceneChanged(Transform& top, Scene& scene);  // of it and all below
  void MoveRoot(Transform& root, Scene& scene);

 private:
  using Callback = void (Component::*)();

  void Wake(Component& component);
  void TurnOff(Component& component);
  void SpreadActivity(GameObject& object, bool isActive);
  void RunAll(std::vector<Component*>& list, Callback callback, bool Component::* hasCallback, std::string_view name);
  void DestroyTree(GameObject& object);
  void Finish(Component& component);
  void Bury();
  void Unload(Scene& scene);

  std::unique_ptr<Scene> _active, _kept, _aside;
  std::string _dueScene;
  Scenes::Loaded _dueDone;
  bool _isLoadDue = false;

  int _holds = 0;
  std::vector<Ref<Component>> _held;  // made while waking was held back
  std::vector<Ref<Component>> _starting;
  std::vector<Ref<Component>> _changed;                           // objects with these are being switched on or off
  std::vector<Component*> _fixedUpdates, _updates, _lateUpdates;  // in order of creation

  std::vector<Ref<GameObject>> _doomedObjects;
  std::vector<Ref<Component>> _doomedComponents;
  std::vector<GameObject*> _deadObjects;  // all their callbacks have run; freed next
  std::vector<std::unique_ptr<Component>> _deadComponents;
};

}  // namespace engine
