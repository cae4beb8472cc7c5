// Things that saved data names by a key, and the lists that find them again.
//
//   class RechargeDefinition : public KeyedAsset { ... };
//   class RechargeCatalog : public KeyedSingleton<RechargeCatalog, RechargeDefinition> {};
//   if (const auto found = RechargeCatalog::FindByKey("blast")) ...
//
// The file of a catalogue lists addresses: {"type": "RechargeCatalog", "items": ["recharge/blast", "recharge/light"]}.
// What is loaded only while it is needed stands in a ContentRegistry.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "foundation/catalogues/single_asset.h"

namespace foundation {

class KeyedAsset : public engine::Asset {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("key", &KeyedAsset::Key)); }

  std::string Key;  // stays as it is once players have saved it
};

// Throws an ArgumentError for two items with one key.
template <class Item, class KeyOf>
auto IndexBy(const std::vector<Item>& items, KeyOf keyOf) {
  std::map<std::decay_t<std::invoke_result_t<KeyOf, const Item&>>, Item, std::less<>> index;
  for (const Item& item : items) {
    if (!index.emplace(std::invoke(keyOf, item), item).second) {
      throw engine::ArgumentError("two items with the key " + engine::FormatArgument(std::invoke(keyOf, item)).Text());
    }
  }
  return index;
}

// A catalogue of which there is one. Without the item that is asked for, the answer is an absent reference.
template <class Self, class Item>
class KeyedSingleton : public SingleAsset<Self> {
 public:
  using Items = std::vector<engine::Ref<Item>>;

  static auto Fields() { return engine::FieldList(engine::Field("items", &KeyedSingleton::_items)); }

  static const Items& GetItems() {
    KeyedSingleton& catalog = *SingleAsset<Self>::Instance();
    const auto broken = std::erase_if(catalog._items, [](const auto& item) { return !item; });  // the log tells of them
    if (broken > 0) catalog._isWhole = false;
    return catalog._items;
  }
  // Whether what it does not have has gone from the game, and not only a file of it.
  static bool IsWhole() { return !GetItems().empty() && SingleAsset<Self>::Instance()->_isWhole; }
  static engine::Ref<Item> FindByKey(std::string_view key) {
    KeyedSingleton& catalog = *SingleAsset<Self>::Instance();
    if (!catalog._index) catalog._index = IndexBy(GetItems(), [](const auto& item) { return item->Key; });
    const auto found = catalog._index->find(key);
    return found == catalog._index->end() ? nullptr : found->second;
  }
  static engine::Ref<Item> FirstItem() { return GetItems().empty() ? nullptr : GetItems().front(); }
  static engine::Ref<Item> FindFirst(const std::function<bool(const Item&)>& isWanted) {
    for (const auto& item : GetItems()) {
      if (isWanted(*item)) return item;
    }
    return nullptr;
  }

 protected:
  Items _items;

 private:
  bool _isWhole = true;
  std::optional<std::map<std::string, engine::Ref<Item>, std::less<>>> _index;  // made at the first question
};

}  // namespace foundation
