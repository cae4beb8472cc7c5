// What a task can wait for, besides other tasks.
//
//   co_await Seconds(0.5f);                         // or RealSeconds(1), Frames(2): at least one step, even for 0
//   co_await Until([request] { return request->IsDone(); });
//   co_await EndOfFrame();                          // everything is drawn
//   Door* door = co_await opened.Take(1);           // a stream: its last value, once it completes; its error throws
//   std::string text = co_await OnWorker([path] { return Read(path); });      // worker.h
#pragma once

#include "engine/base/errors.h"
#include "engine/streams/duration.h"
#include "engine/streams/stream.h"
#include "engine/streams/task.h"

namespace engine {

class DurationWait final : public Wait {
 public:
  explicit DurationWait(Duration duration) : Wait(ForNextStep()), _deadline(duration) {}
  void await_resume() const noexcept {}

 private:
  bool IsOver() override { return _deadline.IsOver(); }

  Deadline _deadline;
};
inline DurationWait operator co_await(Duration duration) { return DurationWait(duration); }

class EndOfFrame final : public Wait {
 public:
  EndOfFrame() : Wait(ForEndOfFrame()) {}
  void await_resume() const noexcept {}

 private:
  bool IsOver() override { return std::exchange(_hasBegun, true); }

  bool _hasBegun = false;
};

// Waits until `isReady` is true, which is checked at once and in each timer step. Its exceptions are rethrown.
template <class F>
class Until final : public Wait {
 public:
  explicit Until(F isReady) : Wait(ForNextStep()), _isReady(std::move(isReady)) {}
  void await_resume() const {
    if (_error) std::rethrow_exception(_error);
  }

 private:
  bool IsOver() override {
    try {
      return _isReady();
    } catch (...) {
      _error = std::current_exception();
      return true;
    }
  }

  F _isReady;
  std::exception_ptr _error;
};

template <class T>
class StreamWait final : public TaskWait<T> {
 public:
  explicit StreamWait(const Stream<T>& stream) : TaskWait<T>(std::make_shared<OutcomeOf<T>>()) {
    stream.AnyStream::Subscribe(_owner, new Last(this->Result()));
  }

 private:
  struct Last final : Slot {
    explicit Last(OutcomeOf<T>& outcome) : outcome(outcome) {}
    void OnNext(const void* value) override { outcome.value = *static_cast<const T*>(value); }
    void OnCompleted() override {
      if (!outcome.value) outcome.error = NoValue();
      outcome.Finish();
    }
    void OnError(const std::exception_ptr& error) override {
      outcome.error = error;
      outcome.Finish();
    }
    OutcomeOf<T>& outcome;
  };
  static std::exception_ptr NoValue() {
    return std::make_exception_ptr(InvalidOperationError("awaited stream: it completed without a value"));
  }

  Owner _owner;
};
template <class T>
StreamWait<T> operator co_await(const Stream<T>& stream) {
  return StreamWait<T>(stream);
}

}  // namespace engine
