/*
 * Turns drags, pinches and the wheel into moves of the camera's target and changes of its zoom.
 * While a finger drags, OnDrag also tracks its speed; on release that speed either carries on as a
 * glide, which LateUpdate advances each frame, or the target returns inside the bounds. The three
 * rigs differ in the shape of their bounds and in where they start.
 */
#include "ui/gestures/camera_gesture_control.h"

#include <cmath>

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/streams/combine.h"
#include "foundation/cells/grid_coords.h"

namespace ui {

using namespace engine;
using foundation::GridCoords;

REGISTER_COMPONENT(RectGestureCamera);
REGISTER_COMPONENT(CenterCameraRig);
REGISTER_COMPONENT(FocusCameraRig);

namespace {

constexpr float SlowestGlide = 5;
constexpr float GlideSmoothing = 0.1f;  // how long a glide takes to slow down
constexpr float DragSmoothing = 0.08f;  // how long the finger's speed counts
constexpr float ZoomAtOnce = 0.001f;

template <class Corners>
std::vector<Vec2> AsList(const Corners& corners) {
  return {corners.begin(), corners.end()};
}

}  // namespace

void CameraGestureControl::Construct(ObjectPointerEvents& pointer, TouchInputEvents& touches) {
  pointer.Dragged.Subscribe(*this, [this](const DragRecord& drag) {
    if (drag.phase == PointerPhase::Moved) OnDrag(drag);
    if (drag.phase == PointerPhase::Ended) OnRelease();
  });
  if (!_isZoomable) return;
  touches.PinchBegan.Subscribe(*this, [this](const PinchTouches& pinch) {
    // Stops a zoom still under way and gives TargetSize a value, which OnPinch multiplies.
    SetZoom(GetCamera().OrthographicSize(), ZoomAtOnce);
    _pinchDistance = pinch.Distance();
  });
  touches.PinchMoved.Subscribe(*this, [this](const PinchTouches& pinch) { OnPinch(pinch); });
  touches.PinchEnded.Subscribe(*this, [this] { OnRelease(); });
  touches.Scrolled.Subscribe(*this, [this](float notches) {
    constexpr float Notch = 0.88f, Smoothing = 0.08f;
    // Starts from the size aimed at, so that quick notches add up. Two notches from size 10 give
    // 10 * 0.88 * 0.88 = 7.744; negative ones enlarge the view.
    const float size = TargetSize() > 0 ? TargetSize() : GetCamera().OrthographicSize();
    SetZoom(size * std::pow(Notch, notches), Smoothing);
  });
}

void CameraGestureControl::OnDrag(const DragRecord& drag) {
  if (Locked.Value()) {
    _isGliding = false;
    return;
  }
  _isDragging = true;
  // Pressure 1 gives a factor of 1, pressure 2 gives 1.5 and pressure 3 gives 2.
  const float firmness = InverseLerp(1, 3, drag.pressure) + 1;  // a firm press moves it further
  // The camera goes against the finger, so the ground seems to stick to it.
  const Vec2 step = (drag.from - drag.to) * firmness;
  MoveTarget(Target() + step);
  // While the game is paused no time passes, and the speed would be a division by zero.
  if (const float time = Clock::GameDelta(); time > 0) {
    _glideVelocity = SmoothDamp(_glideVelocity, step / time, _glideAcceleration, DragSmoothing, time);
  }
}

void CameraGestureControl::OnRelease() {
  _isDragging = false;
  // Outside the bounds there is no glide, whatever the speed: the way back comes first.
  _isGliding = IsInside() && _glideVelocity.Length() > SlowestGlide;
  if (_isGliding) return;
  _glideVelocity = _glideAcceleration = {};
  ReturnInside();
}

void CameraGestureControl::OnPinch(const PinchTouches& touches) {
  const float closer = _pinchDistance - touches.Distance();
  _pinchDistance = touches.Distance();
  // Fingers 100 pixels closer on a view 1000 wide give 1 + 3 * 0.1 = 1.3, so the view grows by 30
  // percent.
  SetZoom(TargetSize() * (1 + 3 * closer / static_cast<float>(GetCamera().PixelWidth())), ZoomAtOnce);
}

void CameraGestureControl::LateUpdate() {
  CameraZoomPan::LateUpdate();
  if (IsFlying()) _isGliding = false;  // sent elsewhere
  if (_isGliding && !_isDragging) Glide();
}

void CameraGestureControl::Glide() {
  const float time = Clock::GameDelta();
  _glideVelocity = SmoothDamp(_glideVelocity, {}, _glideAcceleration, GlideSmoothing, time);
  MoveTarget(Target() + _glideVelocity * time);
  if (_glideVelocity.Length() > SlowestGlide) return;
  _isGliding = false;
  // The glide may have carried the target out of bounds, which is corrected only now that it is
  // slow.
  ReturnInside();
}

void CameraGestureControl::ReturnInside() {
  if (!IsInside()) FocusOn(Bounds().Closest(Target()));
}

// --- Over a level

void RectGestureCamera::OnBoundsRect(const Rect& rect) {
  CameraGestureControl::OnBoundsRect(rect);
  // Comes after the base call, so that the centre is that of the new bounds. Later changes of the
  // same level leave the camera where the player put it.
  if (std::exchange(_isFirst, false)) MoveTarget(Bounds().Bounds().Centre());
}

void RectGestureCamera::OnNoBounds() {
  ResetZoom();
  // The next level is centred again.
  _isFirst = true;
}

std::vector<Vec2> RectGestureCamera::BuildPolygon(const Rect& rect) const {
  return AsList(GridCoords::GetRectCorners(rect));
}

// --- Over the map

void CenterCameraRig::OnBoundsRect(const Rect& rect) {
  CameraGestureControl::OnBoundsRect(rect);
  if (std::exchange(_isFirst, false)) MoveToColliderCenter();  // it stays where it is when the map grows
}

void CenterCameraRig::MoveToColliderCenter() { MoveTarget(Bounds().Bounds().Centre()); }

std::vector<Vec2> CenterCameraRig::BuildPolygon(const Rect& rect) const {
  return AsList(GridCoords::GetIsoRectCorners(rect));
}

FocusCameraRig::FocusCameraRig() : _focus(GridCoords::CellToIso({2, 2})) {
  // The first Refresh shows what is in focus then.
  CombineLatest(_focus, _refresh).Take(1).Subscribe(*this, [this](Vec3 focus, Unit) { MoveTarget(focus.XY()); });
  // Waits until the focus has rested for 0.4 s, so a focus moving in small steps causes one flight
  // instead of many.
  _focus.Changes().Throttle(0.4f).Subscribe(*this, [this](Vec3 focus) { FocusOn(focus.XY()); });
}

void FocusCameraRig::Bind(const Stream<Vec2>& cells) {
  _focus.Follow(*this, cells.Select([](Vec2 cell) { return GridCoords::CellToIso(cell); }));
}

std::vector<Vec2> FocusCameraRig::BuildPolygon(const Rect& rect) const {
  return AsList(GridCoords::GetIsoRectCorners(rect));
}

}  // namespace ui
