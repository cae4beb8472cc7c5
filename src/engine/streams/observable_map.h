// A map in order of insertion that publishes its changes. Subscribers get later changes only.
//
//   ObservableMap<std::string, Record> records;
//   records.Replaced().Subscribe(*this, [this](const std::string& key, const Record& old, const Record& now) { ... });
//
// CountChanged comes after the change that caused it.
#pragma once

#include <unordered_map>

#include "engine/base/errors.h"
#include "engine/streams/subject.h"

namespace engine {

template <class K, class V>
class ObservableMap {
 public:
  int Count() const { return static_cast<int>(_entries.size()); }
  auto begin() const { return _entries.begin(); }  // pairs of key and value
  auto end() const { return _entries.end(); }
  bool Contains(const K& key) const { return _places.contains(key); }
  const V* Find(const K& key) const {  // null if it is missing
    const auto place = _places.find(key);
    return place == _places.end() ? nullptr : &_entries[place->second].second;
  }
  const V& operator[](const K& key) const {
    if (const V* value = Find(key)) return *value;
    throw KeyMissingError("map: no entry with this key");
  }

  void Add(K key, V value) {
    if (Contains(key)) throw ArgumentError("map: there is already an entry with this key");
    Set(std::move(key), std::move(value));
  }
  void Set(K key, V value) {  // adds or replaces
    const auto [place, isNew] = _places.try_emplace(key, _entries.size());
    if (isNew) {
      _entries.emplace_back(key, value);
      _added.Publish({key, value});
      _countChanged.Publish(Count());
    } else {
      const V old = std::exchange(_entries[place->second].second, value);
      _replaced.Publish({key, old, value});
    }
  }
  bool Remove(const K& key) {
    const auto found = _places.find(key);
    if (found == _places.end()) return false;
    const std::size_t place = found->second;
    _places.erase(found);
    for (auto& [_, other] : _places) other -= other > place;
    const std::tuple<K, V> removed = std::move(_entries[place]);
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(place));
    _removed.Publish(removed);
    _countChanged.Publish(Count());
    return true;
  }
  void Clear() {
    const bool hadEntries = !_entries.empty();
    _entries.clear();
    _places.clear();
    _cleared.Publish();
    if (hadEntries) _countChanged.Publish(Count());
  }

  const Stream<std::tuple<K, V>>& Added() const { return _added; }
  const Stream<std::tuple<K, V>>& Removed() const { return _removed; }
  const Stream<std::tuple<K, V, V>>& Replaced() const { return _replaced; }  // key, old value, new value
  const Stream<Unit>& Cleared() const { return _cleared; }                   // published instead of Removed
  const Stream<int>& CountChanged() const { return _countChanged; }

 private:
  std::vector<std::pair<K, V>> _entries;
  std::unordered_map<K, std::size_t> _places;
  Subject<std::tuple<K, V>> _added, _removed;
  Subject<std::tuple<K, V, V>> _replaced;
  Subject<Unit> _cleared;
  Subject<int> _countChanged;
};

}  // namespace engine
