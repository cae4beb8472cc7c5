/*
 * Steers the camera in each late update toward a target place and size. The setters just store
 * targets; LateUpdate first applies a changed object scale, then, once bounds have come, smooths
 * size and position toward them. Awake must run before the bounds arrive, because the limits
 * derive from the default size.
 */
#include "ui/gestures/camera_zoom_pan.h"

#include "engine/base/clock.h"

namespace ui {

using namespace engine;

namespace {

constexpr float AtOnce = 0.001f;  // seconds
constexpr float FlightTime = 0.1f;
constexpr float BoundsPull = 1;

}  // namespace

void CameraZoomPan::Awake() {
  _defaultSize = GetCamera().OrthographicSize();
  _target = _position = GetTransform().Position().XY();
}

void CameraZoomPan::OnBoundsRect(const Rect& rect) {
  _bounds = Outline::Around(BuildPolygon(rect));
  const float fitting = Max(rect.width / (GetCamera().Aspect() * 2), rect.height / 2);
  _minSize = _defaultSize / 2;
  // For 40 by 20 units at aspect 2 and default 5, fitting is 10, so the limit is Min(15, 10) = 10.
  _maxSize = Max(_defaultSize, Min(_defaultSize * 3, fitting));  // small levels fit already
}

void CameraZoomPan::SetZoom(float size, float smoothing) {
  _zoomSmoothing = smoothing;
  _targetSize = Clamp(size, _minSize, _maxSize);
}

void CameraZoomPan::MoveTarget(Vec2 target) {
  _isFlying = false;
  _target = target;
}

void CameraZoomPan::FocusOn(Vec2 target) {
  _isFlying = true;
  _target = target;
}

void CameraZoomPan::FollowScale() {
  const float scale = GetTransform().LocalScale().y, change = scale / std::exchange(_scale, scale);
  if (change == 1) return;
  for (float* size : {&_targetSize, &_defaultSize, &_minSize, &_maxSize}) *size *= change;
  GetCamera().SetOrthographicSize(GetCamera().OrthographicSize() * change);
}

void CameraZoomPan::LateUpdate() {
  FollowScale();
  if (_bounds.points.empty()) return;  // there is nothing to see yet
  const float step = Clock::GameDelta();
  Camera& camera = GetCamera();
  // Zero means no zoom target yet; SetZoom before the bounds gives 0 as well, since both limits
  // are still 0.
  if (_targetSize > 0) {
    camera.SetOrthographicSize(SmoothDamp(camera.OrthographicSize(), _targetSize, _zoomVelocity, _zoomSmoothing, step));
  }
  _position = SmoothDamp(_position, Goal(), _velocity, _isFlying ? FlightTime : AtOnce, step);
  GetTransform().SetPosition(Vec3(_position, GetTransform().Position().z));
}

Vec2 CameraZoomPan::Goal() const {
  if (IsInside()) return _target;
  const Vec2 inside = _bounds.Closest(_target);
  const float distance = Distance(inside, _target);
  // At 3 units outside, the factor is 1 - 1 / 5 = 0.8, so the view rests 0.6 units beyond the
  // edge.
  return Lerp(_target, inside, 1 - 1 / (BoundsPull * (distance + 1) + 1));
}

}  // namespace ui
