/*
 * Turns one finger's press and drag into a command. A press records place and time, and a drag
 * that gets far enough from that place becomes a swipe at once, without waiting for the finger to
 * lift. A quick release without a swipe becomes a tap.
 */
#include "ui/gestures/swipe_area.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/graphics/screen.h"
#include "engine/streams/combine.h"
#include "ui/gestures/finger_filter.h"

namespace ui {

using namespace engine;
using namespace foundation;

REGISTER_COMPONENT(SwipeArea);

namespace {

constexpr float MaxTap = 0.6f;

// On a screen 1080 pixels high, a swipe needs 36 pixels.
float SwipeReach() { return static_cast<float>(Screen::Size().y) / 30; }

GestureCommand SwipeTowards(Vec2 way) {
  // The longer axis decides, and a tie counts as sideways: (-10, 20) is up, (30, 30) is right.
  if (std::abs(way.x) < std::abs(way.y)) {
    if (way.y < 0) return std::make_shared<DownCommand>();
    return std::make_shared<UpCommand>();
  }
  if (way.x < 0) return std::make_shared<LeftCommand>();
  return std::make_shared<RightCommand>();
}

}  // namespace

void SwipeArea::Bind(const TouchInputEvents& touches, const CameraRig& rig) {
  const auto isHere = [this, &rig](Vec2 place) { return rig.IsScreenPointInRect(Get<RectTransform>(), place); };
  // The filter checks the area only when a finger comes down, so a release outside still arrives.
  Merge(touches.PointerDown, touches.PointerUp)
      .Where(IndexedRefAlt([isHere](const PointerSample& sample) { return isHere(sample.position); }))
      .Subscribe(*this, [this](const PointerSample& sample) {
        if (sample.phase == PointerPhase::Began) {
          OnPress(sample.position);
        } else {
          OnRelease();
        }
      });
  touches.Dragged.Where(IndexedRef([isHere](const DragRecord& drag) { return isHere(drag.to); }))
      .Subscribe(*this, [this](const DragRecord& drag) { OnTouch(drag); });
  // Outside the area, a tap is a plain tap.
  Merge(touches.Tapped, touches.DoubleTapped).Subscribe(*this, [this, isHere](const PointerSample& tap) {
    if (!isHere(tap.position)) _command.Set(std::make_shared<TapCommand>());
  });
}

void SwipeArea::OnPress(Vec2 position) {
  // A press during a tracked drag must not move the point the swipe is measured from.
  if (_isTracking) return;
  _start = position;
  _pressTime = Clock::RealTime();
  _mayBeTap = true;
}

void SwipeArea::OnRelease() {
  const bool isInTime = static_cast<float>(Clock::RealTime() - _pressTime) <= MaxTap;
  if (std::exchange(_mayBeTap, false) && isInTime) _command.Set(std::make_shared<TapCommand>());
}

void SwipeArea::OnTouch(const DragRecord& drag) {
  switch (drag.phase) {
    case PointerPhase::Began:
      _isTracking = true;
      return;
    case PointerPhase::Moved:
      if (!_isTracking || Distance(drag.to, _start) < SwipeReach()) return;
      // Ends tracking so that one drag gives one swipe, and rules out a tap on release. The
      // command then stays until the drag ends.
      _isTracking = _mayBeTap = false;
      _command.Set(SwipeTowards(drag.to - _start));
      return;
    case PointerPhase::Ended:
      _isTracking = false;
      // A tap with a trembling finger also ends a drag. Its command has only just been set, and must stay.
      if (!dynamic_cast<TapCommand*>(_command.Value().get())) _command.Set(NoCommand::Shared());
  }
}

}  // namespace ui
