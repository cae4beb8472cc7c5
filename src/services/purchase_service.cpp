/*
 * Stands between the store and the catalog. Opening sends the catalog's products to the store and
 * brings back their prices; after that, the store reports each purchase here, handlers deliver it,
 * and the returned value tells the store whether to confirm it. A caller of `Buy` waits beside
 * this path: it is answered only by an outcome for the product it asked for.
 */
#include "services/purchase_service.h"

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "services/analytics.h"

namespace services {

using engine::Log;
using foundation::ProductCatalog;
using foundation::ProductEntry;
using foundation::StoreKind;

namespace {

std::string StoreName(StoreKind kind) {
  switch (kind) {
    case StoreKind::First:
      return "first";
    case StoreKind::Second:
      return "second";
  }
  throw engine::OutOfRangeError("purchases: no store has the number " + engine::ToText(static_cast<int>(kind)));
}

}  // namespace

// Builds the whole list before the store hears of it, so an unknown store kind throws while
// nothing has been opened yet.
void PurchaseService::InitializeStore() {
  std::vector<engine::StoreProduct> products;
  for (const auto& entry : ProductCatalog::GetItems()) {
    auto& product = products.emplace_back(engine::StoreProduct{.id = entry->Key, .type = entry->Type});
    for (const auto& [kind, id] : entry->StoreIds) product.storeIds.emplace_back(StoreName(kind), id);
  }
  _store.Initialize(*this, std::move(products));
}

void PurchaseService::OnInitialized() {
  for (auto& [id, metadata] : _store.Products()) {
    if (const auto entry = ProductCatalog::FindByKey(id)) {
      entry->Metadata = std::move(metadata);
    } else {
      Log::Error("purchases: the store sells \"{}\", which the catalog does not have", id);
    }
  }
  // Last, because whoever waits for this may read prices from the catalog at once.
  _isInitialized.Set(true);
}

void PurchaseService::OnInitializeFailed(const std::string& reason) {
  Log::Error("purchases: the store did not open: {}", reason);
}

void PurchaseService::Buy(const ProductEntry& product, engine::Owner& owner, std::function<void(bool)> done) {
  _buying = product.Key;
  // Waiting starts before the check and before the order, so that an immediate failure reaches
  // this caller too.
  _bought.Await(owner, std::move(done));
  if (!_isInitialized.Value()) return _bought.Give(false);
  _store.Buy(product.Key);
}

bool PurchaseService::ProcessPurchase(const engine::Purchase& purchase) {
  const auto product = ProductCatalog::FindByKey(purchase.productId);
  if (!product) {
    Log::Error("purchases: \"{}\" was bought, which the catalog does not have", purchase.productId);
    // False leaves the purchase unconfirmed, so it is delivered again and a catalog that knows the
    // product can still honor it.
    return false;
  }
  const bool isHandedOver = HandOver(*product, purchase.transactionId);
  if (isHandedOver) {
    const auto& metadata = product->Metadata;
    PurchaseEvent(purchase.transactionId, product->Key, metadata.price, metadata.currencyCode, 1).Send();
  }
  // Purchases that are restored or left from earlier runs pass through here as well; they must not
  // answer someone who waits for another product.
  if (product->Key == _buying) _bought.Give(isHandedOver);
  return isHandedOver;
}

bool PurchaseService::HandOver(const ProductEntry& product, const std::string& transactionId) {
  // Calling an empty list would look like success, and the store would confirm a purchase that
  // gave the player nothing.
  if (Purchased.IsEmpty()) {
    Log::Error("purchases: no handler hands over \"{}\"", product.Key);
    return false;
  }
  try {
    Purchased.Call(product, transactionId);
    return true;
  } catch (...) {
    // One failing handler leaves the purchase unconfirmed for all of them, so those that did
    // succeed will see the same transaction again.
    Log::Exception(std::current_exception(), "handing over \"" + product.Key + "\"");
    return false;
  }
}

void PurchaseService::OnPurchaseFailed(const std::string& productId, const std::string& reason) {
  Log::Error("purchases: \"{}\" was not bought: {}", productId, reason);
  // A failure for an unknown product can only mean the one being bought.
  if (productId == _buying || !ProductCatalog::FindByKey(productId)) _bought.Give(false);
}

void PurchaseService::RestorePurchases(engine::Owner& owner, std::function<void()> done) {
  if (!_isInitialized.Value()) return Log::Error("purchases: nothing can be restored before the store is open");
  _restored.Await(owner, std::move(done));
  _store.Restore([this](bool isDone) {
    if (isDone) _restored.Give();
  });
}

}  // namespace services
