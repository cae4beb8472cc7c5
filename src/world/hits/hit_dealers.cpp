/*
 * Turns trigger contacts into hits on the HitReceiverModel of what was touched, unless that is
 * depleted. The contact dealer can filter by fall and angle, and hits once per touch; the stomp
 * dealer wants its body above the centre of the collider and adds the height of the fall, for
 * which it records the velocity at each fixed tick.
 */
#include "world/hits/hit_dealers.h"

#include "engine/assets/component_type.h"
#include "foundation/ticks/startup_services.h"

namespace world {
namespace {

// The owner of the collider, if it can still be hit.
std::shared_ptr<HitReceiverModel> FindReceiver(const engine::Collider& collider) {
  auto receiver = foundation::ZerrelExtensions::ForComponentGameObject<HitReceiverModel>(collider);
  return receiver && !receiver->IsDepleted.Value() ? receiver : nullptr;
}

}  // namespace

REGISTER_COMPONENT(ContactHitDealer);
REGISTER_COMPONENT(StompHitDealer);

void ContactHitDealer::Awake() {
  if (!_body) _body = Find<engine::Rigidbody>();
}

void ContactHitDealer::OnTriggerEnter(engine::Collider& other) {
  if (!IsRunning()) return;
  const auto receiver = FindReceiver(other);
  if (!receiver || !PassesFall() || !PassesAngle(other.GetTransform())) return;
  // Comes after the filters: a collider that fails them is not listed, so another one of the same
  // target can still hit.
  if (!_touching.Add(receiver, other.Id())) return;
  receiver->Hits.Execute({_hitKind, 0, _hitValue, [this] { HitCallback.Publish(); }});
}

bool ContactHitDealer::PassesFall() const { return !_isOnlyFalling || _body->Velocity().y < -0.01f; }

bool ContactHitDealer::PassesAngle(const engine::Transform& other) const {
  constexpr float Widest = 30;  // degrees
  // Measured from straight down: a target 0.5 aside and 0.9 below is at about 29 degrees and
  // passes.
  return !_isOnlyBelow || Angle((other.Position() - GetTransform().Position()).XY(), {0, -1}) < Widest;
}

void StompHitDealer::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
  foundation::StartupServices::FixedTick1().SubscribeGuarded(*this, [this] {
    if (_body) _falls.Push(_body->Velocity());
  });
}

void StompHitDealer::OnTriggerEnter(engine::Collider& other) {
  if (_body->GetTransform().Position().y <= other.Bounds().Centre().y) return;
  if (const auto receiver = FindReceiver(other)) {
    receiver->Hits.Execute({HitKind::Stomp, _falls.PushAndFallHeight(_body->Velocity()), _hitValue});
  }
}

}  // namespace world
