// Fires shots in a fixed direction, again and again. Running into it makes it pause for a moment; once it has taken
// enough hits it stops for good.
#pragma once

#include <vector>

#include "app/sound/audio_service.h"
#include "engine/animation/animator.h"
#include "engine/streams/task.h"
#include "world/hits/hit_dealers.h"
#include "world/hits/projectile.h"
#include "world/world_mechanic.h"

namespace app {
class PoolSettings;
}

namespace world {

class ShooterDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(app::WorldObjectDefinition::Fields(),
                             engine::Field("projectileSpeed", &ShooterDefinition::ProjectileSpeed));
  }

  float ProjectileSpeed = 5;
};

class PeriodicShooterMechanic final : public WorldMechanic {
 public:
  // Triggers of its animator.
  static constexpr const char* FireTrigger = "fire";
  static constexpr const char* HitTrigger = "hit";
  static constexpr const char* DeactivateTrigger = "deactivate";

  static auto Fields() {
    using engine::Field;
    using P = PeriodicShooterMechanic;
    return engine::FieldList(WorldMechanic::Fields(), Field("muzzle", &P::_muzzle), Field("angle", &P::_angle),
                             Field("dealer", &P::_contactDealer), Field("parts", &P::_disabledOnDeactivate),
                             Field("animator", &P::_animator), Field("cycleDuration", &P::_cycleDuration),
                             Field("fireLead", &P::_fireLead), Field("shots", &P::_poolSettings),
                             Field("sounds", &P::_sounds));
  }

  void Awake() override;
  void OnDisable() override;
  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 private:
  void OnInitialized() override;
  engine::Task<> FireAsync(engine::Scope& firing, float period, float startDelay);
  bool IsReady() { return Model().IsActive.Value() && !_isHitPaused; }
  void Fire();
  engine::Vec2 Aim() const;
  void OnHit();
  void Deactivate();
  void Play(app::SoundId sound) const;

  engine::Ref<engine::Transform> _muzzle;
  float _angle = 0;                              // of its shots, in degrees, before the object's rotation
  engine::Ref<ContactHitDealer> _contactDealer;  // may be absent, like the two below
  engine::Ref<engine::Animator> _animator;
  engine::Ref<app::AudioService> _sounds;
  std::vector<engine::Ref<engine::Component>> _disabledOnDeactivate;
  float _cycleDuration = 0;  // seconds from the start of the motion to its end
  float _fireLead = 0;       // how long before the end the shot is heard
  engine::Ref<app::PoolSettings> _poolSettings;

  ProjectilePool _pool;
  std::vector<engine::Ref<Projectile>> _projectiles;  // in flight
  bool _isHitPaused = false;
  engine::Scope _hitPause{*this};
  engine::Scope _firing{*this};
};

}  // namespace world
