/*
 * Takes components through their life, from waking and starts over the rounds of updates to
 * switching off and destruction. A new component enters through Adopt; Wake turns it on, queues
 * its start and lists it for updates, and RunStarts must come before an update round for it to
 * take part. Destruction has two stages: Doom only queues references, then DestroyDoomed runs the
 * last callbacks and Bury frees the memory. Component callbacks may create, switch or destroy
 * things while a list is being worked through, so the loops use swapped-out queues, indexes and
 * references that can expire. A scene load reuses the same paths: it unloads the old roots, builds
 * under a hold and then lets the new components wake.
 */
#include "engine/objects/object_world.h"

#include <fmt/format.h>
#include <malloc.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"

namespace engine {
namespace {

ObjectWorld* theWorld = nullptr;
Scenes::Source source;

// Runs one callback of a component; an error is logged and the frame goes on.
template <class F>
void Guard(const Component& component, std::string_view what, F run) {
  const Running running;
  try {
    run();
  } catch (...) {
    Log::Exception(std::current_exception(),
                   fmt::format("{} of {} on \"{}\"", what, TypeName(typeid(component)), component.Name()));
  }
}

// A load may be requested without a callback, so an empty one is skipped. If the callback throws,
// the error is logged and the scene stays as it is.
void TellLoaded(const Scenes::Loaded& done, bool isLoaded, const std::string& scene) {
  if (!done) return;
  const Running running;
  try {
    done(isLoaded);
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("after the load of scene \"{}\"", scene));
  }
}

}  // namespace

ObjectWorld::ObjectWorld()
    : _active(std::make_unique<Scene>("")),
      _kept(std::make_unique<Scene>("kept")),
      _aside(std::make_unique<Scene>("aside")) {
  // A destructor does not run when its constructor throws, so theWorld keeps pointing to the first
  // world.
  if (theWorld) throw InvalidOperationError("there is already a Stage");
  theWorld = this;
  // Makes malloc merge small blocks when they are freed. Otherwise it walks through all of them whenever a larger block
  // is freed, which is slow when thousands of objects are destroyed.
  mallopt(M_MXFAST, 0);
}

ObjectWorld::~ObjectWorld() {
  // Destroy callbacks may still call Get, so theWorld is cleared only after them.
  DestroyAll();
  theWorld = nullptr;
}

ObjectWorld& ObjectWorld::Get() {
  if (!theWorld) throw InvalidOperationError("game objects need a Stage: create one first");
  return *theWorld;
}

// --- The frame

void ObjectWorld::RunStarts() {
  while (!_starting.empty()) {  // components that a start creates are started too
    // The queue is swapped out first, so a start can append to _starting without disturbing this
    // loop.
    for (auto& ref : std::exchange(_starting, {})) {
      auto* component = ref.Get();
      // The order of the tests matters: a component that is off keeps _hasStarted false, so Wake
      // queues it again later. One that was queued twice, by being turned off and on before its
      // start, passes only once.
      if (!component || !component->_isOn || std::exchange(component->_hasStarted, true)) continue;
      Guard(*component, "start", [&] { component->Start(); });
    }
  }
}

void ObjectWorld::UpdateList::Add(Component& component) {
  // Only Unlisted ones are added. A component turned off and on again between two clean-ups is
  // still Listed and keeps its place, so it is not called twice in a round.
  if (component.*_state != Component::Updates::Unlisted) return;
  component.*_state = Component::Updates::Listed;
  // _components must stay sorted by number. With 1, 3 and 4 listed, 5 can be appended, but 2 has
  // to wait in _returned until Run merges it.
  const bool isYoungest = _components.empty() || _components.back()->_number < component._number;
  (isYoungest ? _components : _returned).push_back(&component);
}

void ObjectWorld::UpdateList::Run() {
  bool isAnyIdle = false;
  // Goes by index and checks the size anew each time, because a callback may append to the list.
  for (std::size_t i = 0;; ++i) {
    if (!_returned.empty()) i = TakeInReturned(i);
    if (i == _components.size()) break;
    auto& component = *_components[i];
    if (component._isOn && component._hasStarted) {  // those created in the meantime wait for their start
      Guard(component, _name, [&] { (component.*_callback)(); });
    }
    // Read after the callback, which may have changed both. Idle ones are removed after the loop,
    // since erasing here would shift the components still to come.
    isAnyIdle |= !component._isOn || component.*_state == Component::Updates::None;
  }
  if (isAnyIdle) DropWhoIsOff();
}

// Inserts components that were enabled again, and returns the new index of the component at `next`. Those inserted
// before it wait for the next round.
std::size_t ObjectWorld::UpdateList::TakeInReturned(std::size_t next) {
  const auto number = [](const Component* component) { return component->_number; };
  // The number of the last component passed marks the position, as indexes shift in the merge; 0
  // is below all numbers. For example, with 3, 4, 6 listed, 3 and 4 passed and 2, 5 returned, the
  // list becomes 2, 3, 4, 5, 6 and the result is 3: 5 still gets this round, 2 the next.
  const auto last = next > 0 ? _components[next - 1]->_number : 0;
  std::ranges::sort(_returned, {}, number);
  const auto count = static_cast<std::ptrdiff_t>(_components.size());
  _components.insert(_components.end(), _returned.begin(), _returned.end());
  _returned.clear();
  std::ranges::inplace_merge(_components, _components.begin() + count, {}, number);
  return static_cast<std::size_t>(std::ranges::upper_bound(_components, last, {}, number) - _components.begin());
}

void ObjectWorld::UpdateList::DropWhoIsOff() {
  const auto isIdle = [this](Component* component) {
    // A state of None is kept, so Add ignores the component from now on. One that is merely off
    // becomes Unlisted and can be listed again.
    if (component->*_state == Component::Updates::None) return true;
    if (component->_isOn) return false;
    component->*_state = Component::Updates::Unlisted;
    return true;
  };
  std::erase_if(_components, isIdle);
  std::erase_if(_returned, isIdle);
}

// --- Waking

void ObjectWorld::Release() {
  if (--_holds > 0) return;
  // Only the end of the outermost hold gets here. The count is already 0, so what an Awake creates
  // wakes at once, before the rest of the held ones.
  for (auto& ref : std::exchange(_held, {})) {
    if (auto* component = ref.Get()) Wake(*component);
  }
}

void ObjectWorld::Adopt(Component& component) {
  // Numbers grow from 1 and give the order of creation by which the update lists are sorted.
  component._number = ++_lastNumber;
  if (_holds > 0) {
    _held.push_back(component);
  } else {
    Wake(component);
  }
}

void ObjectWorld::Wake(Component& component) {
  // Awake may destroy, disable or deactivate things, or enable this component through a nested
  // call, so the conditions are tested again after it. A disabled component gets its Awake all the
  // same, but is not turned on.
  const Ref<Component> ref = component;
  if (component._isEnding || !component._object->_isActive) return;
  if (!component._isAwake) {
    component._isAwake = true;
    Guard(component, "waking", [&] { component.Awake(); });
  }
  if (!ref || component._isOn || !component._isEnabled || !component._object->_isActive) return;
  // The flag and lists are set before OnEnable, so a component that disables itself there is
  // turned off in the normal way.
  component._isOn = true;
  if (!component._hasStarted) _starting.push_back(component);
  for (auto* updates : {&_fixedUpdates, &_updates, &_lateUpdates}) updates->Add(component);
  Guard(component, "enabling", [&] { component.OnEnable(); });
}

void ObjectWorld::TurnOff(Component& component) {
  // Makes repeated calls harmless: OnDisable runs once for each time the component was on. It may
  // remain in the update lists for a while, where Run skips it.
  if (!std::exchange(component._isOn, false)) return;
  Guard(component, "disabling", [&] { component.OnDisable(); });
}

void ObjectWorld::EnabledChanged(Component& component) {
  if (!component._isEnabled) {
    // A component that is not awake yet is left to Release or ActivityChanged; waking it here
    // would bypass a hold.
    TurnOff(component);
  } else if (component._isAwake) {
    Wake(component);
  }
}

void ObjectWorld::ActivityChanged(GameObject& object) {
  auto* parent = object.Parent();
  const bool isActive = object._isActiveSelf && (!parent || parent->_isActive);
  if (object._isActive == isActive) return;

  // Set all flags before any callback runs: callbacks see the whole tree in its new state, and may change it again.
  // Such changes are appended to the same list, so that switching needs no memory of its own.
  const std::size_t first = _changed.size();
  SpreadActivity(object, isActive);
  const std::size_t end = _changed.size();
  for (std::size_t i = first; i < end; ++i) {
    // Copied, because a nested change may make _changed grow and move its elements.
    const Ref<Component> ref = _changed[i];
    auto* component = ref.Get();
    // If a callback has switched the object back, the nested call has already dealt with this
    // component.
    if (!component || component->_object->_isActive != isActive) continue;
    if (isActive) {
      if (_holds > 0 && !component->_isAwake) {
        _held.push_back(ref);
      } else {
        Wake(*component);
      }
    } else {
      TurnOff(*component);
    }
  }
  _changed.resize(first);
}

void ObjectWorld::SpreadActivity(GameObject& object, bool isActive) {
  object._isActive = isActive;
  for (auto& component : object._components) _changed.push_back(*component);
  for (Transform* const child : object._transform->Children()) {
    // A child that is inactive by itself stays so whatever its parents do, and with it everything
    // below.
    if (child->GetObject()._isActiveSelf) SpreadActivity(child->GetObject(), isActive);
  }
}

// --- Destruction

void ObjectWorld::DestroyDoomed() {
  // Callbacks may doom more, so this repeats until both queues are empty.
  while (!_doomedObjects.empty() || !_doomedComponents.empty()) {
    for (auto& ref : std::exchange(_doomedComponents, {})) {
      auto* component = ref.Get();
      if (!component) continue;
      Finish(*component);
      auto& siblings = component->_object->_components;
      const auto place = std::ranges::find(siblings, component, &std::unique_ptr<Component>::get);
      // Only moved aside: the update lists still hold plain pointers to it until Bury.
      _deadComponents.push_back(std::move(*place));
      siblings.erase(place);
    }
    for (auto& ref : std::exchange(_doomedObjects, {})) {
      if (auto* object = ref.Get()) DestroyTree(*object);
    }
  }
  Bury();
}

void ObjectWorld::DestroyTree(GameObject& object) {
  std::vector<GameObject*> tree;
  object.ForTree([&](GameObject& o) {
    o._isDoomed = true;
    tree.push_back(&o);
  });
  // Switch everything off before the first destroy callback: last messages, such as the end of a touch, still find
  // their receivers intact.
  for (auto* o : tree) {
    for (std::size_t i = 0; i < o->_components.size(); ++i) TurnOff(*o->_components[i]);
  }
  for (auto* o : tree) {
    for (std::size_t i = 0; i < o->_components.size(); ++i) Finish(*o->_components[i]);
    o->End();
    o->Forget();
  }
  // Callbacks may have moved objects: destroy those moved into the tree, and remove those moved out of it.
  for (auto* o : tree) {
    for (auto* child : o->_transform->Children()) {
      // This puts it into the queue, and DestroyDoomed takes it in its next round.
      if (!child->GetObject()._isDoomed) child->GetObject().Destroy();
    }
    auto& siblings = o->_transform->Siblings();
    siblings.NoteDeath();
    // Only lists that outlive the tree need cleaning; those of doomed parents go with them.
    if (const auto* parent = o->Parent(); !parent || !parent->_isDoomed) _bereaved.push_back(&siblings);
  }
  _deadObjects.insert(_deadObjects.end(), tree.begin(), tree.end());
}

void ObjectWorld::Finish(Component& component) {
  if (!Object::IsAlive(component.Id())) return;
  // From here on Wake refuses the component, so enabling it in OnDestroy has no effect. One that
  // never woke gets no OnDestroy.
  component._isEnding = component._isDoomed = true;
  TurnOff(component);  // in case a callback has just switched it on again
  if (component._isAwake) Guard(component, "destroying", [&] { component.OnDestroy(); });
  component.End();
  component.Forget();
}

void ObjectWorld::Bury() {
  if (_deadObjects.empty() && _deadComponents.empty()) return;
  // Plain pointers must leave the lists before the memory is freed.
  for (auto* updates : {&_fixedUpdates, &_updates, &_lateUpdates}) updates->DropWhoIsOff();
  for (const auto* siblings : std::exchange(_bereaved, {})) siblings->All();  // drops dead ones before they are freed
  _deadComponents.clear();
  for (auto* object : std::exchange(_deadObjects, {})) delete object;
}

// --- Scenes

void ObjectWorld::RequestLoad(std::string name, Scenes::Loaded done) {
  // Only the latest request is carried out: after "a" and then "b", the callback of "a" gets
  // false.
  if (_isLoadDue && _dueDone) {
    Log::Warning("scene \"{}\" is not loaded: \"{}\" was requested after it", _dueScene, name);
    TellLoaded(std::exchange(_dueDone, nullptr), false, _dueScene);
  }
  _dueScene = std::move(name);
  _dueDone = std::move(done);
  _isLoadDue = true;
}

void ObjectWorld::RunDueLoad(const std::function<void()>& unloaded) {
  // The request is taken out before any callback runs, so a load requested by one of them stays
  // due for the next call.
  if (!std::exchange(_isLoadDue, false)) return;
  const auto name = std::exchange(_dueScene, {});
  const auto done = std::exchange(_dueDone, nullptr);
  bool isLoaded = false;
  try {
    isLoaded = source.exists && source.exists(name);
    if (!isLoaded) Log::Error("there is no scene \"{}\"", name);
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("scene \"{}\"", name));
  }
  if (isLoaded) {
    Unload(*_active);
    unloaded();
    _active = std::make_unique<Scene>(name);
    // Ends with this block, so the new objects wake after the build but before the completion is
    // reported. If the build throws, what it made so far stays and wakes too.
    const HoldWaking hold;
    try {
      source.build(*_active);
    } catch (...) {
      Log::Exception(std::current_exception(), fmt::format("scene \"{}\"", name));
      isLoaded = false;
    }
  }
  TellLoaded(done, isLoaded, name);
}

void ObjectWorld::Unload(Scene& scene) {
  // Destroy callbacks may create new roots here, so one pass may not be enough.
  while (!scene.Roots().empty()) {
    for (auto* root : std::vector(scene.Roots())) root->GetObject().Destroy();
    DestroyDoomed();
  }
}

void ObjectWorld::DestroyAll() {
  Unload(*_active);
  Unload(*_kept);
  Unload(*_aside);
}

void ObjectWorld::SceneChanged(Transform& top, Scene& scene) {
  top.GetObject().ForTree([&](GameObject& object) { object._scene = &scene; });
}

void ObjectWorld::MoveRoot(Transform& root, Scene& scene) {
  root.Siblings().Remove(root);
  SceneChanged(root, scene);
  scene._roots.All().push_back(&root);
}

Scene& Scenes::Active() { return ObjectWorld::Get().ActiveScene(); }

void Scenes::Load(std::string name, Loaded done) { ObjectWorld::Get().RequestLoad(std::move(name), std::move(done)); }

static void Move(GameObject& object, Scene& scene) {
  // A tree belongs to one scene as a whole, so a child cannot leave alone.
  if (object.Parent())
    throw InvalidOperationError(fmt::format("\"{}\" has a parent: only roots can change scenes", object.Name()));
  ObjectWorld::Get().MoveRoot(object.GetTransform(), scene);
}

void Scenes::Keep(GameObject& object) { Move(object, ObjectWorld::Get().KeptScene()); }
void Scenes::MoveToActive(GameObject& object) { Move(object, ObjectWorld::Get().ActiveScene()); }
void Scenes::SetAside(GameObject& object) { Move(object, ObjectWorld::Get().AsideScene()); }

std::vector<Transform*> Scenes::AllRoots() {
  // A copy, with kept roots before active ones; those set aside are left out.
  auto roots = ObjectWorld::Get().KeptScene().Roots();
  const auto& active = Active().Roots();
  roots.insert(roots.end(), active.begin(), active.end());
  return roots;
}

GameObject* Scenes::FindByName(const std::string& name) {
  for (auto* transform : FindAll<Transform>()) {
    if (transform->Name() == name) return &transform->GetObject();
  }
  return nullptr;
}

void Scenes::SetSource(Source newSource) { source = std::move(newSource); }

HoldWaking::HoldWaking() { ObjectWorld::Get().Hold(); }
HoldWaking::~HoldWaking() { ObjectWorld::Get().Release(); }

}  // namespace engine
