/*
 * Drives a window through its four states: each show or hide sets the state, fires an animator
 * trigger, and waits a fixed number of real seconds for the motion. The canvas follows the state.
 * Calls may overlap, so each one looks at the state again after its wait and finishes only what is
 * still its own.
 */
#include "flow/shutters/animated_window.h"

#include "engine/assets/component_type.h"
#include "engine/objects/scenes.h"
#include "engine/streams/waits.h"
#include "flow/shutters/window_stack.h"

namespace flow {

using namespace engine;

REGISTER_COMPONENT(AnimatedWindow);

void AnimatedWindow::Awake() {
  // Showing, Shown and Hiding all count as visible, so the canvas changes only on leaving or
  // reaching Hidden.
  _state.Select([](auto state) { return state != StackWindowState::Hidden; })
      .DistinctUntilChanged()
      .Subscribe(*this, [this](bool isVisible) {
        if (_visible) _visible->SetEnabled(isVisible);
      });
}

void AnimatedWindow::OnMotionCall(const std::string& call) {
  if (call == "Met") PlaySound(_meetSound);
}

void AnimatedWindow::Attach(WindowStack& stack, int layer) {
  _stack = &stack;
  _layer = layer;
  stack.Register(*this, layer);
  WhenEnded([this] { Leave(); });
}

void AnimatedWindow::Leave() {
  // Both a finished hide on layer 0 and the end of the component come here; clearing the pointer
  // first makes the second call do nothing.
  if (_stack) std::exchange(_stack, nullptr)->Unregister(*this, _layer);
}

Task<> AnimatedWindow::ShowAsync(bool atOnce) {
  if (_state.Value() == StackWindowState::Shown) co_return;
  // With `atOnce`, a call enters here even during a running show and goes straight to Shown. The
  // earlier call then wakes, finds the state is no longer Showing, and leaves it alone.
  if (_state.Value() != StackWindowState::Showing || atOnce) {
    if (_layer == 0) Scenes::Keep(GetObject());
    _state.Set(StackWindowState::Showing);
    Move(atOnce ? _showAtOnceTrigger : _showTrigger);
    if (!atOnce) {
      PlaySound(_showSound);
      co_await RealSeconds(_showSeconds);
    }
    // A hide may have begun during the wait, and its state must stand.
    if (_state.Value() == StackWindowState::Showing) _state.Set(StackWindowState::Shown);
  } else {
    co_await _state.Where([](auto state) { return state != StackWindowState::Showing; }).Take(1);
  }
}

Task<> AnimatedWindow::HideAsync(bool atOnce) {
  if (_state.Value() == StackWindowState::Hidden) co_return;
  if (_state.Value() != StackWindowState::Hiding || atOnce) {
    _state.Set(StackWindowState::Hiding);
    Move(atOnce ? _hideAtOnceTrigger : _hideTrigger);
    if (!atOnce) {
      PlaySound(_hideSound);
      co_await RealSeconds(_hideSeconds);
    }
    if (_state.Value() != StackWindowState::Hiding) co_return;
    _state.Set(StackWindowState::Hidden);
    if (_layer != 0) co_return;
    // Undoes the Keep from ShowAsync: the window now belongs to the active scene and goes when
    // that does.
    Scenes::MoveToActive(GetObject());
    Leave();
  } else {
    co_await _state.Where([](auto state) { return state != StackWindowState::Hiding; }).Take(1);
  }
}

void AnimatedWindow::Move(const std::string& trigger) {
  if (!_animator) return;
  for (const auto* other : {&_showTrigger, &_hideTrigger, &_showAtOnceTrigger, &_hideAtOnceTrigger}) {
    _animator->ResetTrigger(*other);  // a trigger left unused must not move it later
  }
  _animator->SetTrigger(trigger);
}

void AnimatedWindow::PlaySound(const Ref<AudioClip>& sound) const {
  if (_audio && sound) _audio->PlayOneShot(sound);
}

}  // namespace flow
