#include "app/sound/sound_switch.h"

#include "app/sound/audio_mixer_router.h"
#include "engine/assets/component_type.h"
#include "engine/ui/controls.h"

namespace app {

REGISTER_COMPONENT(SoundSwitch);

void SoundSwitch::Construct(AudioMixerRouter& sounds) {
  Get<engine::Button>().Clicked().Subscribe(*this, [&sounds] { sounds.IsOn.Set(!sounds.IsOn.Value()); });
  sounds.IsOn.Subscribe(*this, [this](bool isOn) {
    _onSign->SetActive(isOn);
    _offSign->SetActive(!isOn);
  });
}

}  // namespace app
