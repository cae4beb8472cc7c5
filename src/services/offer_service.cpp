/*
 * Draws offers from each group, keeps them until their time is up, and sells them. Buy leads to
 * BuyOffer, which splits by payment: coins and gems are exchanged at once, a video gives its
 * reward in a callback, and goods paid with money come through HandOver when the store delivers.
 * Offers are changed by replacing them in the model, which sets off a save once Initialize has
 * run. Their definitions are pointers into the configuration, whose groups must therefore stay as
 * they are.
 */
#include "services/offer_service.h"

#include <algorithm>

#include "app/requests.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/save_settings.h"
#include "app/saved/wallet_service.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/data/observable_type.h"
#include "engine/data/property_type.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "foundation/ticks/time_shortcut.h"
#include "services/ads_manager.h"
#include "services/analytics.h"
#include "services/purchase_service.h"

namespace services {

using engine::RealSeconds;
using foundation::ProductEntry;
using foundation::TimeShortcut;

// The store is given LinkDefinitions, which reads _config and writes _picked, so both must exist
// before _model is loaded.
OfferService::OfferService(const OfferConfig& config, app::WalletService& wallet, PurchaseService& purchases,
                           app::ShopRequest& shop)
    : _config(config),
      _walletService(wallet),
      _wallet(wallet.GetWallet()),
      _purchases(purchases),
      _store(std::make_unique<app::EncryptedJsonStore<OfferModel>>(
          "offers.sav", app::SaveSettings::Instance()->OffersPassPhrase, [] { return std::make_unique<OfferModel>(); },
          [this](OfferModel& model) { LinkDefinitions(model); })),
      _model(_store->Load()),
      _saving(1, [this](engine::SavedState::Contents& files) { _store->Save(*_model, files); }) {
  shop.Open.Subscribe(*this, [this] { Changed.Execute(); });
}

OfferService::~OfferService() { End(); }

void OfferService::Initialize() {
  _purchases.Purchased.Add(*this, [this](const ProductEntry& product, const std::string& transactionId) {
    HandOver(product, transactionId);
  });
  Buy.Subscribe(*this, [this](const OfferState& offer) { BuyOffer(offer); });

  // Not a timer for the exact moment: the device may sleep, and the clock may be corrected.
  engine::Interval(RealSeconds(1)).Subscribe(*this, [this] { RefreshIfDue(); });

  // Subscribed before RefreshIfDue below, so that offers drawn at the start are saved too.
  // NoteOwned comes last because it counts purchases on the offers then present.
  const auto save = [this] { _saving.Touch(); };
  _model->Offers.Added().Subscribe(*this, save);
  _model->Offers.Removed().Subscribe(*this, save);
  _model->Offers.Replaced().Subscribe(*this, save);
  _model->NextRefresh.Changes().Subscribe(*this, save);
  AdsManager::Instance().Initialize();
  RefreshIfDue();
  _purchases.IsInitialized().Subscribe(*this, [this](bool isOpen) {
    if (isOpen) NoteOwned();
  });
}

// Removes offers that the game no longer has.
void OfferService::LinkDefinitions(OfferModel& model) {
  // Backwards, because RemoveAt shifts the offers behind the removed one, and a forward loop would
  // skip one.
  for (int i = model.Offers.Count() - 1; i >= 0; --i) {
    OfferState offer = model.Offers[i];
    offer.Definition = _config.FindById(offer.Id);
    if (offer.Definition) {
      _picked.insert(offer.Definition);
      model.Offers.Replace(i, offer);
    } else {
      model.Offers.RemoveAt(i);
    }
  }
}

void OfferService::RefreshIfDue() {
  const engine::DateTime now = TimeShortcut::Now(), latest = now.AddSeconds(_config.RefreshSeconds);
  // With 86400 seconds, a NextRefresh saved while the clock was five days ahead is cut to one day
  // from now, instead of keeping the same offers for days.
  if (_model->NextRefresh.Value() > latest) _model->NextRefresh.Set(latest);  // the clock was ahead
  // An empty list, as after LinkDefinitions has removed everything, is filled at once. Otherwise
  // the offers are replaced from one second before NextRefresh on.
  if (_model->Offers.Count() > 0 && now.AddSeconds(1) < _model->NextRefresh.Value()) return;
  // This can drop an offer that has been ordered; HandOver then finds its goods in the
  // configuration.
  _model->Offers.Clear();
  _picked.clear();
  for (const OfferGroup& group : _config.Groups) Draw(group);
  _model->NextRefresh.Set(latest);
}

void OfferService::Draw(const OfferGroup& group) {
  constexpr int AsOftenAsWanted = 1000;
  std::set<const OfferDefinition*> excluded = _picked;
  for (const OfferDefinition& offer : group.Offers) {
    if (IsOwned(offer)) excluded.insert(&offer);
  }
  for (int i = 0; i < group.PickCount; ++i) {
    const OfferDefinition* drawn = WeightedPick(group.Offers, excluded);
    if (!drawn) return;
    excluded.insert(drawn);
    _picked.insert(drawn);
    OfferState offer{.Id = drawn->Id, .Reward = drawn->Reward, .Definition = drawn};
    if (drawn->PaidWith == OfferPrice::Video) {
      // A video can be watched repeatedly, and each reward takes one from this number. Quantity is
      // drawn once, so the offer keeps it: limits of 1 and 4 give 1, 2 or 3.
      offer.PurchasesLeft = AsOftenAsWanted;
      offer.Quantity = engine::Random::Range(drawn->MinQuantity, drawn->MaxQuantity);
    }
    _model->Offers.Add(offer);
  }
}

// Takes a random number below the sum of the weights and subtracts weight after weight until it
// falls within one. With weights 3 and 1 the sum is 4: 0, 1 and 2 give the first, while 3 is
// reduced to 0 and gives the second. Weights must not be negative; one of 0 is never drawn. Null
// means that no candidate was left.
const OfferDefinition* WeightedPick(const std::vector<OfferDefinition>& candidates,
                                    const std::set<const OfferDefinition*>& excluded) {
  int total = 0;
  for (const auto& candidate : candidates) {
    if (!excluded.contains(&candidate)) total += candidate.Weight;
  }
  int left = engine::Random::Range(0, total);
  for (const auto& candidate : candidates) {
    if (excluded.contains(&candidate)) continue;
    if (left < candidate.Weight) return &candidate;
    left -= candidate.Weight;
  }
  return nullptr;
}

// --- Buying

void OfferService::BuyOffer(const OfferState& wanted) {
  const int index = IndexOf(wanted.Id);
  if (index < 0) return engine::Log::Error("offers: \"{}\" is not offered now", wanted.Id);
  const OfferState offer = _model->Offers[index];  // the window may show an outdated one
  if (offer.PurchasesLeft <= 0) return;
  switch (offer.Definition->PaidWith) {
    case OfferPrice::Coins:
    case OfferPrice::Gems:
      return PayAmount(offer);
    case OfferPrice::Money:
      return PayMoney(offer);
    case OfferPrice::Video:
      return WatchVideo(offer);
  }
}

void OfferService::PayAmount(const OfferState& offer) {
  // If the wallet refuses the price, nothing else happens: no goods, no lock, no count.
  if (!_wallet.AddAmount(-offer.Definition->GetPrice())) return;
  CanBuy.Set(false);  // a double tap buys once
  Give(offer);
  CountPurchase(offer.Id);
  UnlockAfter(0.5f);
}

// HandOver gives the goods as soon as the store delivers. Everything else can be bought in the meantime, and after a
// minute without an answer the player may try again.
void OfferService::PayMoney(const OfferState& offer) {
  if (!offer.Definition->Product) return engine::Log::Error("offers: \"{}\" has lost its product", offer.Id);
  if (_isStoreBusy.Value()) return;
  OfferState ordered = offer;
  ordered.IsOrdered = true;
  // HandOver looks for this mark to tell a purchase of this very offer from one left by an earlier
  // day.
  _model->Offers.Replace(IndexOf(offer.Id), ordered);
  _walletService.Save();  // otherwise, if the program ended now, the purchase could not be matched to its offer

  const auto setFree = [this] {
    _ordering.Clear();
    _isStoreBusy.Set(false);
    CanBuy.Set(true);
  };
  CanBuy.Set(false);
  UnlockAfter(0.5f);
  // Set before Buy, as is the timer: an answer that came at once would otherwise be overwritten,
  // and the store would stay busy.
  _isStoreBusy.Set(true);
  engine::Timer(RealSeconds(60)).Subscribe(_ordering, setFree);
  _purchases.Buy(*offer.Definition->Product, *this, [setFree](bool) { setFree(); });
}

void OfferService::WatchVideo(const OfferState& offer) {
  AdsManager& ads = AdsManager::Instance();
  if (!ads.IsReady()) return;
  CanBuy.Set(false);
  UnlockAfter(3);
  // The offer is captured by copy: if the list is refreshed while the video plays, the reward is
  // still given, though CountPurchase may find nothing to count.
  ads.ShowRewarded(
      *this,
      [this, offer](const engine::AdReward&) {
        Give(offer);
        CountPurchase(offer.Id);
        CanBuy.Set(true);
        ActionEvent("offer").Send();
      },
      [this](const std::string&) { CanBuy.Set(true); });
}

engine::Stream<bool> OfferService::CanPay(OfferPrice how) const {
  switch (how) {
    case OfferPrice::Coins:
    case OfferPrice::Gems:
      return engine::Return(true);
    case OfferPrice::Money:
      return engine::CombineLatest(_purchases.IsInitialized(), _isStoreBusy).Select([](bool isOpen, bool isBusy) {
        return isOpen && !isBusy;
      });
    case OfferPrice::Video:
      return AdsManager::Instance().Readiness();
  }
  throw engine::OutOfRangeError("offers: unknown kind of payment");
}

// The wallet keeps product keys and transaction ids in one record. HandOver adds the key just for
// a NonConsumable, so buying a consumable product there does not make it owned.
bool OfferService::IsOwned(const OfferDefinition& offer) const {
  return offer.PaidWith == OfferPrice::Money && offer.Product && _wallet.HasPurchase(offer.Product->Key);
}

// The wallets of earlier versions do not say which product was bought, but the store does.
void OfferService::NoteOwned() {
  for (const auto& product : foundation::ProductCatalog::GetItems()) {
    if (!product->Metadata.isOwned || _wallet.HasPurchase(product->Key)) continue;
    _wallet.AddPurchase(product->Key);
    if (const OfferDefinition* offer = FindOfferByProduct(*product)) CountPurchase(offer->Id);
  }
}

void OfferService::UnlockAfter(float realSeconds) {
  // Ends the earlier wait first; a half-second timer could otherwise lift the three-second lock of
  // a video too soon.
  _unlocking.Clear();
  engine::Timer(RealSeconds(realSeconds)).Subscribe(_unlocking, [this] { CanBuy.Set(true); });
}

void OfferService::Give(const OfferState& offer) {
  // A Quantity below 1 counts as one reward; a reward of 5 with Quantity 3 gives 15.
  _wallet.AddAmount(offer.Reward * std::max(offer.Quantity, 1), true);
}

void OfferService::CountPurchase(const std::string& id) {
  const int index = IndexOf(id);
  if (index < 0) return;  // it has been replaced in the meantime
  OfferState offer = _model->Offers[index];
  offer.PurchasesLeft = std::max(offer.PurchasesLeft - 1, 0);
  _model->Offers.Replace(index, offer);
}

// The purchase may be from an earlier run, and its offer gone. The goods and the record that they were given are saved
// together, before the purchase is confirmed to the store: whenever the program ends, they are given exactly once.
void OfferService::HandOver(const ProductEntry& product, const std::string& transactionId) {
  // A transaction delivered twice brings no second goods but is saved again below, because the
  // first attempt may have failed just there.
  if (!_wallet.HasPurchase(transactionId)) {
    const OfferDefinition* offer = FindOfferByProduct(product);
    if (!offer) offer = _config.FindByProduct(product);
    if (!offer) throw engine::KeyMissingError("offers: none defines the contents of \"" + product.Key + "\"");
    _wallet.AddAmount(offer->Reward, true);
    _wallet.AddPurchase(transactionId);
    // Must come before the check below, where IsOwned looks for this key.
    if (product.Type == engine::ProductType::NonConsumable) _wallet.AddPurchase(product.Key);
    const int index = IndexOf(offer->Id);  // among the present offers: the purchase may be from an earlier day
    // A NonConsumable uses up the present offer in any case. For other products, an offer drawn
    // anew since the order stays for sale.
    if (index >= 0 && (_model->Offers[index].IsOrdered || IsOwned(*offer))) CountPurchase(offer->Id);
  }
  if (!_walletService.Save()) throw engine::IoError("offers: \"" + product.Key + "\" could not be saved");
}

// Reads Definition without a check: Draw sets it, and LinkDefinitions removes offers that lack
// one.
const OfferDefinition* OfferService::FindOfferByProduct(const ProductEntry& product) const {
  for (const OfferState& offer : _model->Offers) {
    const OfferDefinition& definition = *offer.Definition;
    if (definition.PaidWith == OfferPrice::Money && definition.Product.Get() == &product) return &definition;
  }
  return nullptr;
}

int OfferService::IndexOf(const std::string& id) const {
  const auto& offers = _model->Offers.Values();
  const auto found = std::ranges::find(offers, id, &OfferState::Id);
  return found == offers.end() ? -1 : static_cast<int>(found - offers.begin());
}

}  // namespace services
