// Items that saved data refers to by key, and the catalogs that find them.
//
//   class RechargeDefinition : public KeyedAsset { ... };
//   class RechargeCatalog : public KeyedSingleton<RechargeCatalog, RechargeDefinition> {};
//   if (const auto found = RechargeCatalog::FindByKey("blast")) ...
//
// A catalog's file lists addresses: {"type": "RechargeCatalog", "items": ["recharge/blast", "recharge/light"]}. Items
// that are loaded only while needed are kept in a ContentRegistry.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "engine/base/type_name.h"
#include "foundation/catalogs/single_asset.h"

namespace foundation {

class KeyedAsset : public engine::Asset {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("key", &KeyedAsset::Key)); }

  std::string Key;  // must not change once players have saved it
};

// Throws an ArgumentError if two items have the same key.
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

// A list of such items, in a file of its own. Items whose files are broken are left out and logged.
template <class Item>
class KeyedCatalogBase : public engine::Asset {
 public:
  using Items = std::vector<engine::Ref<Item>>;

  static auto Fields() { return engine::FieldList(engine::Field("items", &KeyedCatalogBase::_items)); }

  KeyedCatalogBase() = default;
  explicit KeyedCatalogBase(Items items) : _items(std::move(items)) {}

  const Items& All() {
    if (std::erase_if(_items, [](const auto& item) { return !item; }) > 0) _isWhole = false;
    return _items;
  }
  bool HasAll() { return !All().empty() && _isWhole; }
  // Absent if no item has that key.
  engine::Ref<Item> Find(std::string_view key) {
    if (!_index) _index = IndexBy(All(), [](const auto& item) { return item->Key; });
    const auto found = _index->find(key);
    return found == _index->end() ? nullptr : found->second;
  }
  Item& First(const std::function<bool(const Item&)>& isWanted = nullptr) {
    for (const auto& item : All()) {
      if (!isWanted || isWanted(*item)) return *item;
    }
    throw engine::KeyMissingError("no such item in " + engine::TypeName(typeid(*this)));
  }

 private:
  Items _items;
  bool _isWhole = true;
  std::optional<std::map<std::string, engine::Ref<Item>, std::less<>>> _index;  // built on first use
};

// A catalog that also has something its items share, such as the picture of their frame.
template <class Item, class Common>
class KeyedCatalog : public KeyedCatalogBase<Item> {
 public:
  KeyedCatalog() = default;
  KeyedCatalog(typename KeyedCatalogBase<Item>::Items items, engine::Ref<Common> common)
      : KeyedCatalogBase<Item>(std::move(items)), _common(std::move(common)) {}

  static auto Fields() {
    return engine::FieldList(KeyedCatalogBase<Item>::Fields(), engine::Field("common", &KeyedCatalog::_common));
  }

  const engine::Ref<Common>& GetCommon() const { return _common; }

 private:
  engine::Ref<Common> _common;
};

// A catalog with a single instance. Lookups return an absent reference if there is no such item.
template <class Self, class Item>
class KeyedSingleton : public KeyedCatalogBase<Item> {
 public:
  using typename KeyedCatalogBase<Item>::Items;
  using KeyedCatalogBase<Item>::KeyedCatalogBase;

  static engine::Ref<Self> Instance() { return SingleAsset<Self>::Instance(); }
  static const Items& GetItems() { return Instance()->All(); }
  // False if the catalog is empty or one of its files is broken: an item it lacks may then still exist in the game.
  static bool IsWhole() { return Instance()->HasAll(); }
  static engine::Ref<Item> FindByKey(std::string_view key) { return Instance()->Find(key); }
  static engine::Ref<Item> FirstItem() {
    return FindFirst([](const Item&) { return true; });
  }
  static engine::Ref<Item> FindFirst(const std::function<bool(const Item&)>& isWanted) {
    for (const auto& item : GetItems()) {
      if (isWanted(*item)) return item;
    }
    return nullptr;
  }
};

}  // namespace foundation
