// The trader's present offers: drawn at random, bought with coins, gems, money or a video, and replaced when their time
// is up.
//
//   for (const OfferState& offer : offers.GetModel().Offers) AddEntry(offer);
//   button.Bind(*this, offers.Buy, offer);
//   offers.Changed.Subscribe(*this, [this] { Open(); });   // the shop was requested
#pragma once

#include <memory>
#include <set>

#include "engine/base/saved_state.h"
#include "engine/container/container.h"
#include "engine/streams/command.h"
#include "engine/streams/observable_list.h"
#include "services/offer_config.h"

namespace app {
template <class Model>
class EncryptedJsonStore;
class ShopRequest;
class Wallet;
class WalletService;
}  // namespace app

namespace services {

class PurchaseService;

struct OfferState {
  std::string Id;  // of its definition
  int PurchasesLeft = 1;
  foundation::AmountPair Reward;
  int Quantity = 0;                             // if above 0, how many times the reward
  bool IsOrdered = false;                       // ordered from the store, which may deliver it days later
  const OfferDefinition* Definition = nullptr;  // never null in the model

  static auto Fields() {
    return engine::FieldList(
        engine::Field("id", &OfferState::Id), engine::Field("purchasesLeft", &OfferState::PurchasesLeft),
        engine::Field("reward", &OfferState::Reward), engine::Field("quantity", &OfferState::Quantity),
        engine::Field("ordered", &OfferState::IsOrdered));
  }
};

struct OfferModel {
  engine::ObservableList<OfferState> Offers;  // buying one replaces it with a copy that has fewer purchases left
  engine::Property<engine::DateTime> NextRefresh;

  static auto Fields() {
    return engine::FieldList(engine::Field("offers", &OfferModel::Offers),
                             engine::Field("nextRefresh", &OfferModel::NextRefresh));
  }
};

class OfferService final : public engine::Owner, public engine::Initializable {
 public:
  OfferService(const OfferConfig& config, app::WalletService& wallet, PurchaseService& purchases,
               app::ShopRequest& shop);
  ~OfferService() override;

  engine::Command<> Changed;            // a request to show the offers
  engine::Property<bool> CanBuy{true};  // false for a moment after each purchase
  engine::Command<OfferState> Buy{CanBuy};

  // False while there is no video, or the store is closed or busy with another purchase.
  engine::Stream<bool> CanPay(OfferPrice how) const;

  const OfferModel& GetModel() const { return *_model; }

  void Initialize() override;

 private:
  void LinkDefinitions(OfferModel& model);
  void RefreshIfDue();
  void Draw(const OfferGroup& group);

  void BuyOffer(const OfferState& wanted);
  void PayAmount(const OfferState& offer);
  void PayMoney(const OfferState& offer);
  void WatchVideo(const OfferState& offer);
  void UnlockAfter(float realSeconds);  // no other purchase is possible until then
  void Give(const OfferState& offer);
  void CountPurchase(const std::string& id);
  bool IsOwned(const OfferDefinition& offer) const;  // only for products that can be bought once
  void NoteOwned();
  void HandOver(const foundation::ProductEntry& product, const std::string& transactionId);
  const OfferDefinition* FindOfferByProduct(const foundation::ProductEntry& product) const;
  int IndexOf(const std::string& id) const;  // -1 if it is not offered now

  const OfferConfig& _config;
  app::WalletService& _walletService;
  app::Wallet& _wallet;
  PurchaseService& _purchases;
  std::set<const OfferDefinition*> _picked;  // those offered now
  std::unique_ptr<app::EncryptedJsonStore<OfferModel>> _store;
  std::unique_ptr<OfferModel> _model;
  engine::Property<bool> _isStoreBusy;
  engine::Scope _unlocking{*this}, _ordering{*this};
  engine::SavedState::Part _saving;
};

// Draws a candidate by weight, except for excluded ones; null if there is none.
const OfferDefinition* WeightedPick(const std::vector<OfferDefinition>& candidates,
                                    const std::set<const OfferDefinition*>& excluded);

}  // namespace services
