// A shot: it flies from where it is launched, hits the first thing that stops its kind, and returns to its pool.
//
//   ProjectilePool shots = _shots->GetRunner().GetPool<Projectile>();
//   Projectile& shot = shots.Spawn();
//   shot.GetTransform().SetPosition(muzzle);
//   shot.Finished.Take(1).Subscribe(*this, [this](Projectile* shot) { ... });
//   shot.Launch(0, {5, 0});
#pragma once

#include "app/pools/generic_pool.h"
#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/subject.h"

namespace world {

class Projectile final : public app::PooledObject {
 public:
  static constexpr const char* HitParameter = "hit";  // of its animator, true while it bursts

  static auto Fields() {
    using engine::Field;
    using P = Projectile;
    return engine::FieldList(Field("body", &P::_body), Field("collider", &P::_collider),
                             Field("animator", &P::_animator), Field("angleOffset", &P::_angleOffset),
                             Field("hitDuration", &P::_hitDuration));
  }

  engine::Subject<Projectile*> Finished;  // at the end of each flight, before it returns to the pool

  // `kind` is one of those in HitKindFilter.
  void Launch(int kind, engine::Vec2 velocity);
  void SetVelocity(engine::Vec2 velocity);  // and turns that way
  void Finish();

  void Awake() override;
  void OnTriggerEnter(engine::Collider& other) override;

 private:
  void OnSpawned() override;
  void Burst();
  void SetVisualActive(bool isActive);

  // By default the ones on this object, and the first animator among its children.
  engine::Ref<engine::Rigidbody> _body;
  engine::Ref<engine::Collider> _collider;
  engine::Ref<engine::Animator> _animator;

  float _angleOffset = 0;  // 0 for a picture that points up
  float _hitDuration = 0.1f;
  int _kind = 0;
};

using ProjectilePool = app::GenericPool<Projectile>;

}  // namespace world
