// Reports what is touched in the world: converts gestures on the screen to world coordinates, as seen by the world
// camera. There is one for the whole program; the container provides its events.
#pragma once

#include "engine/objects/component.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class PointerWorldBridge final : public engine::Component {
 public:
  void Construct(TouchInputEvents& touches, CameraRig& cameras);

  ObjectPointerEvents& GetComponentHandle();

 private:
  void OnPointerDown(const PointerSample& sample);
  void OnPointerUp(const PointerSample& sample);
  void OnDrag(const DragRecord& drag);
  void OnTap(const PointerSample& sample);
  PointerSample ToWorld(PointerSample sample) const;

  CameraRig* _cameras = nullptr;
  std::shared_ptr<ObjectPointerEvents> _handle;
  bool _isPressed = false, _isDragging = false;
};

}  // namespace ui
