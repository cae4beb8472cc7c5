/*
 * Ties a button to the saved player.Number. A click only changes the number; the signs follow the
 * number itself, so they also react when something else changes it.
 */
#include "app/sound/sound_switch.h"

#include "app/saved/player_settings.h"
#include "engine/assets/component_type.h"
#include "engine/ui/controls.h"

namespace app {

REGISTER_COMPONENT(SoundSwitch);

void SoundSwitch::Construct(PlayerSettings& player) {
  Get<engine::Button>().Clicked().Subscribe(*this, [&player] {
    // The number from before the silence is not kept: switching back on gives 0.
    player.Number.Set(player.Number.Value() == PlayerSettings::Silent ? 0 : PlayerSettings::Silent);
  });
  player.Number.Subscribe(*this, [this](int choice) {
    _onSign->SetActive(choice != PlayerSettings::Silent);
    _offSign->SetActive(choice == PlayerSettings::Silent);
  });
}

}  // namespace app
