// Beside a Button: keys that press it, too, unless something covers it.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "ui/framework/view_state.h"

namespace ui {

// The ways out that always stand on the screen. Windows close by themselves (WindowSettings::AllowBackClose).
class EscapeKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void LateUpdate() override;  // when the key has closed a window, that still covers the button
};

// The one button that matters most on a screen: Enter and the space bar press it.
class EnterKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void Construct(UiViewState* window) { _window = window; }
  void Update() override;

 private:
  UiViewState* _window = nullptr;
  double _openSince = 0;  // who still jumps when a window comes presses nothing
};

// Takes back what was done last: Control and Z press it.
class UndoKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void Update() override;
};

}  // namespace ui
