// How windows appear and disappear. They keep moving while the game is paused; with an AnimatorTransition, only if its
// animator runs in real time.
#pragma once

#include "engine/animation/animator.h"
#include "engine/streams/task.h"
#include "engine/tween/tween.h"
#include "ui/framework/window_transition.h"

namespace ui {

// Slides a little way down into place, as if lowered on ropes, and further down to leave.
class SlideTransition final : public WindowTransition {
 public:
  static auto Fields() {
    return engine::FieldList(WindowTransition::Fields(), engine::Field("rect", &SlideTransition::_rect),
                             engine::Field("group", &SlideTransition::_group));
  }

 private:
  void Init() override;
  void Show(bool isInstant) override;
  void Hide(bool isInstant) override;

  engine::Ref<engine::RectTransform> _rect;
  engine::Ref<engine::CanvasGroup> _group;
  engine::Vec2 _place;
};

// Swings in from one side and out again.
class OffsetTransition final : public WindowTransition {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(WindowTransition::Fields(), Field("useAnchoredPosition", &OffsetTransition::_usesPosition),
                             Field("offset", &OffsetTransition::_offset), Field("rect", &OffsetTransition::_rect),
                             Field("group", &OffsetTransition::_group));
  }

 private:
  void Init() override;
  void Show(bool isInstant) override;
  void Hide(bool isInstant) override;
  void Place(engine::Vec2 value);
  engine::Tween& Swing(engine::Vec2 from, engine::Vec2 to, engine::Ease ease);

  bool _usesPosition = false;  // the offset is in units; otherwise in sizes of the rectangle, and moves its pivot
  engine::Vec2 _offset{1, 0};  // to the hidden position; left and down are positive
  engine::Ref<engine::RectTransform> _rect;
  engine::Ref<engine::CanvasGroup> _group;
  engine::Vec2 _shown, _hidden;
};

// Lets an animator move the window; the durations say when it has arrived.
class AnimatorTransition final : public WindowTransition {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(WindowTransition::Fields(), Field("animator", &AnimatorTransition::_animator),
                             Field("openTrigger", &AnimatorTransition::_openTrigger),
                             Field("closeTrigger", &AnimatorTransition::_closeTrigger),
                             Field("openSeconds", &AnimatorTransition::_openSeconds),
                             Field("closeSeconds", &AnimatorTransition::_closeSeconds));
  }

 private:
  void Show(bool isInstant) override;
  void Hide(bool isInstant) override;
  engine::Task<> MoveAsync(std::string trigger, float seconds, void (AnimatorTransition::*done)());

  engine::Ref<engine::Animator> _animator;
  std::string _openTrigger = "open", _closeTrigger = "close";
  float _openSeconds = 0.2f, _closeSeconds = 0.2f;
};

// Opens and closes at once. The controls in the group respond only a moment later, in case the player double-taps what
// was there before.
class InstantTransition final : public WindowTransition {
 public:
  static auto Fields() {
    return engine::FieldList(WindowTransition::Fields(), engine::Field("group", &InstantTransition::_group));
  }

 private:
  void Show(bool isInstant) override;
  void Hide(bool) override { OnHidden(); }

  engine::Ref<engine::CanvasGroup> _group;
  engine::Scope _locked{*this};
};

}  // namespace ui
