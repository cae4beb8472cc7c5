// An area in which the character can do something. Who touches it is told about the zone while it is enabled, and uses
// it through its command. Beside it stands a BoxCollider, which is a trigger.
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
  bool IsAutomatic = false;              // used as soon as somebody stands in it; shows nothing
  bool IsInPassing = false;              // used in the middle of a jump, too
  engine::Ref<engine::Transform> Stand;  // where one goes to use it; absent: anywhere in it
  bool TurnsVisitor = false;             // who uses it looks
  bool FacesRight = true;                // there
  engine::Property<bool> Enabled;        // its owner switches it
  engine::Property<engine::Rect> Area;   // about the object's place; at first that of the collider
  engine::Command<> Command{Enabled};

  bool IsActive() const { return !IsAutomatic && Enabled.Value(); }  // waits for the player to use it
  // What the character shows of the zone: 100 or 101, by its kind, or 0.
  int GetStateCode() const { return IsActive() ? GetStateCode(_kind) : 0; }
  static int GetStateCode(int kind) { return kind == 1 ? 100 : kind == 2 ? 101 : 0; }

  bool HasVisitors() const { return !_contacts.empty(); }

  using Visitor = std::shared_ptr<PriorityRegistry>;
  // When this visitor, or with null any, has left with all of its colliders.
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
  std::vector<Contact> _contacts;  // in the order in which they came
  engine::Subject<Visitor> _exited;
};

}  // namespace world
