// What the trader can offer: content/config/OfferConfig.json. Some offers are drawn at random from each group, and
// replaced after a while.
//
//   {"id": "lunch", "paidWith": "coins", "price": 50, "reward": {"kind": 0, "amount": 10}, "weight": 3}
//   {"id": "show", "paidWith": "video", "reward": {"kind": 1, "amount": 5}, "minQuantity": 1, "maxQuantity": 4}
//   {"id": "bag", "paidWith": "money", "product": "products/gems_bag", "reward": {"kind": 2, "amount": 80}}
#pragma once

#include <string>
#include <vector>

#include "engine/base/enum_names.h"
#include "foundation/amounts/amounts.h"
#include "foundation/amounts/product_catalog.h"

namespace services {

enum class OfferPrice { Coins, Gems, Money, Video };
constexpr auto NamesOf(OfferPrice) {
  return std::to_array<engine::EnumName<OfferPrice>>({{OfferPrice::Coins, "coins"},
                                                      {OfferPrice::Gems, "gems"},
                                                      {OfferPrice::Money, "money"},
                                                      {OfferPrice::Video, "video"}});
}

struct OfferDefinition {
  std::string Id;  // unique; must not change once players have seen the offer
  int Weight = 1;  // how often it is drawn, compared with others of its group
  OfferPrice PaidWith = OfferPrice::Coins;
  int Price = 0;                                       // in coins or gems
  engine::Ref<foundation::ProductEntry> Product = {};  // for money
  foundation::AmountPair Reward = {};
  int MinQuantity = 0, MaxQuantity = 0;  // for a video: how many times the reward, at random; the maximum is exclusive
  std::string Icon = {};                 // the address of a picture

  foundation::AmountPair GetPrice() const;  // empty if paid for with money or a video
  std::string GetPriceText() const;         // for the button that buys it

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(
        Field("id", &OfferDefinition::Id), Field("weight", &OfferDefinition::Weight),
        Field("paidWith", &OfferDefinition::PaidWith, engine::SavedAs<engine::ByName>),
        Field("price", &OfferDefinition::Price), Field("product", &OfferDefinition::Product),
        Field("reward", &OfferDefinition::Reward), Field("minQuantity", &OfferDefinition::MinQuantity),
        Field("maxQuantity", &OfferDefinition::MaxQuantity), Field("icon", &OfferDefinition::Icon));
  }
};

struct OfferGroup {
  int PickCount = 1;
  std::vector<OfferDefinition> Offers;

  static auto Fields() {
    return engine::FieldList(engine::Field("pickCount", &OfferGroup::PickCount),
                             engine::Field("offers", &OfferGroup::Offers));
  }
};

class OfferConfig final : public foundation::SingleAsset<OfferConfig> {
 public:
  int RefreshSeconds = 86400;
  std::vector<OfferGroup> Groups;

  // The first one, or null.
  const OfferDefinition* FindById(const std::string& id) const;
  const OfferDefinition* FindByProduct(const foundation::ProductEntry& product) const;

  static auto Fields() {
    return engine::FieldList(engine::Field("refreshSeconds", &OfferConfig::RefreshSeconds),
                             engine::Field("groups", &OfferConfig::Groups));
  }
};

}  // namespace services
