// Beside a Button: the escape key presses it, too, unless something covers it. Windows close by themselves
// (WindowSettings::AllowBackClose); this is for the ways out that always stand on the screen.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"

namespace ui {

class EscapeKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void LateUpdate() override;  // when the key has closed a window, that still covers the button
};

}  // namespace ui
