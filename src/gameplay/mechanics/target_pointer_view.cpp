/*
 * Each frame, picks a place and an angle for the pointer and glides it there. FindAim tries the
 * place above the target, then one just short of it, then the surroundings of the character, and
 * at last the edge of the screen. Move smooths the result in world coordinates, then carries it
 * through the viewport to the overlay camera. Distances on screen are shares of its width, so the
 * aspect ratio enters wherever viewport coordinates are measured.
 */
#include "gameplay/mechanics/target_pointer_view.h"

#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "foundation/views/tween_visibility.h"

namespace gameplay {

using engine::Rect;
using engine::Vec2;

REGISTER_COMPONENT(TargetPointerView);

void TargetPointerView::Construct(ui::KeyedHandlerHost& targets, ui::CameraRig& cameras, CharacterContext& character) {
  _cameras = &cameras;
  _character = &character;
  // A new target counts only once the marker has stayed the same for 0.1 seconds, so brief changes
  // do not make the pointer flicker.
  _target.Follow(*this, targets.Markers.Current().Throttle(0.1f));
  character.Position.Subscribe(*this, [this] { _animator->SetBool(IdleParameter, false); });
  character.Position.Throttle(1).Subscribe(*this, [this] { _animator->SetBool(IdleParameter, true); });
}

void TargetPointerView::Update() {
  // The helpers below use both cameras without checking them again.
  if (!_cameras->WorldCamera.Value() || !_cameras->OverlayCamera.Value()) return;
  const auto target = _target.Value();
  SetShown(static_cast<bool>(target));
  if (target) {
    Move(FindAim(target->Position().XY()));
  } else {
    // The next target makes the pointer appear in place instead of gliding over from the last one.
    _isFresh = true;
  }
}

TargetPointerView::Aim TargetPointerView::FindAim(Vec2 target) const {
  const Vec2 above = target + Vec2(0, _heightOffset);
  if (IsInSight(above)) return {.place = above, .isOverTarget = true};

  const Vec2 way = target - _character->Position.Value();
  const float angle = engine::SignedAngle({0, -1}, way);
  // Stops short of the target on the character's side: with the character at 0, 0, the target at
  // 5, 0 and an offset of 1, this is 4, 0.
  const Vec2 before = target - way.Normalized() * _heightOffset;
  if (IsInSight(before)) return {.place = before, .angle = angle};
  Vec2 place = PointTowardCharacter(before);
  if (!SafeRect().Contains(place)) place = ClampToEdge(before);
  return {.place = _cameras->ViewportToWorld(place), .angle = angle};
}

void TargetPointerView::Move(Aim aim) {
  const bool isSmooth = _smoothTime > 0 && !std::exchange(_isFresh, false);
  if (isSmooth) {
    const float step = engine::Clock::GameDelta();
    aim.place = engine::SmoothDamp(_position, aim.place, _velocity, _smoothTime, step);
    aim.angle =
        engine::SmoothDampAngle(_pointer->GetTransform().LocalRotation(), aim.angle, _angleVelocity, _smoothTime, step);
  } else {
    // Leftover speed would carry into the next smoothed step, and would delay the arrived state
    // below.
    _velocity = {};
    _angleVelocity = 0;
  }
  _position = aim.place;
  _animator->SetBool(ArrivedParameter, aim.isOverTarget && _velocity.Length() < 0.1f);

  const Rect safe = SafeRect();
  const Vec2 place = _cameras->WorldToViewport(_position);
  _pointer->GetTransform().SetLocalRotation(aim.angle);
  // Clamped again because a smoothed position can lag outside the margins while the camera moves.
  // _position itself stays unclamped, so the smoothing is not disturbed.
  _pointer->GetTransform().SetPosition(_cameras->OverlayViewportToWorld(
      {engine::Clamp(place.x, safe.x, safe.High().x), engine::Clamp(place.y, safe.y, safe.High().y)}));
}

bool TargetPointerView::IsInSight(Vec2 point) const {
  const Vec2 place = _cameras->WorldToViewport(point);
  const Vec2 way = _cameras->WorldToViewport(_character->Position.Value()) - place;
  const float aspect = _cameras->WorldCamera.Value()->Aspect();
  // Dividing y by the aspect turns shares of the height into shares of the width: at an aspect of
  // 2, 0.4 of the height is 0.2 of the width.
  return Vec2(way.x, way.y / aspect).Length() <= _nearDistance && SafeRect().Contains(place);
}

// The point itself, or as near to it as the circle around the character allows.
Vec2 TargetPointerView::PointTowardCharacter(Vec2 point) const {
  const Vec2 character = _cameras->WorldToViewport(_character->Position.Value());
  const Vec2 way = _cameras->WorldToViewport(point) - character;
  const Vec2 direction = way.Normalized();
  const float aspect = _cameras->WorldCamera.Value()->Aspect();
  // Converts the other way: at an aspect of 2 and a near distance of 0.3, the reach is 0.3
  // sideways but 0.6 straight up.
  const float reach = _nearDistance * Vec2(direction.x, direction.y * aspect).Length();
  return character + direction * std::min(way.Length(), reach);
}

Vec2 TargetPointerView::ClampToEdge(Vec2 point) const {
  const Rect safe = SafeRect();
  const Vec2 way = _cameras->WorldToViewport(point) - safe.Centre();
  const float longest = std::max(std::abs(way.x), std::abs(way.y));
  // A point exactly at the centre has no direction and would divide by zero; the middle of the
  // right edge stands in.
  if (longest == 0) return safe.Centre() + Vec2(safe.width / 2, 0);
  // Scales the longer component to half the size, which puts it on the edge: in a rectangle of 0.9
  // by 0.9, a way of 2, 1 becomes 0.45, 0.225.
  return safe.Centre() + way * safe.Size() / (2 * longest);
}

// The same number of pixels is left free on all sides.
Rect TargetPointerView::SafeRect() const {
  // At an aspect of 2, a margin of 0.05 of the height is 0.025 of the width.
  const Vec2 margin{_screenMargin / _cameras->OverlayCamera.Value()->Aspect(), _screenMargin};
  return Rect::FromCorners(margin, Vec2(1, 1) - margin);
}

void TargetPointerView::SetShown(bool isShown) {
  // Update calls this every frame; only a change may start a tween.
  if (std::exchange(_isShown, isShown) == isShown) return;
  engine::GameObject& pointer = _pointer->GetObject();
  if (isShown) {
    pointer.SetActive(true);
    foundation::TweenVisibility::Pop(pointer.GetTransform());
  } else {
    // The object stays active until the tween has finished, or the shrinking would not be seen.
    foundation::TweenVisibility::ScaleHide(*_pointer, [&pointer] { pointer.SetActive(false); });
  }
}

}  // namespace gameplay
