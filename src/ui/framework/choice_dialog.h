// Shows the questions sent through the DialogService: a text and one or two answers. With two answers, the back key
// chooses neither. Destructive choices have a separate button that no key presses.
#pragma once

#include "app/requests.h"
#include "engine/ui/controls.h"
#include "ui/framework/view.h"

namespace ui {

class ChoiceDialog final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        UiViewBase::Fields(), Field("firstButton", &ChoiceDialog::_firstButton),
        Field("secondButton", &ChoiceDialog::_secondButton), Field("firstLabel", &ChoiceDialog::_firstLabel),
        Field("secondLabel", &ChoiceDialog::_secondLabel), Field("title", &ChoiceDialog::_title),
        Field("warningButton", &ChoiceDialog::_warningButton), Field("warningLabel", &ChoiceDialog::_warningLabel));
  }

  void Construct(app::DialogService& dialogs);

 private:
  using Request = foundation::ZerrelPairItem<app::PromptRequest, int>;

  void Show(const Request& request);
  void Apply(const app::PromptRequest& content);
  void Choose(int code);
  void Answer();

  engine::Ref<engine::Button> _firstButton, _secondButton;  // confirms; declines
  engine::Ref<engine::Label> _firstLabel, _secondLabel, _title;
  engine::Ref<engine::Button> _warningButton;  // confirms a destructive choice
  engine::Ref<engine::Label> _warningLabel;
  std::optional<Request> _pending;
  int _answer = app::PromptRequest::Dismissed;  // given when the window closes
};

}  // namespace ui
