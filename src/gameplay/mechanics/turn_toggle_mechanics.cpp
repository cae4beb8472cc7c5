/*
 * Runs effects that have to take turns. The base waits for a turn in TurnOnAsync, lets the
 * subclass start its effect, and gives the turn back in TurnOff. Subclasses differ in what they
 * show and in what ends it: leaving the zone, a channel message, a second target or a timer. These
 * can coincide, so _isOn makes sure that each turn ends once.
 */
#include "gameplay/mechanics/turn_toggle_mechanics.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"

namespace gameplay {

using foundation::ChannelPulse;
using foundation::ChannelSignal;
using foundation::MechanicMessage;

REGISTER_ASSET(TimedToggleDefinition);
REGISTER_COMPONENT(EffectToggleMechanic);
REGISTER_COMPONENT(SignalledToggleMechanic);
REGISTER_COMPONENT(TwoTargetToggleMechanic);
REGISTER_COMPONENT(TimedToggleMechanic);

void TurnToggleMechanic::OnInitialized() {
  DeclareArea("area", OwnCell, Zone());
  DeclarePriority();
  // Comes before any turn, since OnTurnedOn may read what is declared here, such as _kind in
  // TwoTargetToggleMechanic.
  OnBind();
  WhenEnded([this] { TurnOff(); });
  BindZone();
  Zone().ObserveExit().Subscribe(*this, [this] {
    // Leaving while the turn is still awaited does nothing here; TurnOnAsync looks for visitors
    // itself once it has the turn.
    if (!_isOn || !TurnsOffOnExit()) return;
    TurnOff();
    Zone().Enabled.Set(true);
  });
}

// A mechanism destroyed while it waits gives up its turn by itself.
engine::Task<> TurnToggleMechanic::TurnOnAsync() {
  _turn = co_await _turns->TakeAsync();
  if (TurnsOffOnExit() && !Zone().HasVisitors()) {  // the character has left while another view was on
    // Without this, the turn would stay taken although nothing is shown, and others would go on
    // waiting.
    _turn.reset();
    Zone().Enabled.Set(true);
    co_return;
  }
  // Set first, so that a TurnOff called from within OnTurnedOn is not ignored.
  _isOn = true;
  OnTurnedOn();
}

void TurnToggleMechanic::TurnOff() {
  if (!std::exchange(_isOn, false)) return;
  // The effect is undone before the turn is released, so that the next one does not overlap with
  // it.
  OnTurnedOff();
  _turn.reset();  // for the next one
}

const engine::ReadOnlyProperty<int>& TurnToggleMechanic::DeclareEffect(ScreenEffect standard) {
  return DeclareKind(
      "effect", standard,
      +[](ScreenEffect effect) { return effect != ScreenEffect::None && effect != ScreenEffect::Closed; });
}

void EffectToggleMechanic::OnTurnedOn() {
  _effectObject = _dispatcher->Run(world::CallbackParams());
  Screen().Effects.Add().Subscribe(*this, [this] { TurnOff(); });
}

void EffectToggleMechanic::OnTurnedOff() {
  // The field is emptied before Dispose, so a call that comes back here finds nothing to dispose
  // of twice.
  if (const auto held = std::exchange(_effectObject, nullptr)) held->Dispose();
}

void SignalledToggleMechanic::OnBind() {
  GetMessageHub().Receive<MechanicMessage>().Subscribe(*this, [this](const MechanicMessage* message) {
    // The channel is not compared: a pulse or signal on any channel ends the effect, even one that
    // reports switching off.
    if (dynamic_cast<const ChannelPulse*>(message) || dynamic_cast<const ChannelSignal*>(message)) TurnOff();
  });
}

void TwoTargetToggleMechanic::OnBind() {
  _turnsOffOnExit = &DeclareFlag("endsOnExit");
  DeclareArea("secondArea", NextCell, *_secondTarget);
  _kind = &DeclareEffect(ScreenEffect::Frame);
  _secondTarget->Command.Subscribe(*this, [this] { TurnOff(); });
}

void TwoTargetToggleMechanic::OnTurnedOn() {
  Show(_kind->Value(), true);
  // The second target can be used only while the effect is on; its command is what ends it.
  _secondTarget->Enabled.Set(true);
}

void TwoTargetToggleMechanic::OnTurnedOff() {
  _secondTarget->Enabled.Set(false);
  Show(_kind->Value(), false);
}

void TimedToggleMechanic::OnTurnedOn() {
  Show(_kind->Value(), true);
  engine::Timer(GetDefinitionAs<TimedToggleDefinition>().Duration).Subscribe(*this, [this] { TurnOff(); });
}

}  // namespace gameplay
