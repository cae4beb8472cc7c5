/*
 * Guards when a window may open or close, and remembers the latest request so that CatchUp can
 * repeat one that came too early.
 */
#include "ui/framework/view_state.h"

namespace ui {

using namespace engine;

// Executable only in the state `from`: opening needs Closed, closing needs Opened.
UiViewState::MoveCommand::MoveCommand(UiViewState& view, WindowState from)
    : Command(view.State.Select([from](WindowState state) { return state == from; })), _view(view) {}

bool UiViewState::MoveCommand::Execute(bool isInstant) {
  // Stored before the attempt, so that a refused request is kept for CatchUp.
  _view._lastWish = {this, isInstant};
  return Command::Execute(isInstant);
}

UiViewState::UiViewState()
    : OnClosing(When(WindowState::Closing)),
      OnClosed(When(WindowState::Closed)),
      OnOpening(When(WindowState::Opening)),
      OnOpened(When(WindowState::Opened)),
      OpenCommand(*this, WindowState::Closed),
      CloseCommand(*this, WindowState::Opened),
      BackCommand(Settings.Select([](WindowSettings s) { return s.StoreInClosableQueue && s.AllowBackClose; })) {
  BackCommand.Subscribe(_life, [this] { CloseCommand.Execute(); });
  // Buttons execute them as plain commands, which counts as a request, too.
  for (auto* command : {&OpenCommand, &CloseCommand}) {
    command->Subscribe(_life, [this, command](bool isInstant) { _lastWish = {command, isInstant}; });
  }
}

void UiViewState::CatchUp() {
  if (!_lastWish) return;
  // A copy, because Execute writes _lastWish again. A wish already fulfilled does no harm: once
  // Opened, OpenCommand refuses.
  const auto [command, isInstant] = *_lastWish;
  command->Execute(isInstant);
}

Stream<WindowState> UiViewState::When(WindowState state) const {
  return State.Where([state](WindowState now) { return now == state; });
}

}  // namespace ui
