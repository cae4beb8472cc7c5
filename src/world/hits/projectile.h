// A shot: it flies from where it is launched, hits the first thing that stops its kind, and goes back to its pool.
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

  engine::Subject<Projectile*> Finished;  // each time that it ends its flight, before it is back in the pool

  // `kind` is one of HitKindFilter's.
  void Launch(int kind, engine::Vec2 velocity);
  void SetVelocity(engine::Vec2 velocity);  // and looks there
  void Finish();

  void Awake() override;
  void OnTriggerEnter(engine::Collider& other) override;

 private:
  void OnSpawned() override;
  void Burst();
  void SetVisualActive(bool isActive);

  // Those beside it, and the first animator below it, unless a file names others.
  engine::Ref<engine::Rigidbody> _body;
  engine::Ref<engine::Collider> _collider;
  engine::Ref<engine::Animator> _animator;

  float _angleOffset = 0;  // 0 for a picture that looks up
  float _hitDuration = 0.1f;
  int _kind = 0;
};

using ProjectilePool = app::GenericPool<Projectile>;

}  // namespace world
