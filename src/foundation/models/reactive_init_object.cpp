/*
 * Couples a counter with a timer that increments it once the period is over. An increment from
 * elsewhere cancels the timer, and a reset starts it anew.
 */
#include "foundation/models/reactive_init_object.h"

#include "engine/streams/timer.h"

namespace foundation {

ReactiveInitObject::ReactiveInitObject(float period) : _period(period) { RestartTimer(); }

void ReactiveInitObject::Increment() {
  ++_count;
  _timer.Clear();
}

void ReactiveInitObject::IncrementIfIdle() {
  if (!HasPending()) Increment();
}

void ReactiveInitObject::ResetCount() {
  _count = 0;
  RestartTimer();
}

void ReactiveInitObject::RestartTimer() {
  _timer.Clear();
  // Never is infinite, so such an object gets no timer and waits for calls to Increment.
  if (_period >= std::numeric_limits<float>::max()) return;
  engine::Timer(_period).Subscribe(_timer, [this] { Increment(); });
}

}  // namespace foundation
