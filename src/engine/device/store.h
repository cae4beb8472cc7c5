// The store, in which players pay with real money.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

enum class ProductType { Consumable, NonConsumable, Subscription };

struct StoreProduct {
  std::string id;
  ProductType type = ProductType::Consumable;
  std::vector<std::pair<std::string, std::string>> storeIds = {};  // name of a store, the product's id there
};

struct ProductMetadata {
  std::string priceText;
  std::string title;
  std::string description;
  std::string currencyCode;
  double price = 0;
  bool isOwned = false;  // for products that can be bought only once
};

struct Purchase {
  std::string productId;
  std::string transactionId;
};

class StoreListener {
 public:
  virtual ~StoreListener() = default;

  virtual void OnInitialized() = 0;
  virtual void OnInitializeFailed(const std::string& reason) = 0;
  // True once the goods are delivered. Otherwise, unless confirmed, the purchase is processed again at the next start.
  virtual bool ProcessPurchase(const Purchase& purchase) = 0;
  virtual void OnPurchaseFailed(const std::string& productId, const std::string& reason) = 0;
};

// The listener is called on the main thread and must outlive the client.
class StoreClient {
 public:
  virtual ~StoreClient() = default;

  virtual void Initialize(StoreListener& listener, std::vector<StoreProduct> products) = 0;
  // Once initialized.
  virtual std::vector<std::pair<std::string, ProductMetadata>> Products() const = 0;
  virtual void Buy(const std::string& productId) = 0;
  virtual void Confirm(const Purchase& purchase) = 0;
  virtual void Restore(std::function<void(bool isDone)> then) = 0;  // earlier purchases are processed again
};

}  // namespace engine
