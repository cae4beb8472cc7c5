// The operators that do not depend on the type of their values.
#include <algorithm>
#include <memory>

#include "engine/base/log.h"
#include "engine/streams/stream.h"
#include "engine/streams/stream_joint.h"

namespace engine {
namespace {

// Writes each value into a property.
struct Writer final : Slot {
  // `isHeld` says whether the target ends with the source: a Held passes true, while a Property
  // that follows a stream passes false and stays open.
  Writer(AnyStream target, void (*set)(Feed&, const void*), bool isHeld)
      : target(std::move(target)), set(set), isHeld(isHeld) {}

  void OnNext(const void* value) override { set(*target.GetFeed(), value); }
  void OnCompleted() override {
    if (isHeld) static_cast<Source*>(target.GetFeed())->Finish();
  }
  void OnError(const std::exception_ptr& error) override {
    auto* source = static_cast<Source*>(target.GetFeed());
    // Asked before Finish, since it is about those who could receive the error. If there are none,
    // the error is rethrown to the publisher instead of being lost.
    const bool isHeard = isHeld && source->HasSubscribers();
    if (isHeld) source->Finish(error);
    if (!isHeard) std::rethrow_exception(error);
  }

  AnyStream target;
  void (*set)(Feed&, const void*);
  bool isHeld;
};

// Keeps an exception thrown further down from reaching the publisher: it is logged, and the next
// value is handled as usual.
struct GuardStep final : Step {
  Step* Fresh() const override { return new GuardStep; }
  void Handle(const void* value, Output& output) override {
    try {
      output.Next(value);
    } catch (...) {
      Log::Exception(std::current_exception(), "stream");
    }
  }
  void OnError(const std::exception_ptr& error) override {
    Log::Exception(error, "stream");
    _target->End();
  }
};

struct TakeStep final : Step {
  explicit TakeStep(int count) : left(count) {}
  Step* Fresh() const override { return new TakeStep(left); }
  void Handle(const void* value, Output& output) override {
    // With a count of 2, the first value leaves 1 and just passes; the second leaves 0 and goes on
    // to end the step.
    if (--left > 0) return output.Next(value);
    End();  // first: handling the last value may publish another one
    try {
      output.Next(value);
    } catch (...) {
      // The count is reached even if the subscriber throws, so the target is completed before the
      // exception goes on.
      _target->Complete();
      throw;
    }
    _target->Complete();
  }
  int left;
};

struct SkipStep final : Step {
  explicit SkipStep(int count) : left(count) {}
  Step* Fresh() const override { return new SkipStep(left); }
  void Handle(const void* value, Output& output) override {
    if (left > 0) {
      --left;
    } else {
      output.Next(value);
    }
  }
  int left;
};

class UntilJoint final : public StreamJoint {
 public:
  UntilJoint(AnyStream source, AnyStream end) : _source(std::move(source)), _end(std::move(end)) {}
  void Start() {
    // The end comes first: if it emits on subscription, as a property does, the joint completes
    // before the source is listened to.
    Listen(0, _end);
    Listen(1, _source);
  }

 private:
  void OnInput(int index, const void* value) override { index == 1 ? OnNext(value) : Complete(); }
  void OnInputCompleted(int index) override {
    // An end stream that completes without a value is ignored, and the source runs on.
    if (index == 1) Complete();
  }

  AnyStream _source, _end;
};

class RetryJoint final : public StreamJoint {
 public:
  explicit RetryJoint(AnyStream source) : _source(std::move(source)) {}
  void Start() {
    _hasFailedAtOnce = false;
    _isStarting = true;
    Listen(0, _source);
    _isStarting = false;
    if (_hasFailedAtOnce) _alarm.Set(Frames(0));  // a source that always fails at once must not hang the frame
  }

 private:
  void OnInput(int, const void* value) override { OnNext(value); }
  void OnInputCompleted(int) override { Complete(); }
  void OnInputFailed(const std::exception_ptr& error) override {
    // A failure inside Listen only sets the flag. Calling Start from here would recurse without
    // limit for a source that fails on each subscription.
    if (_isStarting) {
      _hasFailedAtOnce = true;
    } else {
      Log::Exception(error, "a stream that will be retried");
      Start();
    }
  }
  void OnAlarm() override { Start(); }

  AnyStream _source;
  bool _isStarting = false, _hasFailedAtOnce = false;
};

class SwitchJoint final : public StreamJoint {
 public:
  explicit SwitchJoint(AnyStream source) : _source(std::move(source)) {}
  void Start() { Listen(Outer, _source); }

 private:
  enum { Outer, Inner };

  void OnInput(int index, const void* value) override {
    if (index == Inner) return OnNext(value);
    Forget(Inner);
    // Set before Listen, as a stream that completes at once clears it again during that call.
    _isInnerOpen = true;
    const AnyStream next = *static_cast<const AnyStream*>(value);
    Listen(Inner, next);
  }
  void OnInputCompleted(int index) override {
    (index == Inner ? _isInnerOpen : _isOuterOpen) = false;
    // The end of the outer stream leaves the current inner one running; completion waits for both.
    if (!_isInnerOpen && !_isOuterOpen) Complete();
  }

  AnyStream _source;
  bool _isOuterOpen = true, _isInnerOpen = false;
};

class TimedJoint : public StreamJoint {
 public:
  TimedJoint(AnyStream source, Duration duration, HeldBack* (*makeStore)())
      : _source(std::move(source)), _duration(duration), _waiting(makeStore()) {}
  void Start() { Listen(0, _source); }

 protected:
  void ReleaseInTimer() {  // in a timer, a failing subscriber must not stop the others
    try {
      _waiting->ReleaseFirst(*this);
    } catch (...) {
      Log::Exception(std::current_exception(), "timer");
    }
  }

  AnyStream _source;
  Duration _duration;
  std::unique_ptr<HeldBack> _waiting;
  bool _isCompleted = false;
};

class ThrottleJoint final : public TimedJoint {
 public:
  using TimedJoint::TimedJoint;

 private:
  void OnInput(int, const void* value) override {
    // Only the newest value waits, and each arrival restarts the quiet time: with 100 ms, values
    // at 0 and 60 ms bring just the second, at 160 ms.
    _waiting->Clear();
    _waiting->Add(value);
    _alarm.Set(_duration);
  }
  void OnInputCompleted(int) override {
    try {
      // The end does not wait for the alarm: the held value goes out at once, then completion,
      // even if the subscriber throws.
      if (!_waiting->IsEmpty()) _waiting->ReleaseFirst(*this);
    } catch (...) {
      Complete();
      throw;
    }
    Complete();
  }
  void OnAlarm() override { ReleaseInTimer(); }
};

class SampleJoint final : public TimedJoint {
 public:
  using TimedJoint::TimedJoint;
  void Start() {
    _alarm.Set(_duration);
    TimedJoint::Start();
  }

 private:
  void OnInput(int, const void* value) override {
    _waiting->Clear();
    _waiting->Add(value);
  }
  void OnInputCompleted(int) override { _isCompleted = true; }  // the end of the period brings the last value
  void OnAlarm() override {
    // The alarm goes on only until the source has completed. A period in which nothing arrived
    // emits nothing.
    if (!_isCompleted) _alarm.SetAgain(_duration);
    if (!_waiting->IsEmpty()) ReleaseInTimer();
    if (_isCompleted) Complete();
  }
};

class DelayJoint final : public TimedJoint {
 public:
  using TimedJoint::TimedJoint;

 private:
  void OnInput(int, const void* value) override {
    _waiting->Add(value);
    // `_due` and `_waiting` run in step: the first deadline belongs to the first value. One
    // duration for all keeps the deadlines in order, so the alarm needs to watch only the front.
    _due.emplace_back(_duration);
    if (!_alarm.IsSet()) _alarm.Set(_due.front());
  }
  void OnInputCompleted(int) override {
    _isCompleted = true;
    if (_due.empty()) Complete();
  }
  void OnAlarm() override {
    const auto isOver = [](const Deadline& deadline) { return deadline.IsOver(); };
    // Counted before the first release, so values that arrive meanwhile wait for the next alarm,
    // and a delay of zero cannot loop forever.
    for (auto left = std::count_if(_due.begin(), _due.end(), isOver); left > 0 && !HasEnded(); --left) {
      _due.erase(_due.begin());
      ReleaseInTimer();
    }
    if (!_due.empty()) {
      _alarm.Set(_due.front());
    } else if (_isCompleted) {
      Complete();
    }
  }

  std::vector<Deadline> _due;
};

}  // namespace

void AnyStream::WriteTo(const AnyStream& target, void (*set)(Feed&, const void*), bool isHeld, Owner& owner) const {
  Subscribe(owner, new Writer(target, set, isHeld));
}

AnyStream AnyStream::Through(Step* model) const {
  return MakeStream([source = *this, model = std::unique_ptr<const Step>(model)](Slot& slot) {
    // The model itself is not connected; each subscriber gets a copy with its own count.
    Step* step = model->Fresh();
    // The step needs its target before the source is connected, because a property emits its value
    // during Connect.
    step->Serve(slot);
    source.Connect(*step);
  });
}

AnyStream AnyStream::WithoutReplay() const {
  return MakeStream([source = *this](Slot& slot) { static_cast<Source*>(source._feed)->ConnectWithoutReplay(slot); });
}

AnyStream AnyStream::Guarded() const { return Through(new GuardStep); }

AnyStream AnyStream::Take(int count) const {
  // Needed because TakeStep counts down before it compares: with 0, `left` would become -1 and one
  // value would still pass.
  if (count <= 0) return MakeStream([](Slot& slot) { slot.Complete(); });
  return Through(new TakeStep(count));
}

AnyStream AnyStream::Skip(int count) const { return Through(new SkipStep(count)); }
AnyStream AnyStream::TakeUntil(const AnyStream& end) const { return MakeJoint<UntilJoint>(*this, end); }
AnyStream AnyStream::Retry() const { return MakeJoint<RetryJoint>(*this); }
AnyStream AnyStream::SwitchLatest() const { return MakeJoint<SwitchJoint>(*this); }

AnyStream AnyStream::Throttle(Duration quiet, HeldBack* (*makeStore)()) const {
  return MakeJoint<ThrottleJoint>(*this, quiet, makeStore);
}
AnyStream AnyStream::Sample(Duration period, HeldBack* (*makeStore)()) const {
  return MakeJoint<SampleJoint>(*this, period, makeStore);
}
AnyStream AnyStream::Delay(Duration delay, HeldBack* (*makeStore)()) const {
  return MakeJoint<DelayJoint>(*this, delay, makeStore);
}

}  // namespace engine
