/*
 * Runs the purchase service against a simulated store. What handlers receive and what buyers are
 * told goes into one list, `heard`, so its order shows that delivery comes before the answer; the
 * calls recorded outside show when the store got its confirmation.
 */
#include "services/purchase_service.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"

namespace services {
namespace {

using foundation::ProductCatalog;
using foundation::ProductEntry;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

struct PurchaseServiceTest : testing::Test {
  // The handler comes before the opening, since the store may deliver unconfirmed purchases as
  // soon as it opens, and without a handler they are refused.
  void Start() {
    purchases.Purchased.Add(player, [this](const ProductEntry& product, const std::string&) {
      if (!canHandOver) throw engine::Error("the store room is full");
      // At delivery, no confirmation may have been sent yet. The recorded calls pile up, so a test
      // that has the same product delivered again after a confirmation must clear them first.
      EXPECT_THAT(outside.calls, Not(Contains("store: confirm \"" + product.Key + "\"")));
      heard.push_back("got " + product.Key);
    });
    purchases.Initialize();
    stage.Step();
  }
  void Buy(const ProductEntry& product) {
    purchases.Buy(product, player,
                  [&](bool isBought) { heard.push_back((isBought ? "bought " : "did not buy ") + product.Key); });
  }
  // Empties the list, so each check sees only what came since the last one.
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

  engine::TemporaryFolder folder;
  engine::LogCapture log;
  engine::Stage stage;
  engine::Outside& outside = engine::Outside::Get();
  const ProductEntry& bag = *ProductCatalog::FindByKey("cellarlight.gems_bag");
  const ProductEntry& chest = *ProductCatalog::FindByKey("cellarlight.gems_chest");
  bool canHandOver = true;
  std::vector<std::string> heard;
  engine::Owner player;
  PurchaseService purchases{outside.store};
};

TEST_F(PurchaseServiceTest, DeliversThenConfirmsThenAnswers) {
  Buy(bag);
  EXPECT_THAT(Heard(), ElementsAre("did not buy cellarlight.gems_bag")) << "the store is not open yet";
  Start();
  EXPECT_EQ(bag.Metadata.currencyCode, "EUR");

  Buy(bag);
  outside.questions.Answer("paid");
  EXPECT_THAT(Heard(), ElementsAre("got cellarlight.gems_bag", "bought cellarlight.gems_bag"));
  EXPECT_EQ(outside.calls.back(), "store: confirm \"cellarlight.gems_bag\"");

  Buy(bag);
  outside.questions.Answer("refused");
  EXPECT_THAT(Heard(), ElementsAre("did not buy cellarlight.gems_bag"));
}

TEST_F(PurchaseServiceTest, AFailedDeliveryStaysUnconfirmed) {
  Start();
  canHandOver = false;
  Buy(bag);
  outside.questions.Answer("paid");
  EXPECT_THAT(Heard(), ElementsAre("did not buy cellarlight.gems_bag"));
  // The order is still the last call, so no confirmation followed the failed delivery.
  EXPECT_EQ(outside.calls.back(), "store: buy \"cellarlight.gems_bag\"");

  canHandOver = true;
  // Not `Start`, which would add a second handler and record the delivery twice.
  purchases.InitializeStore();  // as the next start does
  stage.Step();
  // Nothing is said to the buyer this time: they already had their answer when the delivery
  // failed.
  EXPECT_THAT(Heard(), ElementsAre("got cellarlight.gems_bag"));
  EXPECT_EQ(outside.calls.back(), "store: confirm \"cellarlight.gems_bag\"");
}

TEST_F(PurchaseServiceTest, AnswersOnlyForTheRequestedProduct) {
  Start();
  Buy(chest);
  Buy(bag);  // only this caller is answered
  // By position, because two questions are open: the chest's comes first. Its goods are delivered,
  // but its buyer was replaced by the bag's. Once it is answered, the bag's question moves to
  // position 0.
  outside.questions.Answer(0, 0);
  EXPECT_THAT(Heard(), ElementsAre("got cellarlight.gems_chest"));
  outside.questions.Answer(0, 0);
  EXPECT_THAT(Heard(), ElementsAre("got cellarlight.gems_bag", "bought cellarlight.gems_bag"));
}

TEST_F(PurchaseServiceTest, RestoresOneTimeProducts) {
  const auto restore = [this] { purchases.RestorePurchases(player, [this] { heard.push_back("restored"); }); };
  // Before the store is open this does nothing but log, and the steps show that no answer comes
  // later either.
  restore();
  stage.Steps(2);
  EXPECT_THAT(heard, IsEmpty());
  Start();
  Buy(*ProductCatalog::FindByKey("cellarlight.starter_pack"));
  outside.questions.Answer("paid");
  // Otherwise the confirmation of the first delivery would fail the check in the handler when the
  // product is restored.
  outside.calls.clear();
  heard.clear();
  restore();
  stage.Step();
  EXPECT_THAT(heard, ElementsAre("got cellarlight.starter_pack", "restored"));
}

TEST_F(PurchaseServiceTest, DoesNotOpenTheStoreWithAnInvalidCatalog) {
  auto& product = const_cast<ProductEntry&>(bag);
  // A number without a named kind. The catalog is shared, so the entry is emptied again below.
  product.StoreIds = {{foundation::StoreKind(2), "bag"}};
  EXPECT_THROW(purchases.InitializeStore(), engine::OutOfRangeError);
  product.StoreIds = {};
  EXPECT_THAT(outside.calls, IsEmpty());
}

}  // namespace
}  // namespace services
