// The game's prices and gifts, and how energy comes back.
#pragma once

#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/single_asset.h"

namespace foundation {

class AmountDefaults final : public SingleAsset<AmountDefaults> {
 public:
  static auto Fields() {
    return engine::FieldList(
        engine::Field("refillSeconds", &AmountDefaults::RefillSeconds),
        engine::Field("energyLimit", &AmountDefaults::EnergyLimit),
        engine::Field("openCell", &AmountDefaults::OpenCell), engine::Field("startArea", &AmountDefaults::StartArea),
        engine::Field("retryArea", &AmountDefaults::RetryArea), engine::Field("useBoost", &AmountDefaults::UseBoost),
        engine::Field("adReward", &AmountDefaults::AdReward), engine::Field("offerGoods", &AmountDefaults::OfferGoods));
  }

  int RefillSeconds = 60;  // per unit of energy
  int EnergyLimit = 20;    // up to which it refills by itself

  // Prices.
  AmountPair OpenCell{AmountKind::Energy, 2};
  AmountPair StartArea{AmountKind::Energy, 4};
  AmountPair RetryArea{AmountKind::Energy, 4};
  AmountPair UseBoost{AmountKind::Energy, 2};

  // Offered to players who are short of energy.
  AmountPair AdReward{AmountKind::Energy, 4};
  AmountPair OfferGoods{AmountKind::Energy, 20};
};

}  // namespace foundation
