// Turns short swipes in its area, and taps anywhere, into commands for the character.
#pragma once

#include "foundation/models/gesture_commands.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class SwipeArea final : public engine::Component {
 public:
  void Bind(const TouchInputEvents& touches, const CameraRig& rig);

  const engine::ReadOnlyProperty<foundation::GestureCommand>& Command() const { return _command; }

 private:
  void OnPress(engine::Vec2 position);
  void OnRelease();
  void OnTouch(const DragRecord& drag);

  engine::Property<foundation::GestureCommand> _command{foundation::NoCommand::Shared()};
  bool _isTracking = false;  // a drag that may become a swipe
  bool _mayBeTap = false;
  engine::Vec2 _start;
  double _pressTime = 0;
};

}  // namespace ui
