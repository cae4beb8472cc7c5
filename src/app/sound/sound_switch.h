// Makes the Button of the same object switch all sound off and on again.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace app {

class PlayerSettings;

class SoundSwitch final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("on", &SoundSwitch::_onSign), engine::Field("off", &SoundSwitch::_offSign));
  }

  void Construct(PlayerSettings& player);

 private:
  engine::Ref<engine::GameObject> _onSign, _offSign;  // only one of them is visible
};

}  // namespace app
