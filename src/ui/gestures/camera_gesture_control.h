// Cameras that the player moves with a finger and zooms with two, or with the wheel. Let go in motion, they glide on;
// beyond their bounds they return.
//
//   {"name": "camera", "Camera": {}, "FocusCameraRig": {}}      in a scene; the container brings the rest
#pragma once

#include "engine/container/resolver.h"
#include "ui/gestures/camera_zoom_pan.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class CameraGestureControl : public CameraZoomPan {
 public:
  static auto Fields() { return CameraZoomPan::Fields(); }
  using ConstructFirst = engine::Classes<CameraBoundsBase>;

  void Construct(ObjectPointerEvents& pointer, TouchInputEvents& touches);

  engine::Property<bool> Locked;  // drags do nothing

  void ResetZoom() { SetZoom(DefaultSize(), 0.03f); }

  void LateUpdate() override;

 private:
  void OnDrag(const DragRecord& drag);
  void OnRelease();
  void OnPinch(const PinchTouches& touches);
  void Glide();
  void ReturnInside();

  bool _isDragging = false, _isGliding = false;
  engine::Vec2 _glideVelocity, _glideAcceleration;
  float _pinchDistance = 0;
};

// Over a level in its editor; begins in the middle of each.
class RectGestureCamera final : public CameraGestureControl {
 public:
  static auto Fields() { return CameraGestureControl::Fields(); }

 private:
  void OnBoundsRect(const engine::Rect& rect) override;
  void OnNoBounds() override;
  std::vector<engine::Vec2> BuildPolygon(const engine::Rect& rect) const override;

  bool _isFirst = true;
};

// Over the map, in its middle.
class CenterCameraRig final : public CameraGestureControl {
 public:
  static auto Fields() { return CameraGestureControl::Fields(); }

  void MoveToColliderCenter();

 private:
  void OnBoundsRect(const engine::Rect& rect) override;
  std::vector<engine::Vec2> BuildPolygon(const engine::Rect& rect) const override;

  bool _isFirst = true;
};

// Over the map, where something happens: it is there at the first Refresh, then flies to wherever the focus has moved
// once that rests.
class FocusCameraRig final : public CameraGestureControl {
 public:
  static auto Fields() { return CameraGestureControl::Fields(); }
  FocusCameraRig();

  void Bind(const engine::Stream<engine::Vec2>& cells);  // columns and rows; what lies between two cells, too
  void Refresh() { _refresh.Publish(); }                 // the map is built

 private:
  std::vector<engine::Vec2> BuildPolygon(const engine::Rect& rect) const override;

  engine::Property<engine::Vec3> _focus;
  engine::Subject<engine::Unit> _refresh;
};

}  // namespace ui
