// Reports the contacts of this object to another one, such as from the plate of a button or from a sensor on an arm.
// Triggers and solid colliders are treated alike.
//
//   _plate->Entered.Subscribe(*this, [this] { SwitchOn(); });
#pragma once

#include <vector>

#include "engine/objects/component.h"
#include "engine/streams/subject.h"

namespace foundation {

class ContactRelay final : public engine::Component {
 public:
  engine::Subject<engine::Collider*> Entered;  // the other object's collider
  engine::Subject<engine::Collider*> Staying;  // in each physics step after that
  engine::Subject<engine::Collider*> Exited;

  void OnContactEnter(const engine::Contact& contact) override;
  void OnContactExit(const engine::Contact& contact) override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;
  void FixedUpdate() override;

 private:
  std::vector<engine::Collider*> _touching;  // each one exits before it is destroyed
};

}  // namespace foundation
