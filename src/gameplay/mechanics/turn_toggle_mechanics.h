// Places that change the view while the character is there. Only one is on at a time: each waits for its turn, and
// gives it back when it switches off.
#pragma once

#include "flow/turn_queue.h"
#include "gameplay/mechanics/area_mechanic.h"
#include "ui/framework/keyed_handlers.h"
#include "world/deeds/update_dispatcher.h"

namespace gameplay {

// What the ShutterView can show; see windows/shutter_view.json.
enum class ScreenEffect : int { None = 0, Frame = 1, Closed = 4, Lid = 5 };
constexpr auto NamesOf(ScreenEffect) {
  return std::to_array<engine::EnumName<ScreenEffect>>({{ScreenEffect::None, "none"},
                                                        {ScreenEffect::Frame, "frame"},
                                                        {ScreenEffect::Closed, "closed"},
                                                        {ScreenEffect::Lid, "lid"}});
}

class TurnToggleMechanic : public AreaMechanic {
 public:
  using ConstructFirst = engine::Classes<WorldMechanic>;
  void Construct(flow::TurnQueue& turns, ui::KeyedHandlerHost& screen) {
    _turns = &turns;
    _screen = &screen;
  }

  bool IsOn() const { return _isOn; }
  void TurnOff();

 protected:
  void OnInitialized() override;
  virtual bool TurnsOffOnExit() const { return false; }  // on leaving its area; it can then be used again
  virtual void OnBind() {}
  virtual void OnTurnedOn() = 0;
  virtual void OnTurnedOff() = 0;

  ui::KeyedHandlerHost& Screen() const { return *_screen; }
  void Show(int effect, bool isOn) const { _screen->LoopingEffects.Publish({effect, isOn}); }
  // Effects that last until they are switched off.
  const engine::ReadOnlyProperty<int>& DeclareEffect(ScreenEffect standard);

 private:
  void OnUsed() override { Run(TurnOnAsync()); }
  engine::Task<> TurnOnAsync();

  bool _isOn = false;
  flow::Turn _turn;
  flow::TurnQueue* _turns = nullptr;
  ui::KeyedHandlerHost* _screen = nullptr;
};

// Holds the character while the shutter closes over the level, and opens again.
class EffectToggleMechanic final : public TurnToggleMechanic {
 public:
  using ConstructFirst = engine::Classes<WorldMechanic, TurnToggleMechanic>;
  void Construct(world::UpdateDispatcher& dispatcher) { _dispatcher = &dispatcher; }

 private:
  void OnTurnedOn() override;
  void OnTurnedOff() override;

  world::UpdateDispatcher* _dispatcher = nullptr;
  std::shared_ptr<world::WorldObjectLogic> _effectObject;
};

// Until the character leaves its area, or any switch is used.
class SignalledToggleMechanic final : public TurnToggleMechanic {
 private:
  bool TurnsOffOnExit() const override { return true; }
  void OnBind() override;
  void OnTurnedOn() override { Show(static_cast<int>(ScreenEffect::Lid), true); }
  void OnTurnedOff() override { Show(static_cast<int>(ScreenEffect::Lid), false); }
};

// Until the character enters a second area.
class TwoTargetToggleMechanic final : public TurnToggleMechanic {
 public:
  static auto Fields() {
    return engine::FieldList(TurnToggleMechanic::Fields(),
                             engine::Field("second", &TwoTargetToggleMechanic::_secondTarget));
  }

 private:
  bool TurnsOffOnExit() const override { return _turnsOffOnExit->Value(); }
  void OnBind() override;
  void OnTurnedOn() override;
  void OnTurnedOff() override;

  engine::Ref<world::StateZone> _secondTarget;
  const engine::ReadOnlyProperty<bool>* _turnsOffOnExit = nullptr;
  const engine::ReadOnlyProperty<int>* _kind = nullptr;
};

class TimedToggleDefinition final : public app::WorldObjectDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(app::WorldObjectDefinition::Fields(),
                             engine::Field("duration", &TimedToggleDefinition::Duration));
  }

  float Duration = 2;  // in seconds
};

// For a while.
class TimedToggleMechanic final : public TurnToggleMechanic {
 private:
  void OnBind() override { _kind = &DeclareEffect(ScreenEffect::Closed); }
  void OnTurnedOn() override;
  void OnTurnedOff() override { Show(_kind->Value(), false); }

  const engine::ReadOnlyProperty<int>* _kind = nullptr;
};

}  // namespace gameplay
