/*
 * Stops game time while the terms are on screen and stores the player's consent, after which the
 * window no longer opens.
 */
#include "screens/map/link_notice_window.h"

#include "app/app_settings.h"
#include "app/saved/player_settings.h"
#include "app/texts/indexed_list_model.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/device/outside.h"
#include "engine/streams/timer.h"
#include "flow/time_scale_stack.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(LinkNoticeWindow);

void LinkNoticeWindow::Construct(app::PlayerSettings& settings, flow::TimeScaleStack& time) {
  // After consent nothing is subscribed, so there is no opening and no pause.
  if (settings.Switch.Value()) return;
  _noticeText->SetText(app::IndexedListModel::Instance()->Get(app::Localization::Get(_textKey), app::StyleId::Notice));
  _linkButton->Clicked().Subscribe(*this, [] { Outside::Get().addresses.Open(app::AppSettings::GetLinks().Terms); });

  State().OnOpening.Subscribe(*this, [this, &time] { _pause = time.Push(*this, 0); });
  State().OnClosing.Subscribe(*this, [this] {
    // There is no pause to release if the window closes without having opened.
    if (_pause) _pause->Release();
  });
  State().State.Subscribe(*this,
                          [this](WindowState now) { _confirmButton->SetInteractable(now == WindowState::Opened); });
  _confirmButton->Clicked().Subscribe(*this, [this, &settings] {
    settings.Switch.Set(true);
    State().CloseCommand.Execute();
  });
  // Opens a frame later, when the subscription that takes the pause is in place.
  NextFrame().Subscribe(*this, [this] { State().OpenCommand.Execute(true); });
}

}  // namespace ui
