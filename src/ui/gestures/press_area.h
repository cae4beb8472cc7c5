// An area that reports whether a finger is on it. A Panel on the same object sinks in while there is one.
#pragma once

#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "engine/ui/event_system.h"

namespace ui {

class PressArea final : public engine::Component,
                        public engine::TakesPress,
                        public engine::TakesHover,
                        public engine::TakesClick {
 public:
  const engine::ReadOnlyProperty<bool>& Pressed() const { return _pressed; }
  const engine::Stream<engine::Unit>& Clicked() const { return _clicked; }

  void OnPointerDown(const engine::PointerEvent&) override { SetPressed(true); }
  void OnPointerUp(const engine::PointerEvent&) override { SetPressed(false); }
  void OnPointerExit(const engine::PointerEvent&) override { SetPressed(false); }
  void OnClick(const engine::PointerEvent&) override { _clicked.Publish(); }
  void OnDisable() override { SetPressed(false); }

 private:
  void SetPressed(bool isPressed);

  engine::Property<bool> _pressed;
  engine::Subject<engine::Unit> _clicked;
};

}  // namespace ui
