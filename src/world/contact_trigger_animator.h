// Plays one of two motions when a moving body runs into the object, or through it: grass bends in the direction in
// which it is pushed.
#pragma once

#include <string>

#include "engine/animation/animator.h"
#include "engine/physics/contact.h"
#include "world/bodies/touch_list.h"

namespace world {

class BodyStateModel;

class ContactTriggerAnimator final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using C = ContactTriggerAnimator;
    return engine::FieldList(Field("animator", &C::_animator), Field("left", &C::_leftTrigger),
                             Field("right", &C::_rightTrigger), Field("cooldown", &C::_cooldown),
                             Field("direction", &C::_direction));
  }

  void Awake() override;
  void OnContactEnter(const engine::Contact& contact) override { OnTouched(contact.other, contact.id); }
  void OnContactExit(const engine::Contact& contact) override { _touching.Remove(contact.id); }
  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 private:
  void OnTouched(const engine::Collider& other, std::uint64_t touch);
  void Trigger(bool isToTheRight);

  engine::Ref<engine::Animator> _animator;  // by default the one on this object
  std::string _leftTrigger = "left";        // for bodies that come from the right
  std::string _rightTrigger = "right";
  float _cooldown = 0.3f;
  engine::Ref<engine::Transform> _direction;  // if it is mirrored, left and right are swapped; itself by default
  TouchList<BodyStateModel> _touching;
  double _readyAt = 0;
};

}  // namespace world
