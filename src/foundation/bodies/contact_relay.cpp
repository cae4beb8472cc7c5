/*
 * Leads solid contacts and triggers into the same two handlers, which update the list of touching
 * colliders before they publish. FixedUpdate then publishes Staying for the colliders on that
 * list.
 */
#include "foundation/bodies/contact_relay.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/physics/contact.h"

namespace foundation {

REGISTER_COMPONENT(ContactRelay);

void ContactRelay::OnContactEnter(const engine::Contact& contact) { OnTriggerEnter(contact.other); }
void ContactRelay::OnContactExit(const engine::Contact& contact) { OnTriggerExit(contact.other); }

void ContactRelay::OnTriggerEnter(engine::Collider& other) {
  _touching.push_back(&other);
  Entered.Publish(&other);
}

void ContactRelay::OnTriggerExit(engine::Collider& other) {
  std::erase(_touching, &other);
  Exited.Publish(&other);
}

void ContactRelay::FixedUpdate() {
  // The copy keeps the loop valid while handlers change _touching, and the search skips colliders
  // that have left since.
  const auto touching = _touching;  // subscribers may remove some
  for (auto* const other : touching) {
    if (std::ranges::find(_touching, other) != _touching.end()) Staying.Publish(other);
  }
}

}  // namespace foundation
