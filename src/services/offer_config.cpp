/*
 * Turns an offer's kind of payment into a price and into the text for its button, and finds offers
 * by id or by product. The searches return pointers into Groups, which stay valid only while those
 * lists are unchanged.
 */
#include "services/offer_config.h"

#include "app/texts/amount_text.h"
#include "app/texts/localization.h"
#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"

namespace services {

using foundation::AmountKind;
using foundation::AmountPair;

REGISTER_ASSET(OfferConfig);

AmountPair OfferDefinition::GetPrice() const {
  switch (PaidWith) {
    case OfferPrice::Coins:
      return {AmountKind::Coins, Price};
    case OfferPrice::Gems:
      return {AmountKind::Gems, Price};
    case OfferPrice::Money:
    case OfferPrice::Video:
      // Neither is paid from the wallet, so there is no amount to subtract.
      return {AmountKind::None, 0};
  }
  // Reached only by a value outside the enumeration, since each kind returns above.
  throw engine::OutOfRangeError("offers: \"" + Id + "\" has no price");
}

std::string OfferDefinition::GetPriceText() const {
  switch (PaidWith) {
    case OfferPrice::Coins:
    case OfferPrice::Gems:
      return app::AmountText::Format(GetPrice(), true);
    case OfferPrice::Money:
      return Product ? Product->Metadata.priceText : "";
    case OfferPrice::Video:
      return app::Localization::Get("offer.paidWithVideo");
  }
  throw engine::OutOfRangeError("offers: \"" + Id + "\" has no price");
}

const OfferDefinition* OfferConfig::FindById(const std::string& id) const {
  for (const auto& group : Groups) {
    for (const auto& offer : group.Offers) {
      if (offer.Id == id) return &offer;
    }
  }
  return nullptr;
}

const OfferDefinition* OfferConfig::FindByProduct(const foundation::ProductEntry& product) const {
  for (const auto& group : Groups) {
    for (const auto& offer : group.Offers) {
      // Compares addresses, not keys, so the product must be the very object that the offer refers
      // to.
      if (offer.PaidWith == OfferPrice::Money && offer.Product.Get() == &product) return &offer;
    }
  }
  return nullptr;
}

}  // namespace services
