/*
 * Simulates a shop in which an answered question replaces payment and sales live in a text file.
 * Initialize has to come first, because it sets the listener that the later steps call; after a
 * delay, Open loads the file and offers the unconfirmed sales again. A purchase runs from Buy
 * through the question to Pay, which saves it before Deliver hands it to the listener. When the
 * listener returns true, Confirm removes or marks the sale and saves once more.
 */
#include "engine/device/fake_store.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/crypto/crypto.h"
#include "engine/streams/timer.h"

namespace engine {
namespace {

std::string SalesFile() { return Files::DataFolder() + "/store.txt"; }

}  // namespace

void FakeStore::Initialize(StoreListener& listener, std::vector<StoreProduct> products) {
  _calls.push_back(fmt::format("store: initialize with {} products", products.size()));
  _listener = &listener;
  _products = std::move(products);
  // The subscription belongs to _life, which the destructor ends, so the timer cannot call Open on
  // a destroyed store.
  Timer(RealSeconds(secondsToOpen)).Subscribe(_life, [this] { Open(); });
}

void FakeStore::Open() {
  if (!isAvailable) return _listener->OnInitializeFailed("the store is closed");
  Load();
  _listener->OnInitialized();
  // The loop runs over a copy because Deliver can reach Confirm, which erases from _sales and
  // would invalidate the iterators.
  for (const auto& sale : std::vector(_sales)) {
    if (!sale.isConfirmed) Deliver(sale.purchase);
  }
}

std::vector<std::pair<std::string, ProductMetadata>> FakeStore::Products() const {
  std::vector<std::pair<std::string, ProductMetadata>> all;
  for (const auto& product : _products) {
    // The price follows from the position in the list: the first product costs 0.99, the second
    // 1.99, the third 2.99.
    const double price = 0.99 + static_cast<double>(all.size());
    const auto isOwned = [&](const Sale& sale) { return sale.isConfirmed && sale.purchase.productId == product.id; };
    all.push_back({product.id,
                   {.priceText = fmt::format("{:.2f} €", price),
                    .title = product.id,
                    .description = "",
                    .currencyCode = "EUR",
                    .price = price,
                    .isOwned = std::ranges::any_of(_sales, isOwned)}});
  }
  return all;
}

void FakeStore::Buy(const std::string& productId) {
  _calls.push_back(fmt::format("store: buy \"{}\"", productId));
  _questions.Ask(_life, {.text = fmt::format("Buy \"{}\"?", productId),
                         .answers = {"paid", "refused"},
                         .then = [this, productId](int answer) {
                           if (answer == 0) {
                             Pay(productId);
                           } else {
                             _listener->OnPurchaseFailed(productId, "the player refused");
                           }
                         }});
}

void FakeStore::Pay(const std::string& productId) {
  // The sale is saved before delivery, so that if the listener refuses it or the program stops, it
  // remains as unconfirmed for the next Open.
  _sales.push_back({{productId, NewGuid()}});
  Save();
  // Passes a copy, since Confirm may erase the very element that back() refers to while the
  // reference is still in use.
  Deliver(Purchase(_sales.back().purchase));
}

void FakeStore::Deliver(const Purchase& purchase) {
  if (_listener->ProcessPurchase(purchase)) Confirm(purchase);
}

void FakeStore::Confirm(const Purchase& purchase) {
  const auto sale = std::ranges::find(_sales, purchase.transactionId, [](auto& s) { return s.purchase.transactionId; });
  // An unknown transaction or a second confirmation changes nothing and is not recorded, so a
  // listener may confirm by itself and still return true.
  if (sale == _sales.end() || sale->isConfirmed) return;
  _calls.push_back(fmt::format("store: confirm \"{}\"", purchase.productId));
  const auto product = std::ranges::find(_products, purchase.productId, &StoreProduct::id);
  // A product that is no longer in the list is treated like a consumable: its sale is forgotten
  // and cannot be restored.
  if (product == _products.end() || product->type == ProductType::Consumable) {
    _sales.erase(sale);
  } else {
    sale->isConfirmed = true;
  }
  Save();
}

void FakeStore::Restore(std::function<void(bool isDone)> then) {
  _calls.push_back("store: restore");
  NextFrame().Subscribe(_life, [this, then = std::move(then)] {
    // Confirmed sales are offered here as well, unlike in Open; for them Confirm returns early.
    for (const auto& sale : std::vector(_sales)) Deliver(sale.purchase);
    then(true);
  });
}

void FakeStore::Load() {
  _sales.clear();
  if (!Files::Exists(SalesFile())) return;
  const auto content = Files::Read(SalesFile());
  for (const auto line : Split(content, '\n')) {
    const auto parts = Split(line, '\t');
    if (parts.size() != 3) continue;
    // The file puts the transaction before the product, while Purchase starts with the product:
    // "paid", "T1", "gems" becomes {"gems", "T1"}, unconfirmed. Lines without exactly three
    // fields, such as an empty last one, were skipped above.
    _sales.push_back({{std::string(parts[2]), std::string(parts[1])}, parts[0] == "confirmed"});
  }
}

void FakeStore::Save() const {
  std::string content;
  for (const auto& sale : _sales) {
    content += fmt::format("{}\t{}\t{}\n", sale.isConfirmed ? "confirmed" : "paid", sale.purchase.transactionId,
                           sale.purchase.productId);
  }
  Files::Write(SalesFile(), content);
}

}  // namespace engine
