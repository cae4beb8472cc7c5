/*
 * Tests the ways to look up content by key: settings read from the real content files, catalogs
 * with one instance, catalogs that can exist several times, and registries filled at run time. The
 * catalogs index their items at the first lookup by key, so duplicate keys show up there and not
 * on construction. A registry checks each key as it is added.
 */
#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "foundation/amounts/amount_converter.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/amounts/amount_kind_catalog.h"
#include "foundation/amounts/product_catalog.h"
#include "foundation/catalogs/content_registry.h"

namespace foundation {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Settings, AreLoadedFromTheContent) {
  const engine::LogCapture log;
  EXPECT_EQ(AmountDefaults::Instance()->OfferGoods.Kind, AmountKind::Energy);
  EXPECT_TRUE(AmountKindCatalog::Instance()->GetSprite(AmountKind::Gems));

  const auto priceOf = [](int seconds) {
    return AmountConverter::Instance()->Convert({AmountKind::Seconds, seconds}, AmountKind::Gems).Amount;
  };
  EXPECT_EQ(priceOf(0), 0);
  // Even a short wait costs a whole gem, while no time at all costs nothing.
  EXPECT_EQ(priceOf(45), 1);
  EXPECT_GT(priceOf(3600), 1);

  // FindByKey throws if two products share a key, so this loop also proves that the keys are
  // unique.
  for (const auto& product : ProductCatalog::GetItems()) EXPECT_EQ(ProductCatalog::FindByKey(product->Key), product);
  // Broken files are logged and left out, so an empty log shows that the content loaded whole.
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST(AmountKindCatalog, HasNothingForUnknownKinds) {
  AmountKindCatalog catalog;
  catalog.Entries = {{AmountKind::Gems, nullptr, 7}};
  EXPECT_EQ(catalog.GetSpriteTag(AmountKind::Gems), "<sprite=7>");
  EXPECT_EQ(catalog.GetSpriteTag(AmountKind::Coins), "");
  EXPECT_FALSE(catalog.GetSprite(AmountKind::Coins));

  AmountKindCatalog twice;
  twice.Entries = {{AmountKind::Gems, nullptr, 7}, {AmountKind::Gems, nullptr, 8}};
  // Assigning the entries does not check them; the lookup finds the duplicate.
  EXPECT_THROW(twice.FindEntry(AmountKind::Gems), engine::ArgumentError);
}

struct Item : KeyedAsset {
  explicit Item(std::string key, int flags = 0) : Flags(flags) { Key = std::move(key); }
  int Flags;
};
struct ItemCatalog : KeyedSingleton<ItemCatalog, Item> {
  using KeyedSingleton::KeyedSingleton;
};

TEST(KeyedSingleton, FindsItemsOfTheOldestCatalogAlive) {
  // No instance exists yet, and using the absent reference throws.
  EXPECT_THROW(ItemCatalog::GetItems(), engine::MissingReferenceError);
  Item lift("lift", 1), gate("gate", 2);
  {
    // The catalog declared first answers. The later one lacks the lift, so finding it below shows
    // which of them was asked.
    const ItemCatalog catalog({lift, gate}), later({gate});
    EXPECT_EQ(ItemCatalog::FindByKey("gate"), &gate);
    EXPECT_EQ(ItemCatalog::FindByKey("door"), nullptr);
    EXPECT_EQ(ItemCatalog::FirstItem(), &lift);
    EXPECT_EQ(ItemCatalog::FindFirst([](const Item& item) { return item.Flags == 2; }), &gate);
  }
  // The two catalogs above are gone by now, so this one is the instance that answers.
  const ItemCatalog twice({lift, lift});
  EXPECT_THROW(ItemCatalog::FindByKey("lift"), engine::ArgumentError);
}

// There may be several of these: here, the wares of two traders, each with a sign of its own.
TEST(KeyedCatalog, HasItemsAndCommonSettings) {
  struct Wares : KeyedCatalog<Item, Item> {
    using KeyedCatalog::KeyedCatalog;
  };
  Item rope("rope", 1), lamp("lamp", 2), sign("sign");
  // The sign is the common part and not one of the items, which is why Find does not know it.
  Wares full({rope, lamp}, sign), empty;
  EXPECT_EQ(full.Find("lamp"), &lamp);
  EXPECT_EQ(full.Find("sign"), nullptr);
  EXPECT_EQ(&full.First(), &rope);
  EXPECT_EQ(&full.First([](const Item& item) { return item.Flags == 2; }), &lamp);
  EXPECT_EQ(full.GetCommon(), &sign);
  EXPECT_FALSE(empty.Find("lamp"));
  EXPECT_THROW(empty.First(), engine::KeyMissingError);
}

TEST(ContentRegistry, KeepsTheFirstItemWithAKey) {
  ContentRegistry<Item> registry;
  EXPECT_THROW(registry.First(), engine::KeyMissingError);
  Item lift("lift"), other("lift"), gate("gate");
  // Add returns whether the key was already taken, so false means that the lift was stored.
  EXPECT_FALSE(registry.Add(lift));
  EXPECT_TRUE(registry.Add(other));
  // The key is taken, so the gate is neither stored nor renamed.
  registry.TryAdd("lift", gate);
  EXPECT_EQ(gate.Key, "gate");
  // The gate is new to the registry, so its Key changes from "gate" to "door". The later "hatch"
  // is a further key and leaves Key alone.
  registry.TryAdd("door", gate);
  EXPECT_EQ(registry.Find("door"), &gate);
  EXPECT_THAT(registry.Values(), ElementsAre(&lift, &gate));
  registry.TryAdd("hatch", gate);
  EXPECT_EQ(registry.Find("hatch"), &gate);
  EXPECT_EQ(registry.Find("door"), &gate) << "both keep their thing";
}

TEST(ContentRegistry, PicksByFlags) {
  ContentRegistry<Item> registry;
  Item one("one", 1), three("three", 3), late("late", 3);
  registry.Add(one);
  registry.Add(three);
  // A mask of 0 asks for no flags and fits every item. Mask 2 fits flags 3 but not flags 1.
  EXPECT_THAT(registry.GetByMask(0), ElementsAre(&one, &three));
  EXPECT_THAT(registry.GetByMask(2), ElementsAre(&three));
  EXPECT_THAT(registry.GetByMask(4), IsEmpty());
  // The list for mask 2 has been cached by now; adding an item must discard it, or the late one
  // would be missing.
  registry.Add(late);
  EXPECT_THAT(registry.GetByMask(2), ElementsAre(&three, &late));
  registry.Clear();
  EXPECT_THAT(registry.GetByMask(2), IsEmpty());
}

}  // namespace
}  // namespace foundation
