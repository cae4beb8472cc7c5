// Heavy things that the ground lets go: blocks that rest in it, and what stands on wheels. They tell the level where
// they strike, and are heard while they roll. One with a `Blast` goes off when it has borne all it could.
#pragma once

#include <vector>

#include "engine/physics/rigidbody.h"
#include "world/hits/impacts.h"
#include "world/mechanics/blast.h"
#include "world/mechanics/support_block_view.h"
#include "world/state_indicator_view.h"
#include "world/world_mechanic.h"

namespace world {

class PhysicalDefinition : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(app::WorldObjectDefinition::Fields(), engine::Field("mass", &PhysicalDefinition::Mass),
                             engine::Field("blast", &PhysicalDefinition::Blast));
  }

  float Mass = 1;
  BlastSettings Blast;  // of explosives
};

class SupportBlockDefinition final : public PhysicalDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(PhysicalDefinition::Fields(), engine::Field("ground", &SupportBlockDefinition::Ground),
                             engine::Field("shakeDuration", &SupportBlockDefinition::ShakeDuration));
  }

  engine::LayerMask Ground;    // what can hold it
  float ShakeDuration = 0.5f;  // in seconds, before it breaks through
};

class PhysicalMechanic : public WorldMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using P = PhysicalMechanic;
    return engine::FieldList(WorldMechanic::Fields(), Field("body", &P::_body), Field("parts", &P::_parts),
                             Field("rollers", &P::_rollers), Field("landings", &P::_landings),
                             Field("indicator", &P::_indicator), Field("sounds", &P::_sounds),
                             Field("blast", &P::_blast));
  }

  void Awake() override;
  void OnContactEnter(const engine::Contact& contact) override;

 protected:
  // Rolling is heard while one of the rollers turns faster, in degrees a second.
  explicit PhysicalMechanic(float rollingSpeed) : _rollingSpeed(rollingSpeed) {}

  void OnInitialized() override;
  engine::Rigidbody& Body() const { return *_body; }
  bool HasBody() const { return static_cast<bool>(_body); }

 private:
  void ReportImpacts();
  void HearRolling();
  static void SlowDown(engine::Rigidbody& roller);

  const float _rollingSpeed;
  engine::Ref<engine::Rigidbody> _body;                 // the one beside it, unless a file names another
  std::vector<engine::Ref<engine::GameObject>> _parts;  // hits on them count as hits on this
  std::vector<engine::Ref<engine::Rigidbody>> _rollers;
  engine::Ref<LandingSignal> _landings;
  engine::Ref<StateIndicatorView> _indicator;
  engine::Ref<app::AudioService> _sounds;
  engine::Ref<Blast> _blast;
  engine::Property<bool> _isRolling;
};

// Rests in a block of the ground, with a SupportBlockView that lets it go.
class SupportBlock final : public PhysicalMechanic {
 public:
  SupportBlock() : PhysicalMechanic(50) {}

  void WatchSupportCells(const CellLookup& cells) override;

 private:
  void OnInitialized() override;
};

// Stands on wheels, held until the level begins. Its heavy underside brings it back onto them: on its side it would bar
// the way.
class RollingBody final : public PhysicalMechanic {
 public:
  RollingBody() : PhysicalMechanic(80) {}

  void OnBoardCells(const CellLookup& cells) override { ClearOwnCell(cells); }

 private:
  void OnInitialized() override;
  void StandUp();
  bool HasGroundBelow() const;
};

}  // namespace world
