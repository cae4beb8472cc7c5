/*
 * On a click, asks the WindowModel for the window named in _window, waits for its state and
 * executes the open command on it. Awake only connects the click; nothing is requested before.
 */
#include "ui/framework/open_window_button.h"

#include "engine/assets/component_type.h"
#include "engine/ui/controls.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(OpenWindowButton);

void OpenWindowButton::Awake() {
  Get<Button>().Clicked().Subscribe(*this, [this] { Run(OpenAsync()); });
}

Task<> OpenWindowButton::OpenAsync() {
  const Ref<UiViewState> window = co_await _windows->OpenAsync(_window);
  if (window) window->OpenCommand.Execute();  // otherwise the manager has logged why
}

}  // namespace ui
