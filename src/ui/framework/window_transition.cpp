/*
 * Takes a window from state to state: a command sets Opening or Closing, the subclass animates in
 * Show or Hide, and then OnShown or OnHidden sets the final state and catches up with a command
 * that came meanwhile.
 */
#include "ui/framework/window_transition.h"

namespace ui {

using namespace engine;

void WindowTransition::Awake() {
  _state = &Get<UiViewBase>().State();
  Init();
  _state->CloseCommand.Subscribe(*this, [this](bool isInstant) { Close(isInstant); });
  _state->OpenCommand.Subscribe(*this, [this](bool isInstant) { Open(isInstant); });
  if (_closesOnStart) {
    Close(true);
  } else {
    _state->CatchUp();
  }
}

void WindowTransition::Open(bool isInstant) {
  if (_content) _content->SetActive(true);
  _state->State.Set(WindowState::Opening);
  Show(isInstant);
  // It may have been closed again at once.
  const auto now = _state->State.Value();
  // An instant Show reaches CatchUp before it returns, so a close may already have run; then no
  // shadow is requested.
  const bool isShown = now == WindowState::Opening || now == WindowState::Opened;
  if (_hasShadow && isShown) _state->ShadowRequest.Execute({_state, _shadowColor});
}

void WindowTransition::Close(bool isInstant) {
  _state->State.Set(WindowState::Closing);
  Hide(isInstant);
}

void WindowTransition::OnShown() {
  _state->State.Set(WindowState::Opened);
  _state->CatchUp();
}

void WindowTransition::OnHidden() {
  if (_content) _content->SetActive(false);
  _state->State.Set(WindowState::Closed);
  _state->CatchUp();
}

}  // namespace ui
