/*
 * Tracks which visitors overlap the zone's box and, while the zone is enabled, enters it into
 * their registries. A visitor with several colliders counts once, from its first collider to its
 * last.
 */
#include "world/deeds/state_zone.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/physics/collider.h"
#include "world/deeds/priority_registry.h"
#include "world/hits/hit_kind_filter.h"

namespace world {

REGISTER_COMPONENT(StateZone);

void StateZone::Awake() {
  foundation::ZerrelExtensions::FromComponent<HitKindFilter>(*this);  // accepts none, so shots fly through
  auto& box = Get<engine::BoxCollider>();
  // Taken from the box before the subscription below starts to shrink that box.
  if (Area.Value() == engine::Rect()) Area.Set(engine::Rect::Around(box.Offset(), box.Size()));
  Area.Subscribe(*this, [&box](const engine::Rect& area) {
    constexpr engine::Vec2 Rim{0.04f, 0.04f};  // a character on top of a cell is not in it
    // A cell of 1 by 1 gets a box of 0.96, which leaves 0.02 free on each side.
    box.SetSize(area.Size() - Rim);
    box.SetOffset(area.Centre());
  });
  Enabled.Changes().Subscribe(*this, [this] {
    // A copy, because changing a registry notifies its listeners, and the list of contacts may
    // change meanwhile.
    const auto contacts = _contacts;
    for (const Contact& contact : contacts) {
      if (Enabled.Value()) {
        contact.visitor->Insert(*this);
      } else {
        contact.visitor->Remove(*this);
      }
    }
  });
}

engine::Stream<engine::Unit> StateZone::ObserveExit(Visitor visitor) const {
  // A null visitor means that every exit is reported.
  return _exited.Where([visitor](const Visitor& gone) { return !visitor || gone == visitor; }).AsUnit();
}

void StateZone::OnTriggerEnter(engine::Collider& other) {
  const auto visitor = foundation::ZerrelExtensions::ForComponentGameObject<PriorityRegistry>(other);
  if (!visitor) return;
  const auto contact = std::ranges::find(_contacts, visitor, &Contact::visitor);
  if (contact != _contacts.end()) {
    contact->colliders.insert(&other);
    return;
  }
  // Noted even while the zone is disabled, so that enabling it later reaches visitors who are
  // already inside.
  _contacts.push_back({visitor, {&other}});
  if (Enabled.Value()) visitor->Insert(*this);
}

// Also called when the zone or its visitor is disabled or destroyed.
void StateZone::OnTriggerExit(engine::Collider& other) {
  const auto contact = std::ranges::find_if(_contacts, [&](const Contact& c) { return c.colliders.contains(&other); });
  if (contact == _contacts.end()) return;
  contact->colliders.erase(&other);
  if (!contact->colliders.empty()) return;
  // Copied first, since erasing destroys the contact. Listeners to the exit run when the contact
  // is gone but before the registry drops the zone.
  const Visitor visitor = contact->visitor;
  _contacts.erase(contact);
  _exited.Publish(visitor);
  visitor->Remove(*this);
}

}  // namespace world
