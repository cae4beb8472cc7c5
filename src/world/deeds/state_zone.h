// An area in which the character can do something. A character that touches the zone while it is enabled finds it in
// its PriorityRegistry, and uses it through its command. The object also needs a BoxCollider, which is a trigger.
//
//   _zone = Find<StateZone>();
//   _zone->Command.Subscribe(*this, [this] { Open(); });
//   _zone->Enabled.Set(true);
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "engine/base/enum_names.h"
#include "engine/data/fields.h"
#include "engine/streams/command.h"
#include "engine/streams/subject.h"

#include "engine/objects/component.h"

namespace world {

class PriorityRegistry;

class StateZone final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("priority", &StateZone::Priority), Field("automatic", &StateZone::IsAutomatic),
                             Field("inPassing", &StateZone::IsInPassing), Field("kind", &StateZone::_kind),
                             Field("stand", &StateZone::Stand), Field("turns", &StateZone::TurnsVisitor),
                             Field("facesRight", &StateZone::FacesRight));
  }

  int Priority = 2;                      // of several zones, the one with the highest is used
  bool IsAutomatic = false;              // used as soon as a character stands in it, without a hint
  bool IsInPassing = false;              // can also be used in the middle of a jump
  engine::Ref<engine::Transform> Stand;  // where to stand when using it; absent: anywhere in it
  bool TurnsVisitor = false;             // turns its user to face right or left
  bool FacesRight = true;                // otherwise left
  engine::Property<bool> Enabled;        // set by its owner
  engine::Property<engine::Rect> Area;   // relative to the object; initially that of the collider
  engine::Command<> Command{Enabled};

  bool IsActive() const { return !IsAutomatic && Enabled.Value(); }  // waits for the player to use it
  // What the character shows for the zone: 100 or 101, depending on its kind, or 0.
  int GetStateCode() const { return IsActive() ? GetStateCode(_kind) : 0; }
  static int GetStateCode(int kind) { return kind == 1 ? 100 : kind == 2 ? 101 : 0; }

  bool HasVisitors() const { return !_contacts.empty(); }

  using Visitor = std::shared_ptr<PriorityRegistry>;
  // When this visitor, or any if null, has left with all of its colliders.
  engine::Stream<engine::Unit> ObserveExit(Visitor visitor = nullptr) const;

  void Awake() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 private:
  struct Contact {
    Visitor visitor;
    std::set<engine::Collider*> colliders;
  };

  int _kind = 0;
  std::vector<Contact> _contacts;  // in the order in which they arrived
  engine::Subject<Visitor> _exited;
};

}  // namespace world
