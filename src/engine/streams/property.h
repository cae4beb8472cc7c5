// Values that publish their changes. Subscribers get the current value first, then each change.
//
//   Property<float> speed{1};
//   speed.Subscribe(*this, [this](float now) { _needle.Turn(now); });
//   speed.Set(2);
//
// Setting a property to the Same value (vec.h) publishes nothing; a type whose `==` ignores something defines its own
// Same beside it. A Set inside a handler reaches all subscribers and replaces the outer one, so that no subscriber is
// left with an old value. Set copies its value: hold long texts and lists as std::shared_ptr<const T>.
#pragma once

#include "engine/streams/value.h"

namespace engine {

// The public view of a property: a handle to the value, which stays readable after the property is destroyed.
template <class T>
class ReadOnlyProperty : public Stream<T> {
 public:
  const T& Value() const { return Core().value; }
  bool HasValue() const { return Core().hasValue; }
  // Later changes only.
  Stream<T> Changes() const { return Stream<T>(this->WithoutReplay()); }

 protected:
  explicit ReadOnlyProperty(ValueSource<T>* core) : Stream<T>(AnyStream(core)) {}
  ValueSource<T>& Core() const { return static_cast<ValueSource<T>&>(*this->GetFeed()); }
  void TakeFrom(const Stream<T>& source, bool isHeld, Owner& owner) {
    const auto set = [](Feed& core, const void* value) {
      static_cast<ValueSource<T>&>(core).Set(*static_cast<const T*>(value));
    };
    source.WriteTo(*this, set, isHeld, owner);
  }

 private:
  template <class U>
  friend class Command;
};

template <class T>
class Property : public ReadOnlyProperty<T> {
 public:
  explicit Property(T value = T()) : ReadOnlyProperty<T>(new ValueSource<T>(std::move(value))) {}
  Property(const Property&) = delete;
  Property& operator=(const Property&) = delete;
  ~Property() { this->Core().Drop(); }

  void Set(T value) { this->Core().Set(std::move(value)); }
  // Takes over each value of `source` for as long as `owner` lives.
  void Follow(Owner& owner, const Stream<T>& source) { this->TakeFrom(source, false, owner); }
};

// A property fed by a stream; without an initial value it is silent until the stream emits. It forwards the end of the
// stream and keeps its last value.
template <class T>
class Held : public ReadOnlyProperty<T> {
 public:
  Held(Owner& owner, const Stream<T>& source) : Held(owner, source, new ValueSource<T>) {}
  Held(Owner& owner, const Stream<T>& source, T initial)
      : Held(owner, source, new ValueSource<T>(std::move(initial))) {}
  Held(const Held&) = delete;
  Held& operator=(const Held&) = delete;
  ~Held() { this->Core().Drop(); }

 private:
  Held(Owner& owner, const Stream<T>& source, ValueSource<T>* core) : ReadOnlyProperty<T>(core), _scope(owner) {
    this->TakeFrom(source, true, _scope);
  }

  Scope _scope;
};

// Subscribers get the value, then completion.
template <class T>
class ConstantProperty : public ReadOnlyProperty<T> {
 public:
  explicit ConstantProperty(T value) : ReadOnlyProperty<T>(new ValueSource<T>(std::move(value))) {
    this->Core().Finish();
  }
};

template <class T>
Stream<T> Return(T value) {
  return ConstantProperty<T>(std::move(value));
}

}  // namespace engine
