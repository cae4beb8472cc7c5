// Boosts that put a body into the level: one is thrown and explodes after a few seconds, the other flies until it hits
// something. Both are prefabs with a Blast; their files in content/boosts/ say how they start.
#pragma once

#include "app/content/axis_vector.h"
#include "engine/tween/tween.h"
#include "engine/ui/graphic.h"
#include "gameplay/level/spawned_object_logic.h"
#include "gameplay/motion_settings.h"
#include "gameplay/particles.h"
#include "world/mechanics/blast.h"
#include "world/state_indicator_view.h"

namespace gameplay {

// Common to both.
class SpawnedBodyDefinition : public app::RechargeDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SpawnedBodyDefinition;
    return engine::FieldList(RechargeDefinition::Fields(), Field("prefab", &S::Prefab), Field("delay", &S::Delay),
                             Field("offset", &S::Offset), Field("layer", &S::Layer, engine::SavedAs<LayerName>),
                             Field("throw", &S::Throw, engine::SavedAs<engine::ByName>), Field("blast", &S::Blast));
  }

  std::string Prefab;   // its address; loaded on use, and activated once in place
  float Delay = 0;      // of the launch, while the character lifts its arm
  engine::Vec2 Offset;  // of its start, from a character that faces right
  int Layer = 0;        // until it is clear of the character
  ThrowKind Throw = ThrowKind::Forward;
  world::BlastSettings Blast;
};

class ThrownBodyDefinition final : public SpawnedBodyDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using T = ThrownBodyDefinition;
    return engine::FieldList(SpawnedBodyDefinition::Fields(), Field("countdown", &T::Countdown),
                             Field("force", &T::Force), Field("spin", &T::Spin));
  }

  int Countdown = 3;  // in seconds; the first one passes during the throw
  float Force = 300;  // forward and up, over one physics step
  float Spin = 0;     // in degrees a second
};

class LaunchedBodyDefinition final : public SpawnedBodyDefinition {
 public:
  static auto Fields() {
    using engine::Field;
    using L = LaunchedBodyDefinition;
    return engine::FieldList(SpawnedBodyDefinition::Fields(), Field("speed", &L::Speed),
                             Field("speedUpTime", &L::SpeedUpTime),
                             Field("axis", &L::Axis, engine::SavedAs<engine::ByName>));
  }

  float Speed = 5;  // negative: down, or backwards
  float SpeedUpTime = 0.5f;
  app::AxisKind Axis = app::AxisKind::Horizontal;
};

// --- The bodies. Each belongs on the same object as its Rigidbody, colliders and Blast.

class SpawnedBodyBase : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("visual", &SpawnedBodyBase::_visual),
                             engine::Field("indicator", &SpawnedBodyBase::_stateIndicator));
  }

  void Awake() override;

 protected:
  void Bind(const SpawnedBodyDefinition& definition, float growSeconds);
  world::HitReceiverModel& Status() const { return *_status; }

 private:
  engine::Ref<engine::Transform> _visual;  // grows, and disappears with the blast
  engine::Ref<world::StateIndicatorView> _stateIndicator;
  std::shared_ptr<world::HitReceiverModel> _status;  // once depleted, it explodes
  int _savedLayer = 0;
};

class SpawnedBody final : public SpawnedBodyBase {
 public:
  static auto Fields() {
    return engine::FieldList(SpawnedBodyBase::Fields(), engine::Field("label", &SpawnedBody::_countdownLabel));
  }

  void Launch(bool isToRight, const ThrownBodyDefinition& definition, const CharacterContext& owner);
  void LateUpdate() override;

 private:
  void CountDown(int seconds);
  void Throw(bool isToRight, const ThrownBodyDefinition& definition, engine::Vec2 velocity);

  engine::Ref<engine::Label> _countdownLabel;  // its parent stays upright
};

class ParticleBody final : public SpawnedBodyBase {
 public:
  static auto Fields() {
    return engine::FieldList(SpawnedBodyBase::Fields(), engine::Field("trail", &ParticleBody::_trail));
  }

  // It does not hurt its owner.
  void Launch(bool isToRight, const LaunchedBodyDefinition& definition, const CharacterContext& owner);
  void OnContactEnter(const engine::Contact& contact) override;

 private:
  engine::Ref<Particles> _trail;
  engine::Ref<engine::Tween> _velocityTween;
  std::shared_ptr<world::HitReceiverModel> _owner;
};

// --- Their boosts

template <class Body, class Definition>
class BodyLogic final : public SpawnedLogicOf<Definition> {
 public:
  using SpawnedLogicOf<Definition>::SpawnedLogicOf;

 private:
  void OnStarted() override { Run(SpawnAsync(this->WhileStarted())); }
  engine::Task<> SpawnAsync(engine::Scope& life);
  void Launch(engine::Scope& life, engine::GameObject& object);
};

using SpawnedBodyLogic = BodyLogic<SpawnedBody, ThrownBodyDefinition>;
using SpawnedParticleBodyLogic = BodyLogic<ParticleBody, LaunchedBodyDefinition>;

}  // namespace gameplay
