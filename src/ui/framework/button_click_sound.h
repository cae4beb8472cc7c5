// Beside a Button: a sound for each click, its own or the one that all buttons have.
#pragma once

#include "app/sound/sound_output.h"
#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

class ButtonClickSound final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("sound", &ButtonClickSound::_sound)); }

  void Construct(app::IAudioOutput* sounds);

 private:
  engine::Ref<engine::AudioClip> _sound;
};

}  // namespace ui
