/*
 * Contacts and triggers both lead to OnTouched, which reacts only to the first touch of a visitor,
 * picks a side from its horizontal speed and fires the animator trigger unless the cooldown is
 * running.
 */
#include "world/contact_trigger_animator.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "world/bodies/body_state_model.h"

namespace world {

using engine::Clock;

REGISTER_COMPONENT(ContactTriggerAnimator);

void ContactTriggerAnimator::Awake() {
  if (!_animator) _animator = Get<engine::Animator>();
}

void ContactTriggerAnimator::OnTriggerEnter(engine::Collider& other) { OnTouched(other, other.Id()); }
void ContactTriggerAnimator::OnTriggerExit(engine::Collider& other) { _touching.Remove(other.Id()); }

void ContactTriggerAnimator::OnTouched(const engine::Collider& other, std::uint64_t touch) {
  const auto body = foundation::ZerrelExtensions::ForComponentGameObject<BodyStateModel>(other);
  // The touch is recorded before the speed is checked, so a body that arrives slowly and speeds up
  // while touching plays nothing.
  if (!body || !_touching.Add(body, touch)) return;
  const float speed = other.Body() ? other.Body()->Velocity().x : 0;
  if (std::abs(speed) < 0.1f) return;
  const bool isMirrored = (_direction ? *_direction : GetTransform()).LossyScale().x < 0;
  // Speed 2 against a mirrored object gives left, because the animation is flipped too.
  Trigger((speed > 0) != isMirrored);
}

void ContactTriggerAnimator::Trigger(bool isToTheRight) {
  const double now = Clock::GameTime();
  // Touches during the cooldown are dropped, not postponed.
  if (now < _readyAt) return;
  _readyAt = now + _cooldown;
  _animator->SetTrigger(isToTheRight ? _rightTrigger : _leftTrigger);
}

}  // namespace world
