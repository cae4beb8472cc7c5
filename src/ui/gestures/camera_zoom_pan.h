// A camera that moves smoothly to its target and zooms within limits. If the target is beyond its bounds, it goes only
// part of the way, as if held by a rubber band. The scale of its object enlarges the view.
#pragma once

#include "engine/physics/outline.h"
#include "ui/gestures/camera_bounds.h"

namespace ui {

class CameraZoomPan : public CameraBoundsBase {
 public:
  static auto Fields() { return CameraBoundsBase::Fields(); }

  void MoveTarget(engine::Vec2 target);  // at once
  void FocusOn(engine::Vec2 target);     // flies there
  void SetZoom(float size, float smoothing);

  engine::Vec2 Target() const { return _target; }
  float TargetSize() const { return _targetSize; }
  float DefaultSize() const { return _defaultSize; }
  float MinSize() const { return _minSize; }
  float MaxSize() const { return _maxSize; }
  bool IsInside() const { return _bounds.Contains(_target); }
  const engine::Outline& Bounds() const { return _bounds; }

  void Awake() override;  // takes the camera's position and size as start and default
  void LateUpdate() override;

 protected:
  void OnBoundsRect(const engine::Rect& rect) override;
  // The shape of a level or map in the world.
  virtual std::vector<engine::Vec2> BuildPolygon(const engine::Rect& rect) const = 0;

  bool IsFlying() const { return _isFlying; }

 private:
  engine::Vec2 Goal() const;
  void FollowScale();

  engine::Outline _bounds;
  engine::Vec2 _target, _position, _velocity;
  bool _isFlying = false;  // slowly enough to be followed with the eyes
  float _targetSize = 0, _zoomVelocity = 0, _zoomSmoothing = 0.001f;
  float _defaultSize = 0, _minSize = 0, _maxSize = 0;
  float _scale = 1;
};

}  // namespace ui
