// Plays a sound for each click on the Button of the same object: its own, or the default one.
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
