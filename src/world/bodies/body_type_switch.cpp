/*
 * Lists the contacts with blocks of ground and checks in each physics step whether the body has
 * kept still on one of them for half a second. Then it switches once and for good: the body
 * becomes kinematic, further contacts are ignored, and the object waits only for that block to go.
 */
#include "world/bodies/body_type_switch.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/physics/collider.h"
#include "world/bodies/falling_remains.h"
#include "world/placing/cell_block_model.h"

namespace world {

using engine::Clock;

REGISTER_COMPONENT(BodyTypeSwitch);

void BodyTypeSwitch::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
}

void BodyTypeSwitch::OnContactEnter(const engine::Contact& contact) {
  if (_isSwitched || !_supportLayers.Has(contact.other.GetObject().Layer())) return;
  const auto block = foundation::ZerrelExtensions::ForComponentGameObject<CellBlockModel>(contact.other);
  // A block may be listed several times, once per contact; each entry leaves by its own contact
  // id.
  if (block) _contacts.push_back({block, contact.id, Clock::GameTime()});
}

void BodyTypeSwitch::OnContactExit(const engine::Contact& contact) {
  std::erase_if(_contacts, [&](const SupportContact& support) { return support.id == contact.id; });
}

void BodyTypeSwitch::FixedUpdate() {
  if (_isSwitched) return;
  // Only vertical motion counts, so a body that slides slowly sideways is also regarded as lying
  // still.
  const bool isMoving = std::abs(_body->Velocity().y) > 0.01f;
  for (SupportContact& support : _contacts) {
    if (isMoving) {
      // Moving restarts the wait for every contact, and a new contact starts its own: one made at
      // 10.3 seconds can switch the body at 10.8 at the earliest.
      support.lastMoved = Clock::GameTime();
    } else if (Clock::GameTime() - support.lastMoved >= 0.5) {
      return SwitchOn(*support.block);
    }
  }
}

void BodyTypeSwitch::SwitchOn(CellBlockModel& block) {
  _isSwitched = true;
  _body->SetType(engine::BodyType::Kinematic);
  _body->SetVelocity({});  // nothing else would stop a slow slide
  _body->SetAngularVelocity(0);
  block.IsPastStanding.Subscribe(*this, [this](bool isGoing) {
    if (!isGoing) return;
    // The remains must take over the children before the object is destroyed, or they would vanish
    // with it.
    if (auto* const remains = GetObject().Find<FallingRemains>()) remains->Leave();
    GetObject().Destroy();
  });
}

}  // namespace world
