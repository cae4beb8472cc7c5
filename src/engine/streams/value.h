// The core of streams that remember their value: new subscribers get it first.
#pragma once

#include "engine/streams/stream.h"

namespace engine {

template <class T>
class ValueSource final : public Source {
 public:
  ValueSource() = default;
  explicit ValueSource(T first) : value(std::move(first)), hasValue(true) {}

  void Keep(const T& next) {
    value = next;
    hasValue = true;
  }
  void Set(T next) {  // by value: `next` outlives a nested Set, and this source
    if (hasValue && Same(value, next)) return;
    Keep(next);
    PublishLatest(&next);
  }

  T value{};
  bool hasValue = false;

 protected:
  void Replay(Slot& slot) override {
    if (!hasValue) return;
    const T now = value;
    slot.OnNext(&now);
  }
};

}  // namespace engine
