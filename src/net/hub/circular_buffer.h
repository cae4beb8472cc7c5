// Keeps the newest values, up to its capacity, and discards older ones.
//
//   CircularBuffer<int> times(5);
//   times.Add(12);
//   times[0];   // the oldest value
#pragma once

#include <vector>

#include "engine/base/errors.h"

namespace net {

template <class T>
class CircularBuffer {
 public:
  explicit CircularBuffer(std::size_t capacity) : _capacity(capacity) {
    if (capacity == 0) throw engine::OutOfRangeError("a circular buffer needs room for at least one value");
  }

  void Add(T value) {
    if (_items.size() < _capacity) return _items.push_back(std::move(value));
    _items[_start] = std::move(value);
    _start = (_start + 1) % _capacity;
  }

  std::size_t Capacity() const { return _capacity; }
  std::size_t Count() const { return _items.size(); }
  const T& operator[](std::size_t index) const {
    if (index >= Count()) throw engine::OutOfRangeError("the circular buffer has no value at this index");
    return _items[(_start + index) % Count()];
  }

 private:
  const std::size_t _capacity;
  std::vector<T> _items;
  std::size_t _start = 0;  // index of the oldest, once the buffer is full
};

}  // namespace net
