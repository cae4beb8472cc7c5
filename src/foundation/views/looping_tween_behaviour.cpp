/*
 * Play kills the running tween, asks the subclass for one cycle through CreateTween and loops it
 * without end. ShakeTween builds its cycle around the rest position stored in Awake, so Awake must
 * run before the first Play.
 */
#include "foundation/views/looping_tween_behaviour.h"

#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/tween/transform_tweens.h"

namespace foundation {

using namespace engine;

REGISTER_COMPONENT(ShakeTween);

void LoopingTweenBehaviour::Start() {
  if (_playsOnStart) Play();
}

void LoopingTweenBehaviour::OnDisable() { Kill(_tween); }

void LoopingTweenBehaviour::Play() {
  Kill(_tween);
  auto& tween = CreateTween().SetLoops(-1).SetRealTime(_isRealTime);
  _tween = tween;
  if (_startsAnywhere) tween.JumpTo(Random::Range(0.f, tween.Duration()));
}

void ShakeTween::Restart(const ShakeSettings& settings) {
  static_cast<ShakeSettings&>(*this) = settings;
  Play();
}

void ShakeTween::Awake() { _rest = GetTransform().LocalPosition(); }

Tween& ShakeTween::CreateTween() {
  // Drawn once per Play, so all loops of one run share the same size and length.
  const float amplitude = IsRandom ? Random::Range(AmplitudeRange.x, AmplitudeRange.y) : Amplitude;
  const float duration = IsRandom ? Random::Range(DurationRange.x, DurationRange.y) : Duration;
  // Half the amplitude lies on each side of rest, and chance picks the starting end: amplitude 1
  // swings between -0.5 and 0.5.
  const float side = Random::Range(0, 2) == 0 ? 0.5f : -0.5f;
  const Vec3 way = (IsVertical ? Vec3(0, 1, 0) : Vec3(1, 0, 0)) * (amplitude * side);

  auto& transform = GetTransform();
  // The sequence ends at this same point, so a new loop begins without a jump.
  transform.SetLocalPosition(_rest + way);
  return NewSequence(transform)
      .Append(LocalMoveTo(transform, _rest - way, duration / 2).SetEase(Ease::InOutSine))
      .Append(LocalMoveTo(transform, _rest + way, duration / 2).SetEase(Ease::InOutSine));
}

}  // namespace foundation
