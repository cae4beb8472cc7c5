// A knob over the world. Dragging does not move it: it reports where it should go, and its owner decides.
//
//   _handle->Init(cameras);
//   _handle->DragTargets.Subscribe(*this, [this](Vec2 place) { _handle->Position.Set(Snap(place)); });
#pragma once

#include "engine/streams/subject.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "ui/gestures/world_anchored_element.h"

namespace ui {

class GizmoHandle : public WorldAnchoredElement, public engine::TakesDrag {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("colored", &GizmoHandle::_colored)); }

  engine::Property<engine::Vec3> Position;  // in the world
  engine::Subject<engine::Vec2> DragTargets;

  void Init(CameraRig& cameras);
  void SetInteractable(bool isInteractable);  // initially it is not
  void SetColor(const engine::Color& color) {
    if (_colored) _colored->SetColor(color);
  }

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;

 private:
  engine::Ref<engine::Graphic> _colored;  // may be absent

  CameraRig* _cameras = nullptr;
  bool _isInteractable = false;
  engine::Vec2 _grip;  // from the finger to its place
};

}  // namespace ui
