/*
 * Turns drags into wished-for places and publishes them, leaving its own Position alone.
 */
#include "screens/param_editors/gizmo_handle.h"

#include "engine/assets/component_type.h"

namespace ui {

REGISTER_COMPONENT(GizmoHandle);

void GizmoHandle::Init(CameraRig& cameras) {
  _cameras = &cameras;
  Bind(Position, cameras);
  SetInteractable(false);
}

void GizmoHandle::SetInteractable(bool isInteractable) {
  _isInteractable = isInteractable;
  Get<engine::Graphic>().SetTakesHits(isInteractable);
}

void GizmoHandle::OnBeginDrag(const engine::PointerEvent& event) {
  // Prevents a jump to the finger: with the knob at 1 and the finger at 1.1, the grip is -0.1.
  if (_cameras) _grip = Position.Value().XY() - _cameras->ScreenToWorld(event.start);
}

void GizmoHandle::OnDrag(const engine::PointerEvent& event) {
  if (_isInteractable) DragTargets.Publish(_cameras->ScreenToWorld(event.position) + _grip);
}

}  // namespace ui
