/*
 * Turns each request from the DialogService into the title and buttons of one window, and sends an
 * answer back when that window closes. Show keeps the request in _pending and Apply fills the
 * controls. Choose only stores a code and starts the closing; Answer publishes on OnClosing, so
 * closing without a button sends the default that Apply has set.
 */
#include "ui/framework/choice_dialog.h"

#include <algorithm>
#include <utility>

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;
using app::PromptOption;
using app::PromptRequest;

REGISTER_COMPONENT(ChoiceDialog);

static const PromptOption* FindOption(const PromptRequest& content, int code) {
  const auto found = std::ranges::find(content.Options, code, &PromptOption::Code);
  return found == content.Options.end() ? nullptr : &*found;
}

// A missing option hides its button. An option with an empty label shows its code instead: code 1
// without a label reads "1".
static void Offer(Button& button, Label& label, const PromptOption* option) {
  button.GetObject().SetActive(option != nullptr);
  if (option) label.SetText(option->Label.empty() ? std::to_string(option->Code) : option->Label);
}

void ChoiceDialog::Construct(app::DialogService& dialogs) {
  dialogs.Requests.Subscribe(*this, [this](const Request& request) { Show(request); });
  // Both buttons confirm, but Apply activates at most one of them, depending on IsWarning.
  for (const auto& button : {_firstButton, _warningButton}) {
    button->Clicked().Subscribe(*this, [this] { Choose(PromptRequest::Confirmed); });
  }
  _secondButton->Clicked().Subscribe(*this, [this] { Choose(PromptRequest::Declined); });
  // A request that arrives while the window is closing is only stored by Show. Its texts appear
  // here, at the next opening, so the old question stays readable until then.
  State().OnOpening.Subscribe(*this, [this] {
    if (_pending) Apply(_pending->GetRequest());
  });
  State().OnClosing.Subscribe(*this, [this] { Answer(); });
}

void ChoiceDialog::Show(const Request& request) {
  _pending = request;
  const auto now = State().State.Value();
  if (now == WindowState::Opened || now == WindowState::Opening) Apply(request.GetRequest());
  State().OpenCommand.Execute();
}

void ChoiceDialog::Apply(const PromptRequest& content) {
  const auto* confirm = FindOption(content, 1);
  const auto* decline = FindOption(content, 0);
  _title->SetText(content.Text);
  Offer(*_firstButton, *_firstLabel, content.IsWarning ? nullptr : confirm);
  Offer(*_warningButton, *_warningLabel, content.IsWarning ? confirm : nullptr);
  Offer(*_secondButton, *_secondLabel, decline);
  // The answer if the player closes the dialog without choosing. If there is only one, it is that one.
  _answer = decline ? PromptRequest::Dismissed : PromptRequest::Confirmed;
}

void ChoiceDialog::Choose(int code) {
  // Ignores clicks while the window is still opening, and a second click once it is closing, so
  // the first choice stands.
  if (State().State.Value() != WindowState::Opened) return;
  _answer = code;
  State().CloseCommand.Execute();
}

void ChoiceDialog::Answer() {
  const auto request = std::exchange(_pending, std::nullopt);  // the answer may lead to the next question at once
  if (!request) return;
  request->Publish(_answer);
  request->Complete();
}

}  // namespace ui
