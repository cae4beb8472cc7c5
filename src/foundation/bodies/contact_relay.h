// Tells others what touches this object, for parts whose owner sits elsewhere: the plate of a button, a sensor on an
// arm. Triggers and bodies count alike.
//
//   _plate->Entered.Subscribe(*this, [this] { SwitchOn(); });
#pragma once

#include "engine/objects/component.h"
#include "engine/streams/subject.h"

namespace foundation {

class ContactRelay final : public engine::Component {
 public:
  engine::Subject<engine::Collider*> Entered;  // with the other's collider
  engine::Subject<engine::Collider*> Exited;

  void OnContactEnter(const engine::Contact& contact) override;
  void OnContactExit(const engine::Contact& contact) override;
  void OnTriggerEnter(engine::Collider& other) override { Entered.Publish(&other); }
  void OnTriggerExit(engine::Collider& other) override { Exited.Publish(&other); }
};

}  // namespace foundation
