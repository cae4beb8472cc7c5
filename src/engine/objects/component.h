// The behaviour and looks of a game object are the sum of its components. The frame loop calls them (stage.h says
// when); each also owns what it subscribes to or starts, so that all of it ends with the component.
//
//   class Lamp : public Component {
//    public:
//     static auto Fields() { return FieldList(Field("radius", &Lamp::_radius)); }  // read from scenes, copied
//     void Construct(LightRegistry& lights) { _lights = &lights; }                 // injected by the container
//     void Update() override { ... }
//    private:
//     float _radius = 2;
//     LightRegistry* _lights = nullptr;
//   };
//
//   REGISTER_COMPONENT(Lamp);  // in lamp.cpp; needed for Fields, for Construct and for use in files
//
// Create streams and commands in the constructor: others may use a component before it wakes.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "engine/objects/object.h"
#include "engine/streams/owner.h"

namespace engine {

class Collider;
class GameObject;
class Transform;
struct Contact;

class Component : public Object, public Owner {
 public:
  GameObject& GetObject() const { return *_object; }
  Transform& GetTransform() const;
  const std::string& Name() const;  // of its object

  bool IsEnabled() const { return _isEnabled; }
  void SetEnabled(bool isEnabled);
  bool IsRunning() const;  // enabled, awake, and its object active in the hierarchy

  void Destroy();  // alive until the end of the frame
  bool IsDoomed() const { return _isDoomed; }

  // Lookups on the same object, as in GameObject.
  template <class T>
  T* Find() const;
  template <class T>
  T& Get() const;

  // For the container, which calls Construct only once: true the first time.
  bool MarkConstructed() { return !std::exchange(_isConstructed, true); }
  // Inside a catch block: logs the exception, once per component. For errors that would recur in each frame.
  void ReportOnce(std::string_view what);
  // Makes another component of this type, for copying an unregistered one. Null if the type has Fields or no default
  // constructor.
  std::unique_ptr<Component> MakeAnother() const;

  // --- Called by the engine. Exceptions are logged, and the frame goes on.

  virtual void Awake() {}  // once, inside the call that creates or first activates the object
  virtual void OnEnable() {}
  virtual void Start() {}  // once, before the first update
  virtual void FixedUpdate();
  virtual void Update();
  virtual void LateUpdate();
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // only if it woke; references to it are still valid

  // Touches of this object's colliders, and of those whose body is on this object. Also called while disabled.
  virtual void OnContactEnter(const Contact&) {}
  virtual void OnContactExit(const Contact&) {}
  virtual void OnTriggerEnter(Collider& /*other*/) {}
  virtual void OnTriggerExit(Collider& /*other*/) {}

 private:
  friend class GameObject;
  friend class ObjectWorld;

  GameObject* _object = nullptr;
  Component* (*_makeAnother)() = nullptr;
  bool _isConstructed = false;
  bool _isReported = false;
  bool _isEnabled = true;
  bool _isAwake = false;
  bool _isOn = false;  // between OnEnable and OnDisable
  bool _hasStarted = false;
  bool _isDoomed = false;
  bool _isEnding = false;  // can no longer be switched on
  // The base versions set None, so that only components that override an update are called again.
  enum class Updates : std::uint8_t { None, Unlisted, Listed };
  Updates _fixedUpdate = Updates::Unlisted, _update = Updates::Unlisted, _lateUpdate = Updates::Unlisted;
  std::uint64_t _number = 0;  // in order of creation
};

}  // namespace engine

// None of the three is of much use without the others.
#include "engine/objects/game_object.h"
#include "engine/objects/transform.h"

namespace engine {

template <class T>
T* Component::Find() const {
  return _object->Find<T>();
}

template <class T>
T& Component::Get() const {
  return _object->Get<T>();
}

}  // namespace engine
