// Reactive streams: subscribers react to published values at once, in order of subscription.
//
//   door.Opened.Subscribe(*this, [this](Door* door) { Greet(door); });
//   health.Where([](float h) { return h < 0.2f; }).Throttle(0.5f).Subscribe(*this, [this] { Warn(); });
//
// Every subscription has an owner; once that ends, the callback never runs again. Stream<T> is a handle, as cheap to
// copy as a pointer: take it by value or const reference. Subjects (subject.h), properties (property.h), commands and
// timers are streams, too.
//
// Functions that a stream calls may take the value, the elements of a pair or tuple, or nothing.
//
// An exception from a plain handler goes to the publisher. An exception from a function given to an operator ends the
// stream, and goes to the subscriber's error handler or, without one, to the publisher.
#pragma once

#include <optional>
#include <tuple>
#include <type_traits>
#include <vector>

#include "engine/base/vec.h"
#include "engine/streams/duration.h"
#include "engine/streams/source.h"

namespace engine {

struct Unit {  // the value of a stream that only signals events
  bool operator==(const Unit&) const = default;
};

// Values that are held inside an operator.
class HeldBack {
 public:
  virtual ~HeldBack() = default;
  virtual void Add(const void* value) = 0;
  virtual void Clear() = 0;
  virtual bool IsEmpty() const = 0;
  virtual void ReleaseFirst(Slot& target) = 0;
};

namespace detail {

template <class F, class T>
decltype(auto) Call(F& f, const T& value) {
  if constexpr (std::is_invocable_v<F&, const T&>) {
    return f(value);
  } else if constexpr (std::is_invocable_v<F&>) {
    return f();
  } else {
    return std::apply(f, value);
  }
}

template <class T, class F>
struct Handler final : Slot {
  explicit Handler(F f) : onNext(std::move(f)) {}
  void OnNext(const void* value) override { Call(onNext, *static_cast<const T*>(value)); }
  F onNext;
};

template <class T, class F, class E, class C>
struct FullHandler final : Slot {
  FullHandler(F f, E e, C c) : onNext(std::move(f)), onError(std::move(e)), onCompleted(std::move(c)) {}
  void OnNext(const void* value) override { Call(onNext, *static_cast<const T*>(value)); }
  void OnError(const std::exception_ptr& error) override { onError(error); }
  void OnCompleted() override { onCompleted(); }
  F onNext;
  E onError;
  C onCompleted;
};

template <class T, class F>
struct WhereStep final : Step {
  explicit WhereStep(F f) : test(std::move(f)) {}
  Step* Fresh() const override { return new WhereStep(test); }
  void Handle(const void* value, Output& output) override {
    if (Call(test, *static_cast<const T*>(value))) output.Next(value);
  }
  F test;
};

template <class T, class F>
struct SelectStep final : Step {
  explicit SelectStep(F f) : convert(std::move(f)) {}
  Step* Fresh() const override { return new SelectStep(convert); }
  void Handle(const void* value, Output& output) override {
    const auto result = Call(convert, *static_cast<const T*>(value));
    output.Next(&result);
  }
  F convert;
};

template <class T, class F>
struct DoStep final : Step {
  explicit DoStep(F f) : act(std::move(f)) {}
  Step* Fresh() const override { return new DoStep(act); }
  void Handle(const void* value, Output& output) override {
    Call(act, *static_cast<const T*>(value));
    output.Next(value);
  }
  F act;
};

template <class T>
struct DistinctStep final : Step {
  Step* Fresh() const override { return new DistinctStep; }
  void Handle(const void* value, Output& output) override {
    const T& next = *static_cast<const T*>(value);
    if (last && Same(*last, next)) return;
    last = next;
    output.Next(value);
  }
  std::optional<T> last;
};

template <class T>
struct HeldBackOf final : HeldBack {
  static HeldBack* Make() { return new HeldBackOf; }
  void Add(const void* value) override { values.push_back(*static_cast<const T*>(value)); }
  void Clear() override { values.clear(); }
  bool IsEmpty() const override { return values.empty(); }
  void ReleaseFirst(Slot& target) override {
    const T first = std::move(values.front());
    values.erase(values.begin());
    target.OnNext(&first);
  }
  std::vector<T> values;
};

template <class T, class Scheduler>
struct Queued;

}  // namespace detail

template <class T>
class Stream : public AnyStream {
 public:
  using ValueType = T;

  Stream() = default;
  explicit Stream(AnyStream stream) : AnyStream(std::move(stream)) {}

  template <std::derived_from<Owner> O, class F>
  void Subscribe(O& owner, F onNext) const {
    AnyStream::Subscribe(AsOwner(owner), new detail::Handler<T, F>(std::move(onNext)));
  }
  // `onError` takes a const std::exception_ptr&. At most one of the two is called, as the last notification.
  template <std::derived_from<Owner> O, class F, class E, class C = void (*)()>
  void Subscribe(O& owner, F onNext, E onError, C onCompleted = [] {}) const {
    AnyStream::Subscribe(AsOwner(owner), new detail::FullHandler<T, F, E, C>(std::move(onNext), std::move(onError),
                                                                             std::move(onCompleted)));
  }
  // Logs exceptions from the handler and goes on. For ticks, where one failure must not stop everything else.
  template <std::derived_from<Owner> O, class F>
  void SubscribeGuarded(O& owner, F onNext) const {
    Stream(AnyStream::Guarded()).Subscribe(owner, std::move(onNext));
  }

  template <class F>
  Stream Where(F test) const {
    return Stream(Through(new detail::WhereStep<T, F>(std::move(test))));
  }
  template <class F>
  auto Select(F convert) const {
    using R = std::decay_t<decltype(detail::Call(convert, std::declval<const T&>()))>;
    return Stream<R>(Through(new detail::SelectStep<T, F>(std::move(convert))));
  }
  // Runs `act` before passing the value on.
  template <class F>
  Stream Do(F act) const {
    return Stream(Through(new detail::DoStep<T, F>(std::move(act))));
  }
  Stream<Unit> AsUnit() const {
    return Select([](const T&) { return Unit(); });
  }
  // For pointers and the like: drops null values.
  Stream WhereNotNull() const {
    return Where([](const T& value) { return static_cast<bool>(value); });
  }
  // For pointers: passes those to an object of type U.
  template <class U>
  Stream<U*> OfType() const {
    return Select([](const T& value) { return dynamic_cast<U*>(value); }).WhereNotNull();
  }
  // Drops values that are the Same as the one before.
  Stream DistinctUntilChanged() const { return Stream(Through(new detail::DistinctStep<T>)); }

  Stream Take(int count) const { return Stream(AnyStream::Take(count)); }
  Stream Skip(int count) const { return Stream(AnyStream::Skip(count)); }
  Stream TakeUntil(const AnyStream& end) const { return Stream(AnyStream::TakeUntil(end)); }
  // Subscribes again whenever the stream fails, and logs the error.
  Stream Retry() const { return Stream(AnyStream::Retry()); }
  // For a stream of streams: the values of the newest one.
  auto SwitchLatest() const {
    const auto inner = Select([](const AnyStream& stream) { return stream; });
    return Stream<typename T::ValueType>(inner.AnyStream::SwitchLatest());
  }

  // Emits the latest value once no newer one has come for that long. Completion emits a waiting one.
  Stream Throttle(Duration quiet) const { return Stream(AnyStream::Throttle(quiet, detail::HeldBackOf<T>::Make)); }
  // Emits the latest value once per period, if there is a new one.
  Stream Sample(Duration period) const { return Stream(AnyStream::Sample(period, detail::HeldBackOf<T>::Make)); }
  // Frames(0) means the next time that timers run.
  Stream Delay(Duration delay) const { return Stream(AnyStream::Delay(delay, detail::HeldBackOf<T>::Make)); }

  // The `scheduler` delivers the values. Needs observe_on.h, which says what a scheduler is.
  template <class Scheduler>
  Stream ObserveOn(Scheduler& scheduler) const {
    return Stream(MakeStream([source = *this, &scheduler](Slot& slot) {
      source.Connect(*new detail::Queued<T, Scheduler>(scheduler, slot));
    }));
  }
};

}  // namespace engine
