// Keys that also press the Button of the same object, unless something covers it.
#pragma once

#include "engine/data/fields.h"
#include "engine/objects/component.h"
#include "ui/framework/view_state.h"

namespace ui {

// For exits that are always on the screen. Windows close by themselves (WindowSettings::AllowBackClose).
class EscapeKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  // A window that the key closes still covers the button here, but in a long frame no longer when the frame ends.
  void Update() override;
  void LateUpdate() override;  // late: the same key must not close what the button opens

 private:
  bool _isPressed = false;
};

// For the main button of a screen: Enter and the space bar press it.
class EnterKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void Construct(UiViewState* window) { _window = window; }
  void Update() override;

 private:
  UiViewState* _window = nullptr;
  double _openSince = 0;  // a player still jumping when a window opens must not press anything
};

// For the undo button: Ctrl+Z presses it.
class UndoKey final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(); }

  void Update() override;
};

}  // namespace ui
