/*
 * Runs a hold from press to completion: a press asks the gates, an open gate starts a timer on the
 * tick, and a release or the beginning of a drag cancels both the waiting and the timer.
 */
#include "ui/gestures/view_presenter.h"

#include "engine/base/clock.h"
#include "engine/streams/combine.h"
#include "foundation/ticks/startup_services.h"

namespace ui {

using namespace engine;

void ViewPresenter::Bind(const TouchInputEvents& touches) {
  touches.PointerDown.Subscribe(*this, [this](const PointerSample& request) {
    if (!Enabled.Value()) return;
    Gates.Add(request).Subscribe(_waiting, [this, request](bool isOpen) {
      if (isOpen) Begin(request);
    });
  });
  const auto dragBegan = touches.Dragged.Where([](const DragRecord& d) { return d.phase == PointerPhase::Began; });
  Merge(touches.PointerUp.AsUnit(), dragBegan.AsUnit()).Subscribe(*this, [this] {
    _waiting.Clear();  // a gate that opens now is too late
    Stop();
  });
}

void ViewPresenter::Begin(const PointerSample& request) {
  Stop();
  _heldFor = 0;
  foundation::StartupServices::UpdateTick2().SubscribeGuarded(_running, [this, request] { Advance(request); });
  Started.Publish(request);
}

void ViewPresenter::Advance(const PointerSample& request) {
  _heldFor += Clock::GameDelta();
  // Slightly negative at first, so that a brief press shows no progress: 0 is reached after 0.05
  // s, 1 after 0.75 s.
  Progress.Set((_heldFor - 0.05f) / 0.7f);
  if (Progress.Value() < 1) return;
  Completed.Publish(request);
  Stop();
}

void ViewPresenter::Stop() {
  _running.Clear();
  Progress.Set(0);
}

}  // namespace ui
