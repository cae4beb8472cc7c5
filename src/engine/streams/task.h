// Asynchronous work, written top to bottom: coroutines that start at once, run on the main thread and end with their
// owner.
//
//   Task<> Door::OpenAsync(float seconds) {
//     _isOpening.Set(true);
//     co_await Seconds(seconds);                  // waits.h lists what else can be awaited
//     const std::string text = co_await LoadText("door.txt");
//     co_await Opened.Take(1);                    // a stream: its last value, once it completes
//   }
//   Run(door.OpenAsync(2));                       // not awaited; exceptions are logged
//
// The owner is the object or the first argument that is an Owner; a Scope among them takes precedence, and ending it
// stops the task. Awaiting a stopped task throws a CancelledError. After a co_await, the owner is alive.
//
// Take parameters by value, except the owner, and give coroutine lambdas no captures. Keep statements with a co_await
// simple, like `x = co_await F(a);`, and never put one inside `new`, `throw` or an argument list.
#pragma once

#include <coroutine>
#include <memory>
#include <optional>

#include "engine/streams/owner.h"

namespace engine {

// The result of a task, shared by the task, its handles and its awaiters.
struct Outcome {
  Outcome() = default;
  Outcome(const Outcome&) = delete;
  ~Outcome();  // logs an error that no awaiter has received

  void Finish();  // resumes the awaiters

  std::exception_ptr error;
  bool isDone = false;
  bool isSeen = false;
  Link awaiters;
};
template <class T>
struct OutcomeOf : Outcome {
  std::optional<T> value;
};
template <>
struct OutcomeOf<void> : Outcome {};

// A coroutine at work; the base of every promise.
class Routine : public Life {
 public:
  void Start(std::coroutine_handle<> frame);

 protected:
  explicit Routine(std::shared_ptr<Outcome> outcome) : _outcome(std::move(outcome)) {}
  void OnEnd() override;

  std::shared_ptr<Outcome> _outcome;

 private:
  friend class Wait;
  friend struct Outcome;

  void Resume(Link& due);
  void Close(Link& due);
  static void ResumeAll(Link& due);

  std::coroutine_handle<> _frame;
  bool _isRunning = true;
};

// The base of awaitable objects. It lives in the waiting coroutine, and leaves its ring when that is destroyed.
class Wait : public Link {
 public:
  bool await_ready() const noexcept { return false; }
  template <class P>
  bool await_suspend(std::coroutine_handle<P> frame) {
    return Begin(frame.promise());
  }

  static Link& ForNextStep();  // the rings of waits that are checked in each timer step
  static Link& ForEndOfFrame();
  // Resumes the waits in `ring` that are over; those added in the meantime are not checked yet.
  static void RunThrough(Link& ring);
  static void StopAll();  // ends every task that waits in them

 protected:
  explicit Wait(Link& ring) : _ring(ring) {}
  ~Wait() = default;
  virtual bool IsOver() = 0;

 private:
  friend class Routine;

  bool Begin(Routine& routine);

  Link& _ring;
  Routine* _routine = nullptr;
};

template <class T>
class TaskWait : public Wait {
 public:
  explicit TaskWait(std::shared_ptr<OutcomeOf<T>> outcome) : Wait(outcome->awaiters), _outcome(std::move(outcome)) {}

  T await_resume() {
    _outcome->isSeen = true;
    if (_outcome->error) std::rethrow_exception(_outcome->error);
    if constexpr (std::is_copy_constructible_v<T>) {
      if (_outcome.use_count() > 1) return *_outcome->value;  // others may await it, too
    }
    if constexpr (!std::is_void_v<T>) return std::move(*_outcome->value);
  }

 protected:
  OutcomeOf<T>& Result() { return *_outcome; }

 private:
  bool IsOver() override { return _outcome->isDone; }

  std::shared_ptr<OutcomeOf<T>> _outcome;
};

namespace detail {
template <class T>
struct Promise;
}

// A task that has started. Await it as often as you like; a failed one throws each time.
template <class T = void>
class [[nodiscard]] Task {
 public:
  using promise_type = detail::Promise<T>;

  explicit Task(std::shared_ptr<OutcomeOf<T>> outcome) : _outcome(std::move(outcome)) {}

  bool IsDone() const { return _outcome->isDone; }  // also when it failed or was stopped

  TaskWait<T> operator co_await() const& { return TaskWait<T>(_outcome); }
  TaskWait<T> operator co_await() && { return TaskWait<T>(std::move(_outcome)); }

 private:
  std::shared_ptr<OutcomeOf<T>> _outcome;
};

// Runs a task without awaiting it.
template <class T>
void Run(Task<T>) {}

namespace detail {

template <class First, class... More>
Owner& OwnerOf(First& first, More&... more) {
  if constexpr (std::is_same_v<std::remove_const_t<First>, Scope>) {
    return first;
  } else if constexpr ((std::is_same_v<std::remove_const_t<More>, Scope> || ...)) {
    return OwnerOf(more...);
  } else if constexpr (std::is_base_of_v<Owner, First>) {
    return AsOwner(const_cast<std::remove_const_t<First>&>(first));
  } else {
    static_assert(sizeof...(More) > 0, "a coroutine needs an owner: its object or an argument");
    return OwnerOf(more...);
  }
}

struct Starter {
  bool await_ready() const noexcept { return false; }
  template <class P>
  void await_suspend(std::coroutine_handle<P> frame) const noexcept {
    frame.promise().Start(frame);
  }
  void await_resume() const noexcept {}
};

template <class T>
class PromiseBase : public Routine {
 public:
  template <class... A>
  explicit PromiseBase(A&... arguments) : Routine(std::make_shared<OutcomeOf<T>>()) {
    OwnerOf(arguments...).Add(*this);
  }

  Task<T> get_return_object() { return Task<T>(std::static_pointer_cast<OutcomeOf<T>>(_outcome)); }
  Starter initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void unhandled_exception() { _outcome->error = std::current_exception(); }
};

template <class T>
struct Promise final : PromiseBase<T> {
  using PromiseBase<T>::PromiseBase;
  template <class U>
  void return_value(U&& value) {
    static_cast<OutcomeOf<T>&>(*this->_outcome).value.emplace(std::forward<U>(value));
  }
};
template <>
struct Promise<void> final : PromiseBase<void> {
  using PromiseBase<void>::PromiseBase;
  void return_void() {}
};

}  // namespace detail
}  // namespace engine
