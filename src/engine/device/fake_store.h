// A simulated store: a question stands in for payment. Unconfirmed purchases are kept in a file of the data folder and
// processed again at the next start.
#pragma once

#include "engine/device/questions.h"
#include "engine/device/store.h"

namespace engine {

class FakeStore final : public StoreClient {
 public:
  FakeStore(Questions& questions, std::vector<std::string>& calls) : _questions(questions), _calls(calls) {}
  ~FakeStore() override { _life.End(); }

  bool isAvailable = true;  // otherwise it does not initialize
  float secondsToOpen = 0;

  void Initialize(StoreListener& listener, std::vector<StoreProduct> products) override;
  std::vector<std::pair<std::string, ProductMetadata>> Products() const override;
  void Buy(const std::string& productId) override;
  void Confirm(const Purchase& purchase) override;
  void Restore(std::function<void(bool isDone)> then) override;

 private:
  struct Sale {
    Purchase purchase;
    bool isConfirmed = false;
  };

  void Open();
  void Pay(const std::string& productId);
  void Deliver(const Purchase& purchase);
  void Load();
  void Save() const;

  Questions& _questions;
  std::vector<std::string>& _calls;
  StoreListener* _listener = nullptr;
  std::vector<StoreProduct> _products;
  std::vector<Sale> _sales;  // unconfirmed ones, and those that can be restored
  Owner _life;
};

}  // namespace engine
