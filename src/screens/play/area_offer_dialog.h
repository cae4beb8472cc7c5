// The pause window of a level: continue, try again or leave. It opens and closes with the model's IsOpen.
#pragma once

#include "app/texts/localized_text.h"
#include "engine/ui/controls.h"
#include "screens/play/retry_button.h"
#include "ui/framework/view.h"

namespace board {
struct LevelObjectStates;
}

namespace ui {

class AreaOfferDialog final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using A = AreaOfferDialog;
    return engine::FieldList(UiViewBase::Fields(), Field("title", &A::_titleText), Field("finds", &A::_finds),
                             Field("retryButton", &A::_retryButton), Field("leaveButton", &A::_leaveButton));
  }

  void Construct(flow::ResultWindowModel& model, const board::LevelObjectStates& level);

 private:
  engine::Ref<app::LocalizedText> _titleText;
  engine::Ref<engine::GameObject> _finds;  // says that they are paid at the door
  engine::Ref<engine::Button> _leaveButton;
  engine::Ref<RetryButton> _retryButton;
};

}  // namespace ui
