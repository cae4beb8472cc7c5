// Functions to be called later, the newest first. A callback with an owner is forgotten once the owner is destroyed.
// Callbacks may remove themselves or others while they are being called.
//
//   _undo.AddOwned(*object, [object] { object->SetActive(true); });
//   _undo.Invoke();
#pragma once

#include <functional>
#include <vector>

#include "engine/objects/object.h"

namespace ui {

class CallbackList {
 public:
  using Callback = std::function<void()>;

  // With `callsNow`, both also call it at once.
  void Add(Callback callback, bool callsNow = false) { Insert({false, nullptr, std::move(callback)}, callsNow); }
  void AddOwned(engine::Object& owner, Callback callback, bool callsNow = false) {
    Insert({true, owner, std::move(callback)}, callsNow);
  }
  void RemoveOwner(const engine::Object& owner) {
    std::erase_if(_entries, [&](const Entry& entry) { return entry.isOwned && entry.owner.Get() == &owner; });
  }

  void Invoke() {
    for (std::size_t i = _entries.size(); i-- > 0;) {
      if (i >= _entries.size()) continue;  // some were removed in the meantime
      if (_entries[i].isOwned && !_entries[i].owner) {
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(i));
      } else {
        const Callback callback = _entries[i].callback;  // it may remove itself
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

  void Insert(Entry entry, bool callsNow) {
    _entries.push_back(std::move(entry));
    if (callsNow) Callback(_entries.back().callback)();
  }

  std::vector<Entry> _entries;
};

}  // namespace ui
