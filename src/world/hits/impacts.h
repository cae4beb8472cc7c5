// What a body feels when it lands or strikes something: how deep it fell, the sound of it, and the hit that it takes.
#pragma once

#include "app/sound/audio_service.h"
#include "engine/physics/rigidbody.h"
#include "engine/streams/subject.h"
#include "world/bodies/velocity_history.h"

namespace world {

// Tells how deep the body beside it has fallen, each time that it lands.
class LandingSignal final : public engine::Component {
 public:
  engine::Subject<float> Landed;

  void FixedUpdate() override;

 private:
  VelocityHistory _history{3};
};

// Lets a body be heard when it lands hard or is stopped from the side.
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
  engine::Ref<engine::Rigidbody> _body;  // the one beside it, unless a file names another
  engine::Ref<app::AudioService> _sounds;
  float _landingHeight = 0.55f;  // lower falls are not heard
  float _sideRatio = 2;          // nor are smaller changes of the speed
  VelocityHistory _history{4};
};

// Landings hurt: they hit the object itself, with the height of the fall.
class ImpactHitRelay final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("landings", &ImpactHitRelay::_landings)); }

  void Start() override;

 private:
  engine::Ref<LandingSignal> _landings;  // the one beside it, unless a file names another
};

}  // namespace world
