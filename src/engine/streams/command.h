// An action that may be unavailable at times.
//
//   Command<int> dig{hasShovel};
//   dig.Subscribe(*this, [this](int depth) { ... });
//   if (!dig.Execute(3)) ShowHint();
#pragma once

#include "engine/streams/property.h"

namespace engine {

template <class T = Unit>
class Command : public Stream<T> {
 public:
  Command() : Stream<T>(AnyStream(new Source)), _canExecute(ConstantProperty<bool>(true)) {}
  // `initially` holds until `canExecute` emits.
  explicit Command(const Stream<bool>& canExecute, bool initially = true)
      : Stream<T>(AnyStream(new Source)), _canExecute(new ValueSource<bool>(initially)) {
    _canExecute.TakeFrom(canExecute, true, _owner);
  }
  Command(const Command&) = delete;
  Command& operator=(const Command&) = delete;
  ~Command() { Core(*this).Drop(); }

  const ReadOnlyProperty<bool>& CanExecute() const { return _canExecute; }

  // Returns false if it cannot execute. The value is copied: a handler may change the property that it came from.
  bool Execute(T value = T()) {
    if (!_canExecute.Value()) return false;
    ForceExecute(std::move(value));
    return true;
  }
  void ForceExecute(T value = T()) { Core(*this).Publish(&value); }
  // Executes with each value of `source` for as long as `owner` lives; values are lost while it cannot execute.
  void Follow(Owner& owner, const Stream<T>& source) {
    source.Subscribe(owner, [command = Stream<T>(*this), canExecute = _canExecute](const T& value) {
      if (canExecute.Value()) Core(command).Publish(&value);
    });
  }

 private:
  static Source& Core(const Stream<T>& command) { return static_cast<Source&>(*command.GetFeed()); }

  Owner _owner;
  ReadOnlyProperty<bool> _canExecute;
};

}  // namespace engine
