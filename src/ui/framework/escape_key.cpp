/*
 * Turns a press of the escape key into a click on the Button of the same object, checked in
 * LateUpdate and only while that button is on top.
 */
#include "ui/framework/escape_key.h"

#include "engine/assets/component_type.h"
#include "engine/input/input.h"
#include "engine/ui/controls.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(EscapeKey);

void EscapeKey::LateUpdate() {
  if (!Input::Get().IsKeyDown(Key::Escape)) return;
  auto& button = Get<Button>();
  if (button.IsOnTop()) button.Click();
}

}  // namespace ui
