// Functions to be called later, the newest first. A callback with an owner is forgotten once the owner is destroyed.
// Callbacks may remove themselves or others while they are being called.
//
//   _undo.AddOwned(*object, [object] { object->SetActive(true); });
//   const int id = _undo.Add([this] { Close(); });
//   _undo.Invoke();
//   _undo.Remove(id);
#pragma once

#include <functional>
#include <iterator>
#include <map>

#include "engine/objects/object.h"

namespace ui {

class CallbackList {
 public:
  using Callback = std::function<void()>;

  // Both return an id for Remove. With `callsNow`, they also call it at once.
  int Add(Callback callback, bool callsNow = false) { return Insert({false, nullptr, std::move(callback)}, callsNow); }
  int AddOwned(engine::Object& owner, Callback callback, bool callsNow = false) {
    return Insert({true, owner, std::move(callback)}, callsNow);
  }
  void Remove(int id) { _entries.erase(id); }
  void RemoveOwner(const engine::Object& owner) {
    std::erase_if(_entries, [&](const auto& item) { return item.second.isOwned && item.second.owner.Get() == &owner; });
  }

  void Invoke() {
    int id = _nextId;  // callbacks may remove entries, which would invalidate an iterator
    for (auto after = _entries.end(); after != _entries.begin(); after = _entries.lower_bound(id)) {
      const auto newest = std::prev(after);
      id = newest->first;
      if (newest->second.isOwned && !newest->second.owner) {
        _entries.erase(newest);
      } else {
        const Callback callback = newest->second.callback;  // it may remove itself
        callback();
      }
    }
  }

 private:
  struct Entry {
    bool isOwned;
    engine::Ref<engine::Object> owner;
    Callback callback;
  };

  int Insert(Entry entry, bool callsNow) {
    const Callback callback = callsNow ? entry.callback : nullptr;
    const int id = _nextId++;
    _entries.emplace(id, std::move(entry));
    if (callback) callback();
    return id;
  }

  std::map<int, Entry> _entries;  // by id, the newest last
  int _nextId = 0;
};

}  // namespace ui
