// Whether the player uses touch, or keyboard and mouse: the game shows the controls that match.
//
//   PlayerHands::Get().HaveKeys.Subscribe(*this, [this](bool haveKeys) { ... });
//   {"name": "sign", "HandsSwitch": {"fingers": "#arrow", "keys": "#space bar"}}
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "engine/objects/system.h"
#include "engine/streams/property.h"

namespace ui {

class PlayerHands final : public engine::System {
 public:
  static PlayerHands& Get() { return engine::GetSystem<PlayerHands>(); }
  PlayerHands();

  engine::Property<bool> HaveKeys;  // what was used last; initially what the device has

  void ReadInput() override;
};

// Shows one of two objects to match.
class HandsSwitch final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("fingers", &HandsSwitch::_forFingers),
                             engine::Field("keys", &HandsSwitch::_forKeys));
  }

  void Awake() override;

 private:
  engine::Ref<engine::GameObject> _forFingers, _forKeys;
};

}  // namespace ui
