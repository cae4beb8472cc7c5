// Gives an object a motion that never ends, such as hovering. It rests while its object is inactive, and begins again
// only when somebody calls Play.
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
  virtual engine::Tween& CreateTween() = 0;  // one round

 private:
  bool _isRealTime = false;  // goes on while the game is paused
  bool _playsOnStart = false;
  bool _startsAnywhere = true;  // so that neighbours do not move in step
  engine::Ref<engine::Tween> _tween;
};

// Swings around the place where the object woke.
class ShakeTween : public LoopingTweenBehaviour {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(LoopingTweenBehaviour::Fields(), Field("vertical", &ShakeTween::_isVertical),
                             Field("randomize", &ShakeTween::_isRandom), Field("amplitude", &ShakeTween::_amplitude),
                             Field("duration", &ShakeTween::_duration),
                             Field("amplitudeRange", &ShakeTween::_amplitudeRange),
                             Field("durationRange", &ShakeTween::_durationRange));
  }

  void Awake() override;

 protected:
  engine::Tween& CreateTween() override;

 private:
  bool _isVertical = false;
  bool _isRandom = false;          // then both come from their ranges
  float _amplitude = 1;            // from one end to the other
  float _duration = 10;            // there and back
  engine::Vec2 _amplitudeRange{};  // least and most
  engine::Vec2 _durationRange{};
  engine::Vec3 _rest;
};

}  // namespace foundation
