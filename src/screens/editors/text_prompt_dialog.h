// Asks for a name to save something under, for the StatusHolder.
#pragma once

#include "engine/ui/controls.h"
#include "flow/requests/status_holder.h"
#include "ui/framework/view.h"

namespace ui {

// Holds the controls and the one-answer state of the name dialog; Construct wires them to the
// holder, and Choose reports the answer and closes the window.
class TextPromptDialog final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TextPromptDialog;
    return engine::FieldList(UiViewBase::Fields(), Field("copy", &T::_copyButton), Field("save", &T::_saveButton),
                             Field("cancel", &T::_cancelButton), Field("input", &T::_input));
  }

  void Construct(flow::StatusHolder& names);

 private:
  void Choose(flow::NameChoice choice);

  engine::Ref<engine::Button> _copyButton, _saveButton, _cancelButton;
  engine::Ref<engine::InputField> _input;
  flow::StatusHolder* _names = nullptr;
  // True from a request until its first answer; a choice made while it is false is ignored.
  bool _isAsked = false;
};

}  // namespace ui
