/*
 * Takes a price from the wallet at once, or keeps it in `_pending` and opens the window. Closing,
 * paying gems and watching a video all end in `Finish`, which answers the request and closes the
 * window. Goods from gems or a video go into the wallet first, and the price is then tried again.
 */
#include "services/shortfall_offer.h"

#include "app/requests.h"
#include "app/saved/wallet.h"
#include "engine/base/log.h"
#include "foundation/amounts/amount_converter.h"
#include "foundation/amounts/amount_defaults.h"
#include "services/ads_manager.h"
#include "services/analytics.h"

namespace services {

using foundation::AmountKind;
using foundation::AmountPair;

ShortfallOffer::ShortfallOffer(app::Wallet& wallet, const foundation::AmountDefaults& settings, app::ShopRequest& shop)
    : _wallet(wallet), _settings(settings), _shop(shop) {
  CloseCommand.Subscribe(*this, [this] { Finish(false); });
  WatchAdCommand.Subscribe(*this, [this] { WatchAd(); });
  PayCommand.Subscribe(*this, [this] { Pay(); });
  AdsManager::Instance().Readiness().Subscribe(*this, [this](bool isReady) { IsAdReady.Set(isReady); });
}

engine::Stream<bool> ShortfallOffer::Request(const AmountPair& price) {
  Finish(false);
  if (_wallet.AddAmount(-price)) return engine::Return(true);

  // A copy for the caller, because `Finish` empties `_pending`.
  const auto request = _pending.emplace(price);
  ConvertedPrice.Set(foundation::AmountConverter::Instance()->Convert(_settings.OfferGoods, AmountKind::Gems));
  OfferGoods.Set(_settings.OfferGoods);
  AdReward.Set(_settings.AdReward);
  // Asked anew, since an earlier video may have left this false.
  IsAdReady.Set(AdsManager::Instance().IsReady());
  IsOpen.Set(true);
  return request;
}

const engine::ReadOnlyProperty<foundation::AmountTriple>& ShortfallOffer::CurrentAmount() const {
  return _wallet.Get(AmountKind::Gems);
}

void ShortfallOffer::WatchAd() {
  IsAdReady.Set(false);
  AdsManager::Instance().ShowRewarded(
      *this,
      [this](const engine::AdReward&) {
        engine::Log::Message("a video has paid {}", ToText(AdReward.Value()));
        _wallet.AddAmount(AdReward.Value(), true);
        TakePrice();
        ActionEvent("shortfall").Send();
      },
      [this](const std::string& reason) {
        engine::Log::Message("no energy from a video: {}", reason);
        Finish(false);
      });
}

void ShortfallOffer::Pay() {
  // Goods are given only if the gems could be taken. Otherwise the request is answered with false
  // before the shop opens, and the caller has to ask again after buying gems.
  if (_wallet.AddAmount(-ConvertedPrice.Value())) {
    _wallet.AddAmount(OfferGoods.Value(), true);
    TakePrice();
  } else {
    Finish(false);
    _shop.Open.Execute();
  }
}

// Even now, the player may have too little.
void ShortfallOffer::TakePrice() {
  // With 5 energy, a price of 30 and goods of 20, the player has 25: the answer is false, and they
  // keep the 25. If the window was closed during a video, no price is waiting and only the reward
  // remains.
  if (_pending) Finish(_wallet.AddAmount(-_pending->GetRequest()));
}

void ShortfallOffer::Finish(bool isPaid) {
  // Emptied before anyone is answered: a new request made from within the answer calls `Finish`
  // again, which must not find the old one.
  const auto request = std::exchange(_pending, std::nullopt);
  if (!request) return;
  IsOpen.Set(false);  // first: the answer may lead to a request for the next price
  request->Publish(isPaid);
  request->Complete();
}

}  // namespace services
