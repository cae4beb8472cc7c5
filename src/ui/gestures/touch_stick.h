// A stick that appears where a finger starts to drag inside its area, and trails behind it. It reports which way the
// finger pulls, as one of four directions and as an offset. A finger that is already dragging when the stick appears
// counts, too. On foot, pulling up means jumping, also to the side: one finger, or a mouse, is enough for everything.
//
//   {"name": "stick area", "TouchStick": {"stick": "#stick", "left": "#stick/left", ...}}
//
// The stick is anchored to the lower left corner of the area. Neither needs to take hits: the stick reads the finger's
// position itself.
#pragma once

#include <map>
#include <optional>

#include "engine/ui/graphic.h"
#include "foundation/cells/direction.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/pointer_events.h"

namespace ui {

class TouchStick final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("allowedDirections", &TouchStick::_allowedDirections),
                             Field("stick", &TouchStick::_stick), Field("left", &TouchStick::_leftArrow),
                             Field("right", &TouchStick::_rightArrow), Field("up", &TouchStick::_upArrow),
                             Field("down", &TouchStick::_downArrow));
  }

  // Sensitivities are 0 to 2: the higher, the less the finger must move.
  void Init(const TouchInputEvents& touches, const CameraRig& rig, const engine::Stream<int>& horizontalSensitivity,
            const engine::Stream<int>& verticalSensitivity);

  // While it slides in or out, it does not respond.
  void SetInPlace(bool isInPlace);

  const engine::ReadOnlyProperty<foundation::Direction>& Direction() const { return _direction; }
  const engine::ReadOnlyProperty<engine::Vec2>& Offset() const { return _offset; }  // up to 1 on each axis
  const engine::ReadOnlyProperty<bool>& IsJumping() const { return _isJumping; }    // also in flight, as with the key

  void OnDisable() override { Reset(); }

 private:
  static constexpr float Radius = 120;  // in units of the area

  static float DeadZone(int sensitivity);

  void OnTouch(const DragRecord& drag);
  engine::Vec2 ToArea(engine::Vec2 place) const;
  void Reset();
  void Follow();
  void KeepInside();
  void ComputeDirection();
  void ShowDirection() const;
  bool Allows(foundation::Direction direction) const;

  int _allowedDirections = 15;  // all; up and down can be hidden
  engine::Ref<engine::RectTransform> _stick;
  engine::Ref<engine::Image> _leftArrow, _rightArrow, _upArrow, _downArrow;

  engine::Property<foundation::Direction> _direction;
  engine::Property<engine::Vec2> _offset;
  engine::Property<bool> _isJumping;
  engine::Property<bool> _isPressed;
  const CameraRig* _rig = nullptr;
  bool _isInPlace = false;
  bool _isOnFoot = false;               // cannot fly: the stick is then hard to pull up
  std::map<int, engine::Vec2> _starts;  // of the fingers' drags, on the screen
  std::optional<int> _finger;           // the one that steers
  engine::Vec2 _base, _touch;           // from the lower left corner of the area
  engine::Vec2 _deadZone;               // as a share of the radius
};

}  // namespace ui
