/*
 * Moves the target of a CameraZoomPan sideways each frame, by the arrow keys at a constant pace
 * and by sideways scrolling with a growing factor. Update measures how long scrolling has gone on,
 * SpeedAfter turns that time into the factor, and both inputs add up to one step.
 */
#include "ui/gestures/debug_scroll_camera.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "ui/gestures/camera_zoom_pan.h"
#include "ui/gestures/touch_input.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(DebugScrollCamera);

float DebugScrollCamera::SpeedAfter(float seconds, float before) {
  constexpr std::pair<float, float> Steps[] = {{1.9f, 4}, {1.8f, 3},    {1.7f, 2.8f}, {1.6f, 2.5f}, {1.5f, 2.2f},
                                               {1.4f, 2}, {1.3f, 1.8f}, {1.2f, 1.6f}, {1.1f, 1.4f}, {1, 1.2f}};
  // The steps run from long to short and the first match wins: 1.75 s passes 1.7 and gives 2.8.
  for (const auto& [from, speed] : Steps) {
    if (seconds > from) return speed;
  }
  return seconds < 1 ? 1 : before;
}

void DebugScrollCamera::Update() {
  constexpr float KeySpeed = 12;   // in units a second
  constexpr float MaxRest = 0.3f;  // a wheel turns in notches
  if (TouchInput::IsUiSelectionActive()) return;
  const Input& input = Input::Get();
  float way = 0;
  if (input.IsKeyHeld(Key::Left)) way -= KeySpeed * Clock::RealDelta();
  if (input.IsKeyHeld(Key::Right)) way += KeySpeed * Clock::RealDelta();
  const float scrolled = TouchInput::IsOnControl(input.MousePosition()) ? 0 : input.Scroll().x;  // a list scrolls then
  _still = scrolled == 0 ? _still + Clock::RealDelta() : 0;
  // Gaps of up to MaxRest count as scrolling, so the notches of a wheel add up to one run.
  _seconds = _still > MaxRest ? 0 : _seconds + Clock::RealDelta();
  _speed = SpeedAfter(_seconds, _speed);
  way -= scrolled * _speed;
  auto& camera = Get<CameraZoomPan>();
  const Vec2 goal = camera.Target() + Vec2{way, 0};
  // A step that would leave the bounds is dropped whole, not shortened to reach the edge.
  if (way != 0 && camera.Bounds().Contains(goal)) camera.MoveTarget(goal);
}

}  // namespace ui
