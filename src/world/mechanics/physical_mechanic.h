// Heavy objects that fall when the ground gives way: blocks that rest in it, and things on wheels. They report where
// they strike, and are heard while they roll. One with a `Blast` goes off when it has taken all the hits it can bear.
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
  BlastSettings Blast;  // for explosives
};

class SupportBlockDefinition final : public PhysicalDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(PhysicalDefinition::Fields(), engine::Field("ground", &SupportBlockDefinition::Ground),
                             engine::Field("shakeDuration", &SupportBlockDefinition::ShakeDuration));
  }

  engine::LayerMask Ground;    // the layers that can hold it
  float ShakeDuration = 0.5f;  // seconds before it breaks through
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
  // Rolling is heard while one of the rollers turns faster than this, in degrees per second.
  explicit PhysicalMechanic(float rollingSpeed) : _rollingSpeed(rollingSpeed) {}

  void OnInitialized() override;
  engine::Rigidbody& Body() const { return *_body; }
  bool HasBody() const { return static_cast<bool>(_body); }

 private:
  void ReportImpacts();
  void HearRolling();
  static void SlowDown(engine::Rigidbody& roller);

  const float _rollingSpeed;
  engine::Ref<engine::Rigidbody> _body;                 // by default the one on this object
  std::vector<engine::Ref<engine::GameObject>> _parts;  // hits on them count as hits on this
  std::vector<engine::Ref<engine::Rigidbody>> _rollers;
  engine::Ref<LandingSignal> _landings;
  engine::Ref<StateIndicatorView> _indicator;
  engine::Ref<app::AudioService> _sounds;
  engine::Ref<Blast> _blast;
  engine::Property<bool> _isRolling;
};

// Rests in a block of the ground, with a SupportBlockView that releases it.
class SupportBlock final : public PhysicalMechanic {
 public:
  SupportBlock() : PhysicalMechanic(50) {}

  void WatchSupportCells(const CellLookup& cells) override;

 private:
  void OnInitialized() override;
};

// Stands on wheels, and is held until the level begins. Its heavy underside turns it upright again: on its side it
// would block the way.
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
