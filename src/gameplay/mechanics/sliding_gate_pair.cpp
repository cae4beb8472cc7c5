/*
 * Opens and closes a gate by driving the joint motor of whichever of its two panels suits the
 * orientation. Pulses, signals and direct calls all end in SlidingGatePair::Move, which moves the
 * panel, records the state in _isOpen and switches the sounds. Pulses flip the current state,
 * while signals are weighed against the starting state and the set of senders that hold the
 * channel on. A change of orientation or of the starting state arranges everything again.
 */
#include "gameplay/mechanics/sliding_gate_pair.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "engine/streams/combine.h"
#include "world/placing/cell_block_model.h"

namespace gameplay {

using app::SoundId;
using engine::Collider;
using engine::Physics;
using engine::Rigidbody;
using engine::SliderJoint;
using engine::Vec2;
using foundation::BoolParamDefinition;
using foundation::CellKind;
using foundation::ChannelPulse;
using foundation::ChannelSignal;

REGISTER_ASSET(SlidingGateDefinition);
REGISTER_COMPONENT(SlidingGate);
REGISTER_COMPONENT(SlidingGatePair);

// --- One panel

void SlidingGate::Init(const engine::ReadOnlyProperty<bool>& isMechanicActive, float speed) {
  _speed = speed;
  // Move measures the closed place from this, so it has to be taken before the first Move. That is
  // why the pair calls Init before it subscribes to the values that lead to Arrange.
  _restLocalPosition = GetTransform().LocalPosition();
  isMechanicActive.Subscribe(*this, [this](bool isActive) { Get<Rigidbody>().SetSimulated(isActive); });
}

void SlidingGate::SetShown(bool isShown) {
  GetObject().SetActive(isShown);
  for (const auto& extra : _extraObjects) extra->SetActive(isShown);
}

void SlidingGate::Move(bool isOpen, bool isInstant) {
  constexpr float AtOnce = 1000;
  auto& joint = Get<SliderJoint>();
  const float speed = isInstant ? AtOnce : _speed;
  joint.SetMotorSpeed(isOpen ? speed : -speed);
  // The motor has no effect on a body that is not simulated, so the panel is put straight at its
  // end, even if the move is not instant. With a joint angle of 0, closed is the rest position
  // plus 1 in x.
  if (!Get<Rigidbody>().IsSimulated()) {  // nothing else moves it then
    const Vec2 way = isOpen ? Vec2() : Vec2(1, 0).Rotated(joint.Angle());
    GetTransform().SetLocalPosition(_restLocalPosition + way);
  }
}

// --- Both

void SlidingGatePair::OnInitialized() {
  const float speed = GetDefinitionAs<SlidingGateDefinition>().MotorSpeed;
  _horizontalGate->Init(Model().IsActive, speed);
  _verticalGate->Init(Model().IsActive, speed);
  for (const auto& panel : {_verticalGate, _horizontalGate}) {  // they slide into the posts
    // Both panels ignore both posts, because the same posts serve whichever panel is shown.
    for (const auto& post : {_endA, _endB}) Physics::SetIgnored(panel->Get<Collider>(), post->Get<Collider>());
  }

  auto& startsOpen = AddParamDefinition<BoolParamDefinition>("startsOpen", foundation::ParamFormat::ToInvariant(false),
                                                             foundation::ParamSet{foundation::EditorKind::Toggle});
  DeclareChannel();
  // The orientation is not taken from the arguments, as Arrange reads it through IsVertical; it is
  // combined here so that turning the gate arranges it again.
  engine::CombineLatest(Orientation, startsOpen.Value).Subscribe(*this, [this](const auto&, bool isOpen) {
    _startsOpen = isOpen;
    Arrange();
  });

  GetMessageHub().Receive<ChannelPulse>().Subscribe(*this, [this](const ChannelPulse* pulse) {
    if (pulse->Channel == Channel()) Move(!_isOpen.Value(), false);
  });
  GetMessageHub().Receive<ChannelSignal>().Subscribe(*this, [this](const ChannelSignal* signal) {
    if (signal->Channel == Channel()) OnSignal(*signal);
  });
}

bool SlidingGatePair::IsVertical() const {
  const foundation::TileOrientation& orientation = Orientation.Value();
  // Quarter turns, if there are any, decide alone: 2 is upright, any other number is lying.
  // Otherwise the angle does: 0 and 180 are upright, 90 and 270 lying.
  if (orientation.QuarterTurns != 0) return orientation.QuarterTurns == 2;
  return orientation.Angle / 90 % 2 == 0;
}

void SlidingGatePair::Arrange() {
  const bool isVertical = IsVertical();
  _verticalGate->SetShown(isVertical);
  _horizontalGate->SetShown(!isVertical);
  _endA->SetLocalPosition(isVertical ? Vec2(0, -1) : Vec2(1, 0));
  _endB->SetLocalPosition(isVertical ? Vec2(0, 1) : Vec2(-1, 0));
  Move(_startsOpen, true);
}

void SlidingGatePair::Move(bool isOpen, bool isInstant) {
  (IsVertical() ? _verticalGate : _horizontalGate)->Move(isOpen, isInstant);
  _isOpen.Set(isOpen);
  // Instant moves are silent, so arranging the gate makes no noise.
  if (isInstant || !Sounds()) return;
  Sounds()->Events.SwitchId.Publish({isOpen ? SoundId::GateOpening : SoundId::GateClosing, true});
  // The opposite sound is switched off as well, so that a gate reversed halfway does not keep both
  // going.
  Sounds()->Events.SwitchId.Publish({isOpen ? SoundId::GateClosing : SoundId::GateOpening, false});
}

void SlidingGatePair::OnSignal(const ChannelSignal& signal) {
  if (signal.IsOn) {
    // Senders are kept by id, so one that repeats its signal counts once, and the channel is held
    // until the last of them lets go.
    _holders.insert(signal.Sender.Id());
  } else {
    _holders.erase(signal.Sender.Id());
  }
  // A gate that starts closed: without holders, false == true gives closed; with one, false ==
  // false gives open. For one that starts open, both results are reversed.
  const bool shallBeOpen = _startsOpen == _holders.empty();
  // A second switch coming on changes nothing, and must not start the motor and sounds again.
  if (_isOpen.Value() != shallBeOpen) Move(shallBeOpen, false);
}

void SlidingGatePair::AddOccupiedCells(Cells& cells) const {
  const Vec2 side = IsVertical() ? Vec2(0, 1) : Vec2(1, 0);
  // An upright gate at 4, 2 takes 4, 2 and 4, 3 and 4, 1: the middle and the two places where
  // Arrange puts the posts.
  for (const Vec2 place : {Vec2(), side, -side}) AddCell(cells, {CellKind::Anchor, Position.Value() + place});
}

void SlidingGatePair::OnBoardCells(const world::CellLookup& cells) {
  for (const foundation::CellCoord& cell : OccupiedCells().Value()) cells(cell.ToVector2())->NotifyChanged();
}

}  // namespace gameplay
