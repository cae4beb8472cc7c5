// Shows the way to the target on the list of markers (ui/framework/keyed_handlers.h). Over a target in sight, it hovers
// and points down. Otherwise it stays near the character or at the edge of the screen, and points to the target.
#pragma once

#include "engine/animation/animator.h"
#include "gameplay/character_context.h"
#include "ui/framework/keyed_handlers.h"
#include "ui/framework/view.h"
#include "ui/gestures/camera_rig.h"

namespace gameplay {

class TargetPointerView final : public ui::UiViewBase {
 public:
  // Animator parameters: it has come to rest over its target; the character has not moved for a second.
  static constexpr const char* ArrivedParameter = "arrived";
  static constexpr const char* IdleParameter = "idle";

  static auto Fields() {
    using engine::Field;
    using T = TargetPointerView;
    return engine::FieldList(UiViewBase::Fields(), Field("pointer", &T::_pointer), Field("animator", &T::_animator),
                             Field("heightOffset", &T::_heightOffset), Field("smoothTime", &T::_smoothTime),
                             Field("screenMargin", &T::_screenMargin), Field("nearDistance", &T::_nearDistance));
  }

  void Construct(ui::KeyedHandlerHost& targets, ui::CameraRig& cameras, CharacterContext& character);

  void Awake() override { _pointer->GetObject().SetActive(false); }
  void Update() override;

 private:
  struct Aim {
    engine::Vec2 place;  // in the world
    float angle = 0;     // 0 points down
    bool isOverTarget = false;
  };

  Aim FindAim(engine::Vec2 target) const;
  bool IsInSight(engine::Vec2 point) const;                     // near the character, and within the margins
  engine::Vec2 PointTowardCharacter(engine::Vec2 point) const;  // these two use viewport coordinates
  engine::Vec2 ClampToEdge(engine::Vec2 point) const;
  engine::Rect SafeRect() const;
  void Move(Aim aim);
  void SetShown(bool isShown);

  engine::Ref<engine::RectTransform> _pointer;
  engine::Ref<engine::Animator> _animator;
  float _heightOffset = 1;      // of its tip above the target
  float _smoothTime = 0.5f;     // in seconds; 0: it follows at once
  float _screenMargin = 0.05f;  // as a share of the screen's height
  float _nearDistance = 0.3f;   // as a share of its width

  ui::CameraRig* _cameras = nullptr;
  CharacterContext* _character = nullptr;
  engine::Property<ui::KeyedHandlerList::Value> _target;
  bool _isShown = false;
  bool _isFresh = true;  // jumps to its first position
  engine::Vec2 _position, _velocity;
  float _angleVelocity = 0;
};

}  // namespace gameplay
