// Gives an object an endless motion, such as hovering. It stops when the object is deactivated, and restarts only when
// Play is called.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/tween/tween.h"

namespace foundation {

class LoopingTweenBehaviour : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("realTime", &LoopingTweenBehaviour::_isRealTime),
                             Field("playOnStart", &LoopingTweenBehaviour::_playsOnStart),
                             Field("randomStart", &LoopingTweenBehaviour::_startsAnywhere));
  }

  void Play();

  void Start() override;
  void OnDisable() override;

 protected:
  virtual engine::Tween& CreateTween() = 0;  // one cycle

 private:
  bool _isRealTime = false;  // runs while the game is paused
  bool _playsOnStart = false;
  bool _startsAnywhere = true;  // so that neighbours do not move in step
  engine::Ref<engine::Tween> _tween;
};

struct ShakeSettings {
  bool IsVertical = false;
  bool IsRandom = false;          // takes both from their ranges
  float Amplitude = 1;            // from one end to the other
  float Duration = 10;            // there and back
  engine::Vec2 AmplitudeRange{};  // minimum and maximum
  engine::Vec2 DurationRange{};

  static auto Fields() {
    using engine::Field;
    using S = ShakeSettings;
    return engine::FieldList(Field("vertical", &S::IsVertical), Field("randomize", &S::IsRandom),
                             Field("amplitude", &S::Amplitude), Field("duration", &S::Duration),
                             Field("amplitudeRange", &S::AmplitudeRange), Field("durationRange", &S::DurationRange));
  }
};

// Swings around the object's initial position.
class ShakeTween : public LoopingTweenBehaviour, public ShakeSettings {
 public:
  static auto Fields() { return engine::FieldList(LoopingTweenBehaviour::Fields(), ShakeSettings::Fields()); }

  // Continues with these settings.
  void Restart(const ShakeSettings& settings);

  void Awake() override;

 protected:
  engine::Tween& CreateTween() override;

 private:
  engine::Vec3 _rest;
};

}  // namespace foundation
