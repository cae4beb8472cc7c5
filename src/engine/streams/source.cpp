/*
 * Delivers values and endings to a ring of subscribers that may change during the delivery. A
 * stream handle connects a slot to its feed; an open source joins it at the tail and later walks
 * the ring in order of subscription. Handlers may subscribe, unsubscribe, publish again or destroy
 * the source meanwhile, so ended slots are freed only later, under a Running, and numbers tell the
 * slots present at the start from newer ones.
 */
#include "engine/streams/source.h"

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace engine {
namespace {

std::uint32_t lastNumber = 0;  // numbers the subscriptions, so that an iteration can tell which are newer

// The signed difference survives wrapping: 2 is newer than 0xFFFFFFFF, as 0xFFFFFFFF - 2 reads as
// -3. This holds while the two are less than 2^31 apart.
bool IsNewer(std::uint32_t number, std::uint32_t than) { return static_cast<std::int32_t>(than - number) < 0; }

}  // namespace

// Ending first makes a nested notification do nothing. The Running keeps the slot's memory for
// OnCompleted, since OnEnd has already handed it over to be freed.
void Slot::Complete() {
  if (HasEnded()) return;
  const Running running;
  End();
  OnCompleted();
}

void Slot::Fail(const std::exception_ptr& error) {
  if (HasEnded()) return;
  const Running running;
  End();
  OnError(error);
}

void Slot::Own(Life& life) {
  if (HasEnded()) {
    life.End();
  } else {
    life.JoinBefore(_feeders);
  }
}

void Slot::OnEnd() {
  before->after = after;  // its own `after` stays: an iteration may be here
  after->before = before;
  while (!_feeders.IsAlone()) static_cast<Life*>(_feeders.Next())->End();
  Running::FreeLater(*this);
}

void AnyStream::Subscribe(Owner& owner, Slot* slot) const {
  const Running running;
  owner.Add(*slot);
  Connect(*slot);
}

void AnyStream::Connect(Slot& slot) const {
  if (!_feed || slot.HasEnded()) return;
  const Running running;
  const AnyStream hold = *this;  // a first value may make its subscriber drop this stream
  try {
    hold._feed->Connect(slot);
  } catch (...) {
    slot.End();
    throw;
  }
}

void Source::ThrowIfDisposed() const {
  if (_state == State::Disposed) throw ObjectDisposedError("stream: used after it was disposed");
}

// Joins at the tail, so numbers ascend along the ring and a walk may stop at the first newer slot.
void Source::Join(Slot& slot) {
  slot._number = ++lastNumber;
  slot.before = _slots.before;
  slot.after = &_slots;
  slot.before->after = _slots.before = &slot;
}

void Source::Connect(Slot& slot) {
  ThrowIfDisposed();
  if (_state == State::Open) Join(slot);  // before the replay: its handler may cause a newer value
  // If a handler finishes the source during the replay, the slot has already ended, and the calls
  // below do nothing.
  if (_state != State::Failed) Replay(slot);
  if (_state == State::Completed) slot.Complete();
  if (_state == State::Failed) slot.Fail(_error);
}

void Source::ConnectWithoutReplay(Slot& slot) {
  ThrowIfDisposed();
  if (_state == State::Open) Join(slot);
  if (_state == State::Completed) slot.Complete();
  if (_state == State::Failed) slot.Fail(_error);
}

// Calls the slots that are subscribed now, unless they end first.
template <class F>
void Source::ForEachNow(F call) {
  ThrowIfDisposed();
  const Running running;
  const std::uint32_t newest = lastNumber;
  const Place* const end = &_slots;  // only compared: a handler may destroy this source
  for (Place* place = _slots.after; place != end; place = place->after) {
    auto* slot = static_cast<Slot*>(place);
    if (slot->HasEnded()) continue;
    if (IsNewer(slot->_number, newest)) return;
    call(*slot);
  }
}

void Source::Publish(const void* value) {
  ForEachNow([value](Slot& slot) { slot.OnNext(value); });
}

void Source::PublishGuarded(const void* value, std::string_view what) {
  ForEachNow([&](Slot& slot) {
    try {
      slot.OnNext(value);
    } catch (...) {
      Log::Exception(std::current_exception(), what);
    }
  });
}

void Source::PublishLatest(const void* value) {
  ThrowIfDisposed();
  const Running running;
  // A nested call raises `_round`. If the first handler publishes B during round 1, round 2
  // delivers B along the ring, and the outer walk then stops instead of bringing the old value
  // after it.
  const std::uint32_t newest = lastNumber, round = ++_round;
  const Place* const end = &_slots;
  for (Place* place = _slots.after; place != end; place = place->after) {
    auto* slot = static_cast<Slot*>(place);
    if (slot->HasEnded()) continue;  // one that has not ended proves that this source is alive
    if (round != _round || IsNewer(slot->_number, newest)) return;
    slot->OnNext(value);
  }
}

void Source::Finish(const std::exception_ptr& error) {
  ThrowIfDisposed();
  if (_state != State::Open) return;
  // Set before notifying, so that a nested Finish returns, and a slot connected by a handler ends
  // at once instead of joining. The loop below therefore runs dry.
  _state = error ? State::Failed : State::Completed;
  _error = error;

  const AnyStream hold(this);
  const Running running;
  std::exception_ptr thrown;
  while (HasSubscribers()) {
    auto* slot = static_cast<Slot*>(_slots.after);
    try {
      error ? slot->Fail(error) : slot->Complete();
    } catch (...) {
      if (!thrown) thrown = std::current_exception();
    }
  }
  if (thrown) std::rethrow_exception(thrown);
}

void Source::Drop() {
  const Running running;
  while (HasSubscribers()) static_cast<Slot*>(_slots.after)->End();
}

void Source::Drop(std::uint32_t number) {
  for (Place* place = _slots.after; place != &_slots; place = place->after) {
    auto* slot = static_cast<Slot*>(place);
    if (slot->_number == number) return slot->End();
  }
}

void Source::Dispose() {
  _state = State::Disposed;
  Drop();
}

void Step::OnNext(const void* value) {
  Output output(*_target);
  std::exception_ptr error;
  try {
    Handle(value, output);
    return;
  } catch (...) {
    // A conversion that throws has passed nothing on, so the step fails. If the subscriber behind
    // it throws, the step stays subscribed.
    if (output._hasPassed || HasEnded()) throw;
    error = std::current_exception();
  }
  Fail(error);
}

}  // namespace engine
