// Sells the products of the catalog for real money.
//
//   purchases.Buy(product, *this, [this](bool isBought) { _button->SetInteractable(true); });
//
// Handlers of `Purchased` hand over the goods; only then is the purchase confirmed to the store. Until then, the store
// delivers it again at each start: the program may end at any moment, and players must get what they paid for.
#pragma once

#include <functional>
#include <string>

#include "engine/container/container.h"
#include "engine/device/store.h"
#include "engine/streams/property.h"
#include "foundation/amounts/product_catalog.h"
#include "services/answer.h"

namespace services {

class PurchaseService final : public engine::Owner, public engine::Initializable, private engine::StoreListener {
 public:
  explicit PurchaseService(engine::StoreClient& store) : _store(store) {}

  void Initialize() override { InitializeStore(); }
  void InitializeStore();
  // True once the store is open and the catalog has its prices.
  const engine::ReadOnlyProperty<bool>& IsInitialized() const { return _isInitialized; }

  // Called for each purchase, including restored ones and those of earlier runs. The same transaction may come again,
  // but handlers must hand over its goods only once. If one throws, the purchase stays unconfirmed.
  engine::HandlerList<void(const foundation::ProductEntry& product, const std::string& transactionId)> Purchased;

  // Calls `done` once the purchase has succeeded or failed. A newer call replaces one that is still waiting.
  void Buy(const foundation::ProductEntry& product, engine::Owner& owner, std::function<void(bool isBought)> done);
  void RestorePurchases(engine::Owner& owner, std::function<void()> done);  // not called if that fails

 private:
  void OnInitialized() override;
  void OnInitializeFailed(const std::string& reason) override;
  bool ProcessPurchase(const engine::Purchase& purchase) override;
  void OnPurchaseFailed(const std::string& productId, const std::string& reason) override;
  bool HandOver(const foundation::ProductEntry& product, const std::string& transactionId);

  engine::StoreClient& _store;
  engine::Property<bool> _isInitialized;
  std::string _buying;  // the product that `_bought` waits for
  Answer<bool> _bought;
  Answer<> _restored;
};

}  // namespace services
