// Items loaded for the current scene, by key.
//
//   ContentRegistry<ObjectDefinition> objects;
//   objects.Add(*definition);
//   if (const auto found = objects.Find("lift")) ...
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/errors.h"
#include "engine/objects/object.h"

namespace foundation {

template <class Item>  // with a Key and, for GetByMask, Flags
class ContentRegistry {
 public:
  using Items = std::vector<engine::Ref<Item>>;

  explicit ContentRegistry(std::string label = {}) : _label(std::move(label)) {}

  const std::string& Label() const { return _label; }  // under which the items were loaded
  bool HasAny() const { return !_items.empty(); }
  const Items& Values() const { return _items; }  // in the order in which they were added

  // Returns whether there was already an item with this key, which then stays.
  bool Add(Item& item) {
    if (Find(item.Key)) return true;
    _keys.push_back(item.Key);
    _items.push_back(item);
    _byMask.clear();
    return false;
  }
  // Adds the item under `key`, unless that is taken. An item may have several keys; its Key is the first of them.
  void TryAdd(std::string_view key, Item& item) {
    if (Find(key)) return;
    const bool isNew = std::ranges::find(_items, &item, &engine::Ref<Item>::Get) == _items.end();
    if (isNew) item.Key = key;
    _keys.emplace_back(key);
    _items.push_back(item);
    _byMask.clear();
  }
  void Clear() {
    _keys.clear();
    _items.clear();
    _byMask.clear();
  }

  engine::Ref<Item> Find(std::string_view key) const {  // absent if there is none
    const auto found = std::ranges::find(_keys, key);
    return found == _keys.end() ? nullptr : _items[static_cast<std::size_t>(found - _keys.begin())];
  }
  Item& First(const std::function<bool(const Item&)>& isWanted = nullptr) const {
    for (const auto& item : _items) {
      if (!isWanted || isWanted(*item)) return *item;
    }
    throw engine::KeyMissingError("no such item under \"" + _label + "\"");
  }
  // The items that have all flags of the mask. The list is valid until items are added or removed.
  const Items& GetByMask(int mask) const {
    const auto [found, isNew] = _byMask.try_emplace(mask);
    if (isNew) {
      std::ranges::copy_if(_items, std::back_inserter(found->second),
                           [mask](const auto& item) { return (mask & ~item->Flags) == 0; });
    }
    return found->second;
  }

 private:
  std::string _label;
  std::vector<std::string> _keys;  // of _items, in the same order
  Items _items;
  mutable std::map<int, Items> _byMask;
};

}  // namespace foundation
