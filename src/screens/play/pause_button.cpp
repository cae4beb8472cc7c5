/*
 * Opens the pause by setting a shared flag and reacts to that same flag, so the button and the
 * finds return however the pause is closed.
 */
#include "screens/play/pause_button.h"

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui_tweens.h"
#include "flow/requests/result_window_model.h"

namespace ui {

REGISTER_COMPONENT(PauseButton);

void PauseButton::Construct(flow::ResultWindowModel& pause) {
  Get<engine::Button>().Clicked().Subscribe(*this, [&pause] { pause.IsOpen.Set(true); });
  pause.IsOpen.Changes().Subscribe(*this, [this](bool isOpen) {
    for (auto* group : {&Get<engine::CanvasGroup>(), &*_finds}) {
      KillTweens(*group);
      // Real time keeps the fade going even if game time stands still.
      FadeTo(*group, isOpen ? 0.f : 1.f, 0.2f).SetRealTime();
    }
  });
  app::DebugSwitches::HidesPlayControls().Subscribe(*this, [this](bool isHidden) { GetObject().SetActive(!isHidden); });
}

}  // namespace ui
