// Streams that somebody publishes by hand.
//
//   Subject<int> taps;
//   taps.Subscribe(*this, [this](int count) { ... });
//   taps.Publish(3);
//
// Whoever only listens gets a const Subject<T>& or a Stream<T>.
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

  // A Publish inside a handler reaches everybody first; then the outer one goes on.
  void Publish(const T& value = T()) { Core().Publish(&value); }
  // Logs what a subscriber throws, with `what` before it, and goes on to the next one.
  void PublishGuarded(std::string_view what, const T& value = T()) { Core().PublishGuarded(&value, what); }
  void Complete() { Core().Finish(); }
  void Fail(const std::exception_ptr& error) { Core().Finish(error); }
  // Drops the subscribers without a word; any later use throws.
  void Dispose() { Core().Dispose(); }
  bool HasSubscribers() const { return Core().HasSubscribers(); }

 private:
  Source& Core() const { return static_cast<Source&>(*this->GetFeed()); }
};

// A stream of one value, for what happens once: late subscribers get it, too.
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
