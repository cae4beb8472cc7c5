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
  static ObjectWorld& Get();  // throws InvalidOperationError without a stage

  // --- The frame
  void RunStarts();
  void RunFixedUpdates() { _fixedUpdates.Run(); }
  void RunUpdates() { _updates.Run(); }
  void RunLateUpdates() { _lateUpdates.Run(); }
  void DestroyDoomed();

  // --- Scenes
  Scene& ActiveScene() { return *_active; }
  Scene& KeptScene() { return *_kept; }
  Scene& AsideScene() { return *_aside; }
  void RequestLoad(std::string name, Scenes::Loaded done);
  // Carries out a requested load; `unloaded` is called once the old objects are destroyed.
  void RunDueLoad(const std::function<void()>& unloaded);
  void DestroyAll();

  // --- Objects
  void Hold() { ++_holds; }
  void Release();
  void Adopt(Component& component);  // a new one
  void Doom(GameObject& object) { _doomedObjects.push_back(object); }
  void Doom(Component& component) { _doomedComponents.push_back(component); }
  void ActivityChanged(GameObject& object);  // updates it and all below
  void EnabledChanged(Component& component);
  void SceneChanged(Transform& top, Scene& scene);  // of it and all below
  void MoveRoot(Transform& root, Scene& scene);

 private:
  // One kind of update, and the components that get it: enabled ones, in order of creation. Disabled ones cost nothing.
  class UpdateList {
   public:
    using Callback = void (Component::*)();
    UpdateList(std::string_view name, Callback callback, Component::Updates Component::* state)
        : _name(name), _callback(callback), _state(state) {}

    void Add(Component& component);  // one that was just enabled
    void Run();
    void DropWhoIsOff();

   private:
    std::size_t TakeInReturned(std::size_t next);

    std::string_view _name;
    Callback _callback;
    Component::Updates Component::* _state;
    std::vector<Component*> _components;
    std::vector<Component*> _returned;  // enabled again, after younger ones were listed
  };

  void Wake(Component& component);
  void TurnOff(Component& component);
  void SpreadActivity(GameObject& object, bool isActive);
  void DestroyTree(GameObject& object);
  void Finish(Component& component);
  void Bury();
  void Unload(Scene& scene);

  std::unique_ptr<Scene> _active, _kept, _aside;
  std::string _dueScene;
  Scenes::Loaded _dueDone;
  bool _isLoadDue = false;

  int _holds = 0;
  std::vector<Ref<Component>> _held;      // made while waking was held back
  std::vector<Ref<Component>> _starting;  // enabled since the last starts
  std::vector<Ref<Component>> _changed;   // components of objects that are being switched on or off
  std::uint64_t _lastNumber = 0;
  UpdateList _fixedUpdates{"fixed update", &Component::FixedUpdate, &Component::_fixedUpdate};
  UpdateList _updates{"update", &Component::Update, &Component::_update};
  UpdateList _lateUpdates{"late update", &Component::LateUpdate, &Component::_lateUpdate};

  std::vector<Ref<GameObject>> _doomedObjects;
  std::vector<Ref<Component>> _doomedComponents;
  std::vector<GameObject*> _deadObjects;  // all their callbacks have run; freed next
  std::vector<std::unique_ptr<Component>> _deadComponents;
  std::vector<Siblings*> _bereaved;  // lists of living siblings that contain dead ones
};

}  // namespace engine
