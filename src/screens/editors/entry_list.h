// The entries of a list in a window: copies of a template in its prefab.
//
//   _areas.Bind(container, _template);
//   _areas.Add().Setup(area);
#pragma once

#include <vector>

#include "engine/context/inject.h"

namespace ui {

template <class T>
class EntryList {
 public:
  void Bind(engine::Container& container, engine::Ref<T> pattern) {
    _container = &container;
    _pattern = pattern;
    pattern->GetObject().SetActive(false);
  }

  const std::vector<engine::Ref<T>>& Values() const { return _entries; }

  T& Add() {
    T& entry = engine::MakeFromPrefab<T>(*_container, _pattern->GetObject(), _pattern->GetTransform().Parent());
    entry.GetObject().SetActive(true);
    _entries.push_back(entry);
    return entry;
  }
  // Removes the entry from the list; it then belongs to the caller.
  engine::Ref<T> Take(std::size_t index) {
    const engine::Ref<T> entry = _entries.at(index);
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(index));
    return entry;
  }
  void Clear() {
    for (const auto& entry : _entries) {
      entry->GetObject().SetActive(false);  // so that it takes up no more room
      entry->GetObject().Destroy();
    }
    _entries.clear();
  }

 private:
  engine::Container* _container = nullptr;
  engine::Ref<T> _pattern;
  std::vector<engine::Ref<T>> _entries;
};

}  // namespace ui
