/*
 * Lifting the finger, sliding off and being disabled all end the press through SetPressed; the
 * Panel is optional.
 */
#include "ui/gestures/press_area.h"

#include "engine/assets/component_type.h"
#include "engine/ui/graphic.h"

namespace ui {

REGISTER_COMPONENT(PressArea);

void PressArea::SetPressed(bool isPressed) {
  if (auto* panel = Find<engine::Panel>()) panel->SetPressed(isPressed);
  _pressed.Set(isPressed);
}

}  // namespace ui
