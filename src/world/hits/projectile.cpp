/*
 * Carries a pooled shot through its flight. OnSpawned undoes what the last burst left behind,
 * Launch sets the kind and the velocity, and a touched object that does not let the kind through
 * gets a hit and ends the flight in Burst. Finish follows at once without an animator, otherwise
 * after _hitDuration.
 */
#include "world/hits/projectile.h"

#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "world/hits/hit_kind_filter.h"
#include "world/hits/hit_receiver.h"

namespace world {

using foundation::ZerrelExtensions;

REGISTER_COMPONENT(Projectile);

void Projectile::Awake() {
  if (!_body) _body = Get<engine::Rigidbody>();
  if (!_collider) _collider = Get<engine::Collider>();
  if (!_animator) _animator = GetObject().FindInChildren<engine::Animator>(true);
}

void Projectile::OnSpawned() {
  _collider->SetEnabled(true);
  SetVisualActive(true);
  if (_animator) _animator->SetBool(HitParameter, false);
}

void Projectile::SetVisualActive(bool isActive) {
  if (_animator) _animator->GetObject().SetActive(isActive);
}

void Projectile::Launch(int kind, engine::Vec2 velocity) {
  _kind = kind;
  SetVelocity(velocity);
}

void Projectile::SetVelocity(engine::Vec2 velocity) {
  _body->SetVelocity(velocity);
  const bool isFlying = velocity.SquaredLength() > 0;
  // The angle is measured from straight up; a shot at rest has no direction and gets 0.
  GetTransform().SetRotation(isFlying ? SignedAngle({0, 1}, velocity) + _angleOffset : 0);
}

void Projectile::OnTriggerEnter(engine::Collider& other) {
  if (!IsRunning()) return;
  const auto filter = ZerrelExtensions::ForComponentGameObject<HitKindFilter>(other);
  if (filter && !filter->Accepts(_kind)) return;
  if (const auto receiver = ZerrelExtensions::ForComponentGameObject<HitReceiverModel>(other)) {
    receiver->Hits.Execute({HitKind::Projectile});
  }
  Burst();
}

void Projectile::Burst() {
  // Off before the burst, so that the shot cannot hit anything else while it is still visible.
  _collider->SetEnabled(false);
  SetVelocity({});
  if (!_animator) return Finish();
  _animator->SetBool(HitParameter, true);
  engine::Timer(_hitDuration).Subscribe(WhileSpawned(), [this] {
    SetVisualActive(false);
    Finish();
  });
}

void Projectile::Finish() {
  Finished.Publish(this);
  Despawn();
}

}  // namespace world
