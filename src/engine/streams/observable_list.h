// A list that publishes its changes. Subscribers get later changes only.
//
//   ObservableList<Item*> items;
//   items.Added().Subscribe(*this, [this](int index, Item* item) { ... });
//   items.CountChanged().Subscribe(*this, [this](int count) { ... });
//
// CountChanged comes after the change that caused it.
#pragma once

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/streams/subject.h"

namespace engine {

// Keeps a vector and reports each edit through subjects, which callers see as read-only streams.
// Add goes through Insert and Remove through RemoveAt, so those two hold the steps of adding and
// removing. An edit changes the vector first and publishes after that, so a handler that reads the
// list finds the new state. A bad index throws before anything has changed or been published.
// CountChanged is left out where the size stays the same.
template <class T>
class ObservableList {
 public:
  ObservableList() = default;
  explicit ObservableList(std::vector<T> values) : _values(std::move(values)) {}

  int Count() const { return static_cast<int>(_values.size()); }
  const T& operator[](int index) const { return _values[Checked(index, Count())]; }
  const std::vector<T>& Values() const { return _values; }
  auto begin() const { return _values.begin(); }
  auto end() const { return _values.end(); }
  int IndexOf(const T& value) const {  // -1 if it is missing
    const auto found = std::find(_values.begin(), _values.end(), value);
    return found == _values.end() ? -1 : static_cast<int>(found - _values.begin());
  }
  bool Contains(const T& value) const { return IndexOf(value) >= 0; }

  void Add(T value) { Insert(Count(), std::move(value)); }
  void Insert(int index, T value) {
    // The range is one wider than for the other edits: with 2 elements, index 2 is allowed and
    // appends. The value is copied in, not moved, because it is published next.
    _values.insert(_values.begin() + Checked(index, Count() + 1), value);
    _added.Publish({index, value});
    _countChanged.Publish(Count());
  }
  bool Remove(const T& value) {  // the first equal one
    const int index = IndexOf(value);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    // Taken out before the erase, so that subscribers still get the removed value.
    const T value = std::move(_values[Checked(index, Count())]);
    _values.erase(_values.begin() + index);
    _removed.Publish({index, value});
    _countChanged.Publish(Count());
  }
  void Replace(int index, T value) {
    const T old = std::exchange(_values[Checked(index, Count())], value);
    _replaced.Publish({index, old, value});
  }
  void Clear() {
    // Read before the vector is emptied. Clearing an empty list publishes Cleared but no count.
    const bool hadValues = !_values.empty();
    _values.clear();
    _cleared.Publish();
    if (hadValues) _countChanged.Publish(Count());
  }

  const Stream<std::tuple<int, T>>& Added() const { return _added; }
  const Stream<std::tuple<int, T>>& Removed() const { return _removed; }
  const Stream<std::tuple<int, T, T>>& Replaced() const { return _replaced; }  // index, old value, new value
  const Stream<Unit>& Cleared() const { return _cleared; }                     // published instead of Removed
  const Stream<int>& CountChanged() const { return _countChanged; }

 private:
  static int Checked(int index, int end) {
    if (index < 0 || index >= end) throw OutOfRangeError("list: no element at " + std::to_string(index));
    return index;
  }

  std::vector<T> _values;
  Subject<std::tuple<int, T>> _added, _removed;
  Subject<std::tuple<int, T, T>> _replaced;
  Subject<Unit> _cleared;
  Subject<int> _countChanged;
};

}  // namespace engine
