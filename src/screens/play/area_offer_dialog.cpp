/*
 * Ties the window to the result model in both directions: IsOpen opens and closes it, and closing
 * it by other means sets IsOpen to false. The title follows both the area and the language.
 */
#include "screens/play/area_offer_dialog.h"

#include "app/saved/cell_area.h"
#include "app/texts/localization.h"
#include "board/object_state_registry.h"
#include "engine/assets/component_type.h"
#include "flow/requests/result_window_model.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(AreaOfferDialog);

void AreaOfferDialog::Construct(flow::ResultWindowModel& model, const board::LevelObjectStates& level) {
  const auto showName = [this, &model] {
    if (const auto area = model.Area.Value()) _titleText->SetText(area->Record.GetName());
  };
  model.Area.Subscribe(*this, showName);
  app::Localization::Changed().Subscribe(*this, showName);
  model.IsOpen.Changes().Subscribe(*this, [this, &model, &level](bool isOpen) {
    const auto area = model.Area.Value();
    const bool isPaid = area && !area->IgnoresSavedProgress;
    // Decided on opening only, so the notice stays as it was while the window closes. It needs an
    // area that does not ignore saved progress and something collected now.
    if (isOpen) _finds->SetActive(isPaid && level.Registry.AnyIsCollectedNow());
    (isOpen ? State().OpenCommand : State().CloseCommand).Execute();
  });
  // However it closes, the game goes on.
  State().OnClosing.Subscribe(*this, [&model] { model.IsOpen.Set(false); });

  _retryButton->Bind(State(), model);
  _leaveButton->Clicked().Subscribe(*this, [this, &model] {
    // Clicks in any state but Opened are dropped, so ContinueCommand does not run for them.
    if (State().State.Value() != WindowState::Opened) return;
    State().CloseCommand.Execute();
    model.ContinueCommand.Execute();
  });
  model.CanLeave.Subscribe(*this, [this](bool canLeave) { _leaveButton->GetObject().SetActive(canLeave); });
}

}  // namespace ui
