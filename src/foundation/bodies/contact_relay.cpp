#include "foundation/bodies/contact_relay.h"

#include "engine/assets/component_type.h"
#include "engine/physics/contact.h"

namespace foundation {

REGISTER_COMPONENT(ContactRelay);

void ContactRelay::OnContactEnter(const engine::Contact& contact) { Entered.Publish(&contact.other); }
void ContactRelay::OnContactExit(const engine::Contact& contact) { Exited.Publish(&contact.other); }

}  // namespace foundation
