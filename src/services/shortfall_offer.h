// Takes a price from the player. If they have too little, a window offers ways to get the rest: gems, or a video.
//
//   if (co_await shortfall.Request(settings.StartArea)) Enter(area);   // true: the price is paid
//
// The window shows the properties and executes the commands.
#pragma once

#include <optional>

#include "engine/streams/command.h"
#include "foundation/amounts/amounts.h"
#include "foundation/models/zerrel_pair_map.h"

namespace app {
class ShopRequest;
class Wallet;
}  // namespace app
namespace foundation {
class AmountDefaults;
}

namespace services {

class ShortfallOffer final : public engine::Owner {
 public:
  ShortfallOffer(app::Wallet& wallet, const foundation::AmountDefaults& settings, app::ShopRequest& shop);
  ~ShortfallOffer() { End(); }

  // Answers once: whether the price was paid. An earlier request that is still waiting is answered with false.
  engine::Stream<bool> Request(const foundation::AmountPair& price);

  engine::Property<foundation::AmountPair> ConvertedPrice;  // in gems, for the goods
  engine::Property<foundation::AmountPair> OfferGoods;
  engine::Property<foundation::AmountPair> AdReward;  // for a video
  // The gems that the player has.
  const engine::ReadOnlyProperty<foundation::AmountTriple>& CurrentAmount() const;
  engine::Property<bool> IsOpen;
  engine::Property<bool> IsAdReady;
  engine::Command<> WatchAdCommand{IsOpen}, PayCommand{IsOpen}, CloseCommand{IsOpen};

 private:
  void WatchAd();
  void Pay();
  void TakePrice();
  void Finish(bool isPaid);

  app::Wallet& _wallet;
  const foundation::AmountDefaults& _settings;
  app::ShopRequest& _shop;
  std::optional<foundation::ZerrelPairItem<foundation::AmountPair, bool>> _pending;  // with the price
};

}  // namespace services
