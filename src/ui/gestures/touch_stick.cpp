/*
 * Turns the drags of one finger into a direction, an offset and a jump. Init connects the streams;
 * from then on OnTouch picks the finger that steers and, for each of its steps, moves the base of
 * the stick and computes the result from the distance between finger and base. The arrows and the
 * stick's visibility follow from the published properties. Reset lets go of the finger and returns
 * all outputs to rest.
 */
#include "ui/gestures/touch_stick.h"

#include <array>
#include <cmath>

#include "app/debug_switches.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/streams/combine.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;
using enum foundation::Direction;

REGISTER_COMPONENT(TouchStick);

void TouchStick::Init(const TouchInputEvents& touches, const CameraRig& rig, const Stream<int>& horizontalSensitivity,
                      const Stream<int>& verticalSensitivity) {
  _rig = &rig;
  horizontalSensitivity.Subscribe(*this, [this](int index) { _deadZone.x = DeadZone(index); });
  verticalSensitivity.Subscribe(*this, [this](int index) {
    _deadZone.y = DeadZone(index);
    _isOnFoot = index == 0;
  });

  _upArrow->GetObject().SetActive(Allows(Up));
  _downArrow->GetObject().SetActive(Allows(Down));
  CombineLatest(_isPressed, app::DebugSwitches::HidesPlayControls())
      .Subscribe(*this,
                 [this](bool isPressed, bool isHidden) { _stick->GetObject().SetActive(isPressed && !isHidden); });
  Merge(_direction.AsUnit(), _isJumping.AsUnit()).Subscribe(*this, [this] { ShowDirection(); });

  touches.Dragged.Subscribe(*this, [this](const DragRecord& drag) { OnTouch(drag); });
}

// The share of the radius that a pull must exceed on its axis. With a radius of 120, the three
// steps are 96, 24 and 6 units.
float TouchStick::DeadZone(int sensitivity) {
  switch (sensitivity) {
    case 0:
      return 0.8f;
    case 1:
      return 0.2f;
    case 2:
      return 0.05f;
    default:
      Log::Error("the sensitivity {} is not from 0 to 2", sensitivity);
      return 0.2f;
  }
}

void TouchStick::SetInPlace(bool isInPlace) {
  _isInPlace = isInPlace;
  if (!isInPlace) Reset();
}

void TouchStick::OnTouch(const DragRecord& drag) {
  const bool isOver = drag.phase == PointerPhase::Ended;
  // Entries are not removed when a drag ends, so an old start under the same id must go before
  // try_emplace, which keeps what it finds.
  if (drag.phase == PointerPhase::Began) _starts.erase(drag.pointerId);
  const Vec2 start = _starts.try_emplace(drag.pointerId, drag.to).first->second;
  const bool canBegin = !isOver && _isInPlace && GetObject().IsActive();
  // Any step of a drag can take the stick, not just the first, but it is the drag's start that
  // must lie in the area.
  if (!_finger && canBegin && _rig->IsScreenPointInRect(Get<RectTransform>(), start)) {
    _finger = drag.pointerId;
    _isPressed.Set(true);
    _base = ToArea(start);
  }
  if (_finger != drag.pointerId) return;
  if (isOver) return Reset();
  _touch = ToArea(drag.to);
  Follow();
  // Must come after Follow, which may push the base out of the area, and before the direction is
  // computed from the final base.
  KeepInside();
  _stick->SetPosition(_base);
  ComputeDirection();
}

Vec2 TouchStick::ToArea(Vec2 place) const {
  const auto& area = Get<RectTransform>();
  return _rig->ScreenToRectLocal(area, place) - area.Area().Low();
}

void TouchStick::Reset() {
  _finger.reset();
  _direction.Set(None);
  _offset.Set({});
  _isJumping.Set(false);
  _isPressed.Set(false);
}

void TouchStick::Follow() {
  // With the base at 0 and the finger at 200, the base moves to 80, so that it trails by exactly
  // 120.
  if (Distance(_touch, _base) > Radius) _base = _touch + (_base - _touch).Normalized() * Radius;
}

void TouchStick::KeepInside() {
  const Vec2 half = _stick->FullSize() / 2, area = Get<RectTransform>().FullSize();
  _base = {Clamp(_base.x, half.x, area.x - half.x), Clamp(_base.y, half.y, area.y - half.y)};
}

void TouchStick::ComputeDirection() {
  const Vec2 pull = (_touch - _base) / Radius;
  const Vec2 offset{std::abs(pull.x) > _deadZone.x ? pull.x : 0, std::abs(pull.y) > _deadZone.y ? pull.y : 0};
  constexpr float Jump = 0.7f, LetGo = 0.4f;  // so that a trembling finger jumps only once
  // Uses the raw pull, not the offset: on foot the vertical dead zone is 0.8, so a pull of 0.75
  // jumps although its offset is still 0.
  _isJumping.Set(pull.y > (_isJumping.Value() ? LetGo : Jump));
  _offset.Set(offset);
  // On foot, pulling up while running jumps in the running direction.
  const bool jumps = _isOnFoot && _isJumping.Value();
  const bool runs = _direction.Value() == Left || _direction.Value() == Right;
  if (jumps && runs && offset.x == 0) return;
  // In a jump on foot any sideways offset wins: (0.3, 0.9) means right. Otherwise the larger axis
  // decides, and a tie goes to up or down.
  const bool isSideways = std::abs(offset.x) > (jumps ? 0 : std::abs(offset.y));
  _direction.Set(Same(offset, Vec2()) ? None : isSideways ? (offset.x > 0 ? Right : Left) : (offset.y > 0 ? Up : Down));
}

bool TouchStick::Allows(foundation::Direction direction) const {
  // Each direction is a bit of the mask. This only hides arrows; the computed direction is not
  // restricted.
  return (_allowedDirections & static_cast<int>(direction)) != 0;
}

void TouchStick::ShowDirection() const {
  const std::array<std::pair<foundation::Direction, Ref<Image>>, 4> arrows{
      {{Left, _leftArrow}, {Right, _rightArrow}, {Up, _upArrow}, {Down, _downArrow}}};
  for (const auto& [way, arrow] : arrows) {
    const bool isLit = way == _direction.Value() || (way == Up && _isJumping.Value());
    FadeTo(*arrow, isLit ? 1 : 0.2f, 0.1f);
  }
}

}  // namespace ui
