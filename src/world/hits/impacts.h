// The effects of landing hard or striking something: the height of the fall, the sound, and the hit on the body itself.
#pragma once

#include "app/sound/audio_service.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/subject.h"
#include "world/bodies/velocity_history.h"

namespace world {

// Reports the height of each fall when the body on this object lands.
class LandingSignal final : public engine::Component {
 public:
  engine::Subject<float> Landed;

  void FixedUpdate() override;

 private:
  VelocityHistory _history{3};
};

// Plays a sound when a body lands hard or is stopped from the side.
class ImpactDetector final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using I = ImpactDetector;
    return engine::FieldList(Field("body", &I::_body), Field("sounds", &I::_sounds),
                             Field("landingHeight", &I::_landingHeight), Field("sideRatio", &I::_sideRatio));
  }

  void Awake() override;
  void FixedUpdate() override;

 private:
  engine::Ref<engine::Rigidbody> _body;  // by default the one on this object
  engine::Ref<app::AudioService> _sounds;
  float _landingHeight = 0.55f;  // lower falls are silent
  float _sideRatio = 2;          // so are smaller changes of speed
  VelocityHistory _history{4};
};

// Makes landings hurt: they hit the object itself, with the height of the fall.
class ImpactHitRelay final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("landings", &ImpactHitRelay::_landings)); }

  void Start() override;

 private:
  engine::Ref<LandingSignal> _landings;  // by default the one on this object
};

}  // namespace world
