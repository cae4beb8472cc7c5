// The products that players can buy with real money. The key of a product is its id in the shop.
//
//   for (const auto& product : ProductCatalog::GetItems()) ...
//   if (const auto product = ProductCatalog::FindByKey(purchase.productId)) ...
#pragma once

#include <map>

#include "engine/device/store.h"
#include "foundation/catalogs/keyed_catalog.h"

namespace foundation {

enum class StoreKind : int { First = 0, Second = 1 };

class ProductEntry final : public KeyedAsset {
 public:
  static auto Fields() {
    return engine::FieldList(KeyedAsset::Fields(), engine::Field("productType", &ProductEntry::Type),
                             engine::Field("storeIds", &ProductEntry::StoreIds));
  }

  engine::ProductType Type = engine::ProductType::Consumable;
  std::map<StoreKind, std::string> StoreIds;  // for stores that use another id
  // The store replaces this with texts in the player's language and currency.
  engine::ProductMetadata Metadata{.priceText = "...", .title = {}, .description = {}, .currencyCode = "..."};
};

class ProductCatalog final : public KeyedSingleton<ProductCatalog, ProductEntry> {};

}  // namespace foundation
