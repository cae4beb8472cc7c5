/*
 * Subscribes to the button's clicks and passes its own clip along with the click sound; without an
 * audio output, it does nothing.
 */
#include "ui/framework/button_click_sound.h"

#include "engine/assets/component_type.h"
#include "engine/ui/controls.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(ButtonClickSound);

void ButtonClickSound::Construct(app::IAudioOutput* sounds) {
  if (!sounds) return;
  Get<Button>().Clicked().Subscribe(*this, [this, sounds] { sounds->PlayClip(app::WindowSound::Click, _sound); });
}

}  // namespace ui
