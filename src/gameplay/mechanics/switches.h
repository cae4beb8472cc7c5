// Switches for gates: a plate to step on, a lever to pull, and a clockwork that switches off by itself.
#pragma once

#include <set>

#include "engine/tween/tween.h"
#include "engine/ui/graphic.h"
#include "gameplay/mechanics/channel_mechanic.h"
#include "world/deeds/state_zone.h"

namespace gameplay {

// On while something heavy lies on it. Belongs on the same object as its Rigidbody and ContactRelay.
class SignalButton final : public ChannelMechanic {
 public:
  static constexpr const char* PressedParameter = "pressed";  // of its animator

  void SwitchOn();
  void SwitchOff();

  void OnBoardCells(const world::CellLookup& cells) override { ClearOwnCell(cells); }

 private:
  void OnInitialized() override;

  std::set<engine::Collider*> _load;
};

// Operated by hand, in the StateZone below it. Shows its progress, from 0 to 1.
class ChannelProgressMechanic : public ChannelMechanic {
 public:
  static constexpr const char* ProgressParameter = "progress";  // of its animator

  float Progress() const { return _progress; }
  engine::Subject<std::pair<float, float>> ProgressChanged;  // from and to

  void Awake() override { _zone = GetObject().FindInChildren<world::StateZone>(); }
  void OnBoardCells(const world::CellLookup& cells) override { ClearOwnCell(cells); }

 protected:
  void OnInitialized() override;
  virtual void DeclareParams() { DeclareChannel(); }
  virtual void Interact() {}
  void SetProgress(float progress);

 private:
  engine::Ref<world::StateZone> _zone;
  float _progress = 0;
};

// Toggles its gates with each use.
class ChannelLever final : public ChannelProgressMechanic {
 private:
  void Interact() override;
};

// Is wound up, switches on, and runs down. Its label counts the seconds.
class TimedSwitch final : public ChannelProgressMechanic {
 public:
  static auto Fields() {
    return engine::FieldList(ChannelProgressMechanic::Fields(), engine::Field("labelRoot", &TimedSwitch::_labelRoot),
                             engine::Field("label", &TimedSwitch::_label));
  }

 private:
  void OnInitialized() override;
  void DeclareParams() override;
  void Interact() override;  // winding continues from where it is
  void OnFilled();
  engine::Tween& RunTo(float progress, float seconds);
  void ShowProgress(float from, float to);

  engine::Ref<engine::Transform> _labelRoot;
  engine::Ref<engine::Label> _label;
  float _duration = 3;  // in seconds
  engine::Ref<engine::Tween> _tween;
};

}  // namespace gameplay
