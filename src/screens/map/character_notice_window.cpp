/*
 * Opens once the current flow has been ready for a second, then waves and rests.
 */
#include "screens/map/character_notice_window.h"

#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "foundation/models/three_value_model.h"

namespace ui {

using namespace engine;
using foundation::FlowModel;

REGISTER_COMPONENT(CharacterNoticeWindow);

void CharacterNoticeWindow::Construct(foundation::ThreeValueModel& app) {
  // Follows the newest flow. Throttle stands before Where, so turning unready within the second
  // cancels the greeting.
  app.Reference.WhereNotNull()
      .Select([](const std::shared_ptr<FlowModel>& flow) -> Stream<bool> { return flow->IsReady(); })
      .SwitchLatest()
      .Throttle(1)
      .Where([](bool isReady) { return isReady; })
      .Subscribe(*this, [this] { State().OpenCommand.Execute(); });
  State().OnOpened.Subscribe(*this, [this] {
    _character->Play("wave", false);
    _character->Enqueue("rest", true);
  });
}

}  // namespace ui
