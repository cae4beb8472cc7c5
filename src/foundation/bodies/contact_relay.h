// Tells others what touches this object, for parts whose owner sits elsewhere: the plate of a button, a sensor on an
// arm. Triggers and bodies count alike.
//
//   _plate->Entered.Subscribe(*this, [this] { SwitchOn(); });
#pragma once

#include <vector>

#include "engine/objects/component.h"
#include "engine/streams/subject.h"

namespace foundation {

class ContactRelay final : public engine::Component {
 public:
  engine::Subject<engine::Collider*> Entered;  // with the other's collider
  engine::Subject<engine::Collider*> Staying;  // in each physics step from then on
  engine::Subject<engine::Collider*> Exited;

  void OnContactEnter(const engine::Contact& contact) override;
  void OnContactExit(const engine::Contact& contact) override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;
  void FixedUpdate() override;

 private:
  std::vector<engine::Collider*> _touching;  // each has its exit before it goes
};

}  // namespace foundation
