/*
 * Fires pooled projectiles at a steady period until the mechanic is depleted or disabled. Awake
 * prepares the pool and the timings, then OnInitialized reads the parameters and starts FireAsync,
 * which repeats the cycle of animation, sound and shot. Hits dealt by contact set a pause of one
 * second. Fire keeps each projectile in a list until it finishes, so that OnDisable can end those
 * still in flight.
 */
#include "world/mechanics/periodic_shooter_mechanic.h"

#include <algorithm>

#include "app/pools/pool_runner.h"
#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "world/mechanics/param_ranges.h"
#include "world/placing/cell_block_model.h"

namespace world {

using app::SoundId;
using foundation::FloatParamDefinition;
using foundation::TileOrientation;

REGISTER_ASSET(ShooterDefinition);
REGISTER_COMPONENT(PeriodicShooterMechanic);

void PeriodicShooterMechanic::Awake() {
  const auto receiver = foundation::ZerrelExtensions::FromComponent<HitReceiverModel>(*this);
  Model().BindTriggered(*this, receiver->IsDepleted);
  _pool = _poolSettings->GetRunner().GetPool<Projectile>();
  _cycleDuration = std::max(0.f, _cycleDuration);
  // Keeps the lead within the cycle, so the wait of _cycleDuration - _fireLead is never negative.
  // The cycle has to be limited first.
  _fireLead = engine::Clamp(_fireLead, 0.f, _cycleDuration);
  if (_contactDealer) _contactDealer->HitCallback.Subscribe(*this, [this] { OnHit(); });
}

void PeriodicShooterMechanic::OnInitialized() {
  // Rounded up so that a period can hold a whole cycle: a cycle of 1.2 s gives a least and default
  // period of 2 s.
  const float shortest = std::ceil(_cycleDuration);
  const auto& period = AddParamDefinition<FloatParamDefinition>(
      "period", foundation::ParamFormat::FloatToInvariant(shortest), FloatRange(shortest, 10));
  const auto& delay = AddParamDefinition<FloatParamDefinition>("delay", "0", FloatRange(0, 10));
  const auto& isRandom = AddParamDefinition<foundation::BoolParamDefinition>(
      "randomStart", foundation::ParamFormat::ToInvariant(false), foundation::ParamSet{foundation::EditorKind::Toggle});

  Orientation.Subscribe(*this, [this](const TileOrientation& now) { now.Apply(GetTransform()); });
  Model().IsTriggered.Subscribe(*this, [this](bool isDepleted) {
    if (isDepleted) Deactivate();
  });
  // Period and start are read once, so later changes to the parameters do not reach the running
  // loop. A random start lies within one period and replaces the delay.
  const float seconds = period.Value.Value();
  Run(FireAsync(_firing, seconds, isRandom.Value.Value() ? engine::Random::Range(0.f, seconds) : delay.Value.Value()));
}

// The loop has no exit of its own; OnDisable clears _firing, the scope it was started with. With
// an animator, a period of 3, a cycle of 1 and a lead of 0.25, the animation starts at 0, the
// sound at 0.75 and the shot at 1, and the next cycle follows at 3.
engine::Task<> PeriodicShooterMechanic::FireAsync(engine::Scope& /*firing*/, float period, float startDelay) {
  co_await engine::Seconds(startDelay);
  while (true) {
    co_await engine::Until([this] { return IsReady(); });
    if (_animator) {
      _animator->SetTrigger(FireTrigger);
      co_await engine::Seconds(_cycleDuration - _fireLead);
    }
    Play(SoundId::Shot);
    if (_animator) co_await engine::Seconds(_fireLead);
    // Asked again because the state may have changed during the waits; the shot is then dropped,
    // but the rest of the period still passes.
    if (IsReady()) Fire();
    co_await engine::Seconds(std::max(0.f, period - _cycleDuration));
  }
}

void PeriodicShooterMechanic::Fire() {
  Projectile& shot = _pool.Spawn();
  _projectiles.push_back(shot);
  // The pool may hand out the same projectile again, so without Take(1) old subscriptions would
  // pile up on it.
  shot.Finished.Take(1).Subscribe(*this, [this](Projectile* gone) { std::erase(_projectiles, engine::Ref(gone)); });
  shot.GetTransform().SetPosition(_muzzle->Position());
  shot.GetTransform().SetRotation(_muzzle->Rotation());
  shot.Launch(0, Aim() * GetDefinitionAs<ShooterDefinition>().ProjectileSpeed);
}

engine::Vec2 PeriodicShooterMechanic::Aim() const {
  // The angle is applied before the orientation, so the aim turns together with the tile.
  return Orientation.Value().TransformPoint(engine::Vec2(1, 0).Rotated(_angle));
}

void PeriodicShooterMechanic::OnHit() {
  if (_animator) _animator->SetTrigger(HitTrigger);
  Play(SoundId::Hit);
  _isHitPaused = true;
  // Drops the timer of an earlier hit, so the pause lasts one second from the latest: hits at 0
  // and 0.6 s end it at 1.6 s, not at 1.
  _hitPause.Clear();
  engine::Timer(1).Subscribe(_hitPause, [this] { _isHitPaused = false; });
}

// Leaves the projectiles in flight alone; only OnDisable finishes them.
void PeriodicShooterMechanic::Deactivate() {
  Model().IsActive.Set(false);
  if (_contactDealer) _contactDealer->SetEnabled(false);
  for (const auto& part : _disabledOnDeactivate) part->SetEnabled(false);
  Play(SoundId::Defeat);
  if (_animator) _animator->SetTrigger(DeactivateTrigger);
}

void PeriodicShooterMechanic::OnDisable() {
  // Comes first, so that no new shot joins the list while it is being emptied.
  _firing.Clear();
  for (const auto& shot : std::vector(_projectiles)) {  // each one removes itself from the list
    if (shot) shot->Finish();
  }
  _projectiles.clear();
}

void PeriodicShooterMechanic::Play(SoundId sound) const {
  if (_sounds) _sounds->Events.PlayId.Publish(sound);
}

}  // namespace world
