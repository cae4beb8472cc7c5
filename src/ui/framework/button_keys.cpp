/*
 * Turns keys into clicks on the Button beside them, through Press, which ignores a covered button.
 * EscapeKey notes the key in Update and presses in LateUpdate; the other two press in Update.
 */
#include "ui/framework/button_keys.h"

#include <utility>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/ui/controls.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(EscapeKey);
REGISTER_COMPONENT(EnterKey);
REGISTER_COMPONENT(UndoKey);

static void Press(Button& button) {
  if (button.IsOnTop()) button.Click();
}

void EscapeKey::Update() { _isPressed = Input::Get().IsKeyDown(Key::Escape) && Get<Button>().IsOnTop(); }

void EscapeKey::LateUpdate() {
  // The note is cleared even if Press refuses, so a key press can't take effect in a later frame.
  if (std::exchange(_isPressed, false)) Press(Get<Button>());
}

void EnterKey::Update() {
  constexpr double Pause = 0.4;  // seconds
  // Moves the limit on in each frame in which the window isn't open: last seen so at 10.0, keys
  // count from 10.4. Without a window the limit stays 0.
  if (_window && _window->State.Value() != WindowState::Opened) _openSince = Clock::RealTime() + Pause;
  if (Clock::RealTime() < _openSince) return;
  const Input& input = Input::Get();
  if (input.IsKeyHeld(Key::LeftAlt) || input.IsKeyHeld(Key::RightAlt)) return;  // Alt+Enter toggles full screen
  const bool isTyping = EventSystem::Get().Selected() != nullptr;               // then a space is a letter
  if (input.IsKeyDown(Key::Enter) || (input.IsKeyDown(Key::Space) && !isTyping)) Press(Get<Button>());
}

void UndoKey::Update() {
  const Input& input = Input::Get();
  const bool isControlHeld = input.IsKeyHeld(Key::LeftControl) || input.IsKeyHeld(Key::RightControl);
  if (isControlHeld && input.IsKeyDown(Key('z'))) Press(Get<Button>());
}

}  // namespace ui
