// Cameras that the player moves with one finger and zooms with two, or with the wheel. Released in motion, they glide
// on; beyond their bounds, they return.
//
//   {"name": "camera", "Camera": {}, "FocusCameraRig": {}}      in a scene; the container injects the rest
#pragma once

#include "engine/container/resolver.h"
#include "ui/gestures/camera_zoom_pan.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class CameraGestureControl : public CameraZoomPan {
 public:
  static auto Fields() {
    return engine::FieldList(CameraZoomPan::Fields(), engine::Field("zooms", &CameraGestureControl::_isZoomable));
  }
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

  bool _isZoomable = true;  // by the player
  bool _isDragging = false, _isGliding = false;
  engine::Vec2 _glideVelocity, _glideAcceleration;
  float _pinchDistance = 0;
};

// Over a level in its editor; starts in the middle of each.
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

// Over the map, at its focus: starts there at the first Refresh, then flies wherever the focus has moved, once it has
// come to rest.
class FocusCameraRig final : public CameraGestureControl {
 public:
  static auto Fields() { return CameraGestureControl::Fields(); }
  FocusCameraRig();

  void Bind(const engine::Stream<engine::Vec2>& cells);  // columns and rows; may lie between two cells
  void Refresh() { _refresh.Publish(); }                 // the map is built

 private:
  std::vector<engine::Vec2> BuildPolygon(const engine::Rect& rect) const override;

  engine::Property<engine::Vec3> _focus;
  engine::Subject<engine::Unit> _refresh;
};

}  // namespace ui
