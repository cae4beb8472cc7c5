// Streams that code publishes to directly.
//
//   Subject<int> taps;
//   taps.Subscribe(*this, [this](int count) { ... });
//   taps.Publish(3);
//
// Pass a const Subject<T>& or a Stream<T> to code that only listens.
#pragma once

#include "engine/streams/value.h"

namespace engine {

template <class T>
class Subject : public Stream<T> {
 public:
  Subject() : Stream<T>(AnyStream(new Source)) {}
  Subject(const Subject&) = delete;
  Subject& operator=(const Subject&) = delete;
  ~Subject() { Core().Drop(); }

  // A Publish inside a handler reaches all subscribers before the outer one goes on.
  void Publish(const T& value = T()) { Core().Publish(&value); }
  // Logs exceptions from subscribers, with `what` before them, and goes on to the next one.
  void PublishGuarded(std::string_view what, const T& value = T()) { Core().PublishGuarded(&value, what); }
  void Complete() { Core().Finish(); }
  void Fail(const std::exception_ptr& error) { Core().Finish(error); }
  // Drops the subscribers without notifying them; any later use throws.
  void Dispose() { Core().Dispose(); }
  bool HasSubscribers() const { return Core().HasSubscribers(); }

 private:
  Source& Core() const { return static_cast<Source&>(*this->GetFeed()); }
};

// A stream of one value, for events that happen once: late subscribers get it, too.
template <class T>
class SingleValue : public Stream<T> {
 public:
  SingleValue() : Stream<T>(AnyStream(new ValueSource<T>)) {}
  SingleValue(const SingleValue&) = delete;
  SingleValue& operator=(const SingleValue&) = delete;
  ~SingleValue() { Core().Drop(); }

  // Delivers the value and completes. Only the first one counts.
  void Publish(const T& value = T()) {
    if (Core().hasValue || !Core().IsOpen()) return;
    const Stream<T> hold = *this;  // a handler may destroy this object
    ValueSource<T>& core = Core();
    core.Keep(value);
    core.Publish(&value);
    core.Finish();
  }
  void Fail(const std::exception_ptr& error) { Core().Finish(error); }
  bool HasValue() const { return Core().hasValue; }

 private:
  ValueSource<T>& Core() const { return static_cast<ValueSource<T>&>(*this->GetFeed()); }
};

}  // namespace engine
