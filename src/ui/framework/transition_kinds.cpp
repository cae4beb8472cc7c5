/*
 * Holds the ways a window can appear and disappear, which report the end of a move through OnShown
 * and OnHidden. Slide and offset remember the designed place in Init and tween from or to it in
 * real time. The animator kind fires a trigger and waits a set time. An instant request skips the
 * movement and reports at once.
 */
#include "ui/framework/transition_kinds.h"

#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(SlideTransition);
REGISTER_COMPONENT(OffsetTransition);
REGISTER_COMPONENT(AnimatorTransition);
REGISTER_COMPONENT(InstantTransition);

// --- SlideTransition

static constexpr Vec2 SlideWay{0, 60};
static constexpr float SlideSeconds = 0.2f;

// Has to be read before the first move, because Show and Hide both leave this place.
void SlideTransition::Init() { _place = _rect->Position(); }

void SlideTransition::Show(bool isInstant) {
  if (isInstant) {
    // An earlier Hide may have left the rectangle 60 units below its place.
    _rect->SetPosition(_place);
    _group->SetAlpha(1);
    return OnShown();
  }
  // Enters from above and leaves downwards: with a place of (0, 0), it comes from (0, 60), and
  // Hide takes it to (0, -60).
  _rect->SetPosition(_place + SlideWay);
  _group->SetAlpha(0);
  Sequence& sequence = NewSequence(*this);
  sequence.Append(MoveTo(*_rect, _place, SlideSeconds).SetEase(Ease::OutSine));
  sequence.Join(FadeTo(*_group, 1, SlideSeconds));
  sequence.SetRealTime().OnComplete([this] { OnShown(); });
}

void SlideTransition::Hide(bool isInstant) {
  if (isInstant) {
    _group->SetAlpha(0);
    return OnHidden();
  }
  Sequence& sequence = NewSequence(*this);
  sequence.Append(MoveTo(*_rect, _place - SlideWay, SlideSeconds).SetEase(Ease::InSine));
  sequence.Join(FadeTo(*_group, 0, SlideSeconds));
  sequence.SetRealTime().OnComplete([this] { OnHidden(); });
}

// --- OffsetTransition

static constexpr float SwingSeconds = 0.4f;
// A third of the swing, about 0.13 seconds.
static constexpr float FadeSeconds = SwingSeconds / 3;

void OffsetTransition::Init() {
  _shown = _usesPosition ? _rect->Position() : _rect->Pivot();
  // The signs differ because raising the pivot lowers the rectangle. With an offset of (0, 1), the
  // position drops by one unit, while a pivot of 0.5 becomes 1.5 and the rectangle drops by its
  // own height.
  _hidden = _usesPosition ? _shown - _offset : _shown + _offset;
}

void OffsetTransition::Show(bool isInstant) {
  if (isInstant) {
    _group->SetAlpha(1);
    Place(_shown);
    return OnShown();
  }
  Sequence& sequence = NewSequence(*this);
  sequence.Append(Swing(_hidden, _shown, Ease::OutBack)).Join(FadeTo(*_group, 1, FadeSeconds));
  sequence.SetRealTime().OnComplete([this] { OnShown(); });
}

void OffsetTransition::Hide(bool isInstant) {
  if (isInstant) {
    _group->SetAlpha(1);
    Place(_hidden);
    return OnHidden();
  }
  Sequence& sequence = NewSequence(*this);
  sequence.Append(Swing(_shown, _hidden, Ease::InBack));
  // Starts after about 0.27 seconds, so the fade fills the last third and ends with the swing at
  // 0.4.
  sequence.Join(FadeTo(*_group, 0, FadeSeconds).SetDelay(SwingSeconds - FadeSeconds));
  sequence.SetRealTime().OnComplete([this] { OnHidden(); });
}

void OffsetTransition::Place(Vec2 value) {
  if (_usesPosition) {
    _rect->SetPosition(value);
  } else {
    _rect->SetPivot(value);
  }
}

Tween& OffsetTransition::Swing(Vec2 from, Vec2 to, Ease ease) {
  // Places the rectangle at the start at once, wherever the last move left it, so that the tween's
  // getter finds `from` there.
  Place(from);
  const auto get = [this] { return _usesPosition ? _rect->Position() : _rect->Pivot(); };
  return TweenTo<Vec2>(*this, get, [this](Vec2 value) { Place(value); }, to, SwingSeconds).SetEase(ease);
}

// --- AnimatorTransition

void AnimatorTransition::Show(bool isInstant) {
  if (isInstant) return OnShown();
  Run(MoveAsync(_openTrigger, _openSeconds, &AnimatorTransition::OnShown));
}

void AnimatorTransition::Hide(bool isInstant) {
  if (isInstant) return OnHidden();
  Run(MoveAsync(_closeTrigger, _closeSeconds, &AnimatorTransition::OnHidden));
}

// The end of the move is not read from the animator: `seconds` has to match the length of the
// animation. `done` decides whether the window is reported as shown or hidden.
Task<> AnimatorTransition::MoveAsync(std::string trigger, float seconds, void (AnimatorTransition::*done)()) {
  _animator->SetTrigger(trigger);
  // Waits on the same clock as the animator, so that in a pause both stop or both go on.
  co_await (_animator->IsRealTime() ? RealSeconds(seconds) : Seconds(seconds));
  (this->*done)();
}

// --- InstantTransition

void InstantTransition::Show(bool isInstant) {
  constexpr float Moment = 0.4f;
  // The window counts as shown at once, but its group takes no input for the next 0.4 real
  // seconds.
  OnShown();
  if (!_group || isInstant) return;
  // Drops the timer of an earlier Show. If that was 0.3 seconds ago, it would otherwise unlock the
  // group after only 0.1 seconds.
  _locked.Clear();
  _group->SetInteractable(false);
  Timer(RealSeconds(Moment)).Subscribe(_locked, [this] { _group->SetInteractable(true); });
}

}  // namespace ui
