/*
 * Passes screen gestures on as world events, with positions converted by the camera rig. Gestures
 * that arrive while there is no world camera are dropped. A press and a drag exclude each other:
 * the start of a drag first ends the press, and two flags remember which of them is under way.
 */
#include "ui/gestures/pointer_world_bridge.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(PointerWorldBridge);

void PointerWorldBridge::Construct(TouchInputEvents& touches, CameraRig& cameras) {
  _cameras = &cameras;
  const auto bind = [&](const auto& events, auto handler) {
    // The handler is captured by value, because it is called long after bind has returned.
    events.Subscribe(*this, [this, handler](const auto& event) {
      if (_cameras->WorldCamera.Value()) (this->*handler)(event);
    });
  };
  bind(touches.PointerDown, &PointerWorldBridge::OnPointerDown);
  bind(touches.PointerUp, &PointerWorldBridge::OnPointerUp);
  bind(touches.CentroidDragged, &PointerWorldBridge::OnDrag);
  bind(touches.Tapped, &PointerWorldBridge::OnTap);
  bind(touches.DoubleTapped, &PointerWorldBridge::OnTap);
}

ObjectPointerEvents& PointerWorldBridge::GetComponentHandle() {
  // Created on first use, so the events can be requested before Construct has run.
  if (!_handle) _handle = foundation::ZerrelExtensions::FromComponent<ObjectPointerEvents>(*this);
  return *_handle;
}

void PointerWorldBridge::OnPointerDown(const PointerSample& sample) {
  _isPressed = true;
  GetComponentHandle().PointerDown.Publish(ToWorld(sample));
}

void PointerWorldBridge::OnPointerUp(const PointerSample& sample) {
  // The flag lets a press end only once: after a drag has ended it, the real lifting of the finger
  // publishes nothing.
  if (std::exchange(_isPressed, false)) GetComponentHandle().PointerUp.Publish(ToWorld(sample));
}

void PointerWorldBridge::OnDrag(const DragRecord& drag) {
  if (drag.phase == PointerPhase::Began) _isDragging = true;
  // Skips the rest of a drag whose beginning was dropped for lack of a camera.
  if (!_isDragging) return;
  if (drag.phase == PointerPhase::Ended) {
    _isDragging = false;
  } else {
    OnPointerUp({drag.pointerId, PointerPhase::Ended, drag.to, drag.pressure});
  }
  const auto toWorld = [this](Vec2 place) { return _cameras->ScreenToWorld(place); };
  GetComponentHandle().Dragged.Publish(
      {drag.pointerId, drag.phase, toWorld(drag.from), toWorld(drag.to), drag.pressure});
}

void PointerWorldBridge::OnTap(const PointerSample& sample) { GetComponentHandle().Tapped.Publish(ToWorld(sample)); }

PointerSample PointerWorldBridge::ToWorld(PointerSample sample) const {
  sample.position = _cameras->ScreenToWorld(sample.position);
  return sample;
}

}  // namespace ui
