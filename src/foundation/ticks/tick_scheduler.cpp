/*
 * Runs the work of one tick: subscribers first, then due actions from _pending, then the typed
 * queues. A scheduled action is a Life held by its caller's owner, so it can end by running, with
 * its owner or through Dispose. Callbacks may schedule, end owners or dispose the scheduler during
 * a tick, so the loops go by index and look at the lists afresh on each turn.
 */
#include "foundation/ticks/tick_scheduler.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace foundation {

using namespace engine;

struct TickScheduler::DeferredAction final : Life {
  DeferredAction(TickScheduler& scheduler, DateTime due, std::function<void()> run)
      : scheduler(scheduler), due(due), run(std::move(run)) {}

  void OnEnd() override {
    // The entry becomes null instead of being erased, because RunDueActions may be going through
    // the list by index.
    std::ranges::replace(scheduler._pending, this, nullptr);
    Running::FreeLater(*this);
  }

  TickScheduler& scheduler;
  DateTime due;
  std::function<void()> run;
};

void TickQueueRunner::RunGuarded(const std::function<void()>& run) {
  const Running running;
  try {
    run();
  } catch (...) {
    Log::Exception(std::current_exception(), "a value or action in a tick");
  }
}

// Ticks() casts the feed back to Source, so the feed made here must be one.
TickScheduler::TickScheduler() : Stream(AnyStream(new Source)) {}

TickScheduler::~TickScheduler() { Dispose(); }

void TickScheduler::Tick() {
  if (!IsActive()) return;
  PublishTick();
  RunDueActions();
  for (std::size_t i = 0; i < _queues.size(); ++i) {
    const auto queue = _queues[i];  // keeps it alive if a callback calls Dispose
    queue->Drain();
  }
}

void TickScheduler::PublishTick() {
  try {
    constexpr Unit Now;
    Ticks().Publish(&Now);
  } catch (...) {
    // A subscriber may dispose the scheduler and then throw; its source is then already disposed
    // and must not be finished.
    if (IsActive()) Ticks().Finish(std::current_exception());
  }
}

void TickScheduler::RunDueActions() {
  constexpr int MaxActions = 10'000;  // an action that keeps rescheduling itself must not hang the frame
  int count = 0;
  for (std::size_t i = 0; i < _pending.size(); ++i) {
    DeferredAction* const next = _pending[i];
    // An action that is not yet due keeps its place, so actions due in the same tick run in the
    // order of scheduling, not of their times.
    if (!next || next->due > Clock::UtcNow()) continue;
    // The count rises before the test: 10,000 actions run, and the next one stays in the list for
    // the following tick.
    if (++count > MaxActions) {
      Log::Warning("tick: more than {} actions; the others wait for the next one", MaxActions);
      break;
    }
    // The function is taken out and the action ended before it runs. It therefore runs once even
    // if it throws, and it may end its owner or dispose the scheduler without reaching this entry
    // again.
    const auto run = std::move(next->run);
    next->End();
    TickQueueRunner::RunGuarded(run);
  }
  std::erase(_pending, nullptr);
}

void TickScheduler::Schedule(Owner& owner, std::function<void()> action) {
  // The earliest possible time is already past, so the action is due as soon as the list is looked
  // at.
  Add(owner, DateTime::Min(), std::move(action));
}

void TickScheduler::ScheduleAfter(Owner& owner, TimeSpan delay, std::function<void()> action) {
  // A negative delay counts as none.
  Add(owner, Clock::UtcNow() + std::max(delay, TimeSpan()), std::move(action));
}

void TickScheduler::Add(Owner& owner, DateTime due, std::function<void()> action) {
  ThrowIfDisposed();
  auto* const deferred = new DeferredAction(*this, due, std::move(action));
  _pending.push_back(deferred);
  owner.Add(*deferred);
}

void TickScheduler::Dispose() {
  _isDisposed = true;
  // The list is swapped out first, so that OnEnd, which writes nulls into _pending, does not touch
  // the list being walked.
  for (auto* deferred : std::exchange(_pending, {})) {
    if (deferred) deferred->End();
  }
  _queues.clear();
  Ticks().Dispose();
}

void TickScheduler::ThrowIfDisposed() const {
  if (_isDisposed) throw ObjectDisposedError("tick scheduler: used after it was disposed");
}

}  // namespace foundation
