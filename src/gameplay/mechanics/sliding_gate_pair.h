// A gate across a passage, three cells long: a panel slides out of one of its two posts. Levers of its channel toggle
// it; while a switch holds the channel on, it is the opposite of what it was at the start.
//
// It has one panel for each orientation, upright and lying. Only the one in use is shown, with its extras.
//
//   gate.IsOpen().Subscribe(*this, [this](bool isOpen) { _lamp->SetActive(isOpen); });
#pragma once

#include <set>

#include "engine/physics/joint.h"
#include "engine/physics/rigidbody.h"
#include "gameplay/mechanics/channel_mechanic.h"

namespace gameplay {

class SlidingGateDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(app::WorldObjectDefinition::Fields(),
                             engine::Field("motorSpeed", &SlidingGateDefinition::MotorSpeed));
  }

  float MotorSpeed = 3;  // in cells a second
};

// One panel. Belongs on the same object as the panel's joint. Its position in the prefab is the open one; the closed
// one is a cell further along the joint's axis.
class SlidingGate final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("extras", &SlidingGate::_extraObjects)); }

  void Init(const engine::ReadOnlyProperty<bool>& isMechanicActive, float speed);
  void SetShown(bool isShown);
  void Move(bool isOpen, bool isInstant);  // instant: as fast as possible

 private:
  std::vector<engine::Ref<engine::GameObject>> _extraObjects;  // shown only with this panel, but do not move with it
  float _speed = 0;
  engine::Vec3 _restLocalPosition;
};

class SlidingGatePair final : public ChannelMechanic {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SlidingGatePair;
    return engine::FieldList(ChannelMechanic::Fields(), Field("endA", &S::_endA), Field("endB", &S::_endB),
                             Field("upright", &S::_verticalGate), Field("lying", &S::_horizontalGate));
  }

  const engine::ReadOnlyProperty<bool>& IsOpen() const { return _isOpen; }
  void Open(bool isInstant = false) { Move(true, isInstant); }
  void Close(bool isInstant = false) { Move(false, isInstant); }

  void OnBoardCells(const world::CellLookup& cells) override;

 private:
  void OnInitialized() override;
  void AddOccupiedCells(Cells& cells) const override;

  bool IsVertical() const;
  void Arrange();
  void Move(bool isOpen, bool isInstant);
  void OnSignal(const foundation::ChannelSignal& signal);

  engine::Ref<engine::Transform> _endA, _endB;
  engine::Ref<SlidingGate> _verticalGate, _horizontalGate;
  engine::Property<bool> _isOpen;
  std::set<engine::ObjectId> _holders;  // what holds the channel on
  bool _startsOpen = false;
};

}  // namespace gameplay
