/*
 * Opens for a name request, passes the typed text on to the holder and sends back one choice per
 * request. The buttons and the closing of the window all end in Choose, where _isAsked lets the
 * first answer through and drops the rest.
 */
#include "screens/editors/text_prompt_dialog.h"

#include <utility>

#include "engine/assets/component_type.h"
#include "engine/base/text.h"

namespace ui {

using namespace engine;
using flow::NameChoice;

REGISTER_COMPONENT(TextPromptDialog);

void TextPromptDialog::Construct(flow::StatusHolder& names) {
  _names = &names;
  names.Requests.Subscribe(*this, [this](const flow::NameRequest& request) {
    _isAsked = true;
    _input->Text().Set(request.Text);
    State().OpenCommand.Execute();
  });
  names.CanCopy.Subscribe(*this, [this](bool canCopy) { _copyButton->GetObject().SetActive(canCopy); });
  names.Text.Follow(*this, _input->Text());
  // A name of spaces alone counts as empty, so it can be neither saved nor copied.
  names.Text.Subscribe(*this, [this](const std::string& text) {
    const bool isName = !Trim(text).empty();
    _saveButton->SetInteractable(isName);
    _copyButton->SetInteractable(isName);
  });

  const auto choose = [this](Button& button, NameChoice choice) {
    button.Clicked().Subscribe(*this, [this, choice] { Choose(choice); });
  };
  choose(*_saveButton, NameChoice::Save);
  choose(*_copyButton, NameChoice::SaveCopy);
  choose(*_cancelButton, NameChoice::Cancel);
  State().OnOpened.Subscribe(*this, [this] { EventSystem::Get().Select(_input->GetObject()); });
  State().OnClosing.Subscribe(*this, [this] { Choose(NameChoice::Cancel); });  // by the back key
}

void TextPromptDialog::Choose(NameChoice choice) {
  // Cleared before CloseCommand, because OnClosing calls Choose again with Cancel, which must not
  // follow a Save.
  if (!std::exchange(_isAsked, false)) return;
  _names->Submit(choice);
  State().CloseCommand.Execute();
}

}  // namespace ui
