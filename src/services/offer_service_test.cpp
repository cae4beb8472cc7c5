/*
 * Checks the shipped offer table, the weighted draw, and the offer service inside a complete game
 * run. The fixture freezes the clock and hands the service a small table of its own. Tests then
 * buy by position in the model, step the stage to let time pass, and answer the questions that the
 * simulated store and videos ask. A restart destroys the run and builds another over the same
 * temporary folder, so only saved state survives it.
 */
#include "services/offer_service.h"

#include <gmock/gmock.h>

#include <map>
#include <optional>

#include "app/requests.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "foundation/ticks/time_shortcut.h"
#include "services/game_run_for_test.h"
#include "services/purchase_service.h"

namespace services {
namespace {

using engine::FileFault;
using foundation::AmountKind;
using foundation::ProductCatalog;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

// Both directions matter: a product without an offer could be paid for with nothing to hand over,
// and an offer for money without a product could not be ordered.
TEST(OfferConfig, HasAnOfferForEachProductAndUniqueIds) {
  const engine::Stage stage;  // unloads everything at the end
  const auto config = OfferConfig::Instance();
  for (const auto& product : ProductCatalog::GetItems()) EXPECT_TRUE(config->FindByProduct(*product)) << product->Key;
  for (const auto& group : config->Groups) {
    for (const auto& offer : group.Offers) {
      // Comparing addresses is what proves the ids unique: of two offers with the same id, the
      // lookup can return only one, so the other fails here.
      EXPECT_EQ(config->FindById(offer.Id), &offer) << offer.Id;
      EXPECT_EQ(offer.PaidWith == OfferPrice::Money, offer.Product.Get() != nullptr) << offer.Id;
    }
  }
}

// Looks for pairs of exchanges that lead back to the first currency. If 10 coins buy 2 gems and 1
// gem buys 5 coins, the rewards multiply to 2 * 5 = 10 and the prices to 10 * 1 = 10, which just
// breaks even. With 6 coins for the gem, 12 > 10 would let players multiply their coins without
// end.
TEST(OfferConfig, ResellingNeverMakesAProfit) {
  const engine::Stage stage;
  std::vector<const OfferDefinition*> exchanges;
  for (const auto& group : OfferConfig::Instance()->Groups) {
    for (const auto& offer : group.Offers) {
      if (offer.GetPrice().Kind != AmountKind::None) exchanges.push_back(&offer);
    }
  }
  for (const auto* first : exchanges) {
    EXPECT_GT(first->Price, 0) << first->Id;
    for (const auto* second : exchanges) {
      const auto price = first->GetPrice(), back = second->GetPrice();
      // Only a closed circle counts: each reward must be of the kind that the other offer costs.
      if (first->Reward.Kind != back.Kind || second->Reward.Kind != price.Kind) continue;
      // The leading double makes both products floating point, so large amounts cannot overflow an
      // integer.
      EXPECT_LE(double{1} * first->Reward.Amount * second->Reward.Amount, double{1} * price.Amount * back.Amount)
          << first->Id << " and " << second->Id;
    }
  }
}

// With the third offer excluded, weights 1 and 3 remain, so "common" should come up in 3/4 of 4000
// draws, or 3000. The standard deviation is about 27, which makes a tolerance of 120 more than
// four of them. Exclusion goes by address, so the set must point into the same vector that is
// drawn from.
TEST(WeightedPick, PicksByWeightExceptExcludedOnes) {
  engine::Random::Seed(1);
  const std::vector<OfferDefinition> offers{{.Id = "rare"}, {.Id = "common", .Weight = 3}, {.Id = "out", .Weight = 9}};
  std::map<std::string, int> drawn;
  for (int i = 0; i < 4000; ++i) ++drawn[WeightedPick(offers, {&offers[2]})->Id];
  EXPECT_THAT(drawn, SizeIs(2));
  EXPECT_NEAR(drawn["common"], 3000, 120);
  EXPECT_EQ(WeightedPick(offers, {&offers[0], &offers[1], &offers[2]}), nullptr);
}

struct OfferServiceTest : testing::Test {
  OfferServiceTest() {
    engine::Clock::Freeze();
    // One offer per group and one pick from each make the draw certain: index 0 is lunch, 1 is
    // show and 2 is bag. Many tests rely on these positions.
    config.Groups = {{1, {lunch}}, {1, {show}}, {1, {bag}}};
    Restart();
  }
  ~OfferServiceTest() override {
    // The run ends while the clock is still frozen, so nothing in it sees time jump as it shuts
    // down.
    run.reset();
    engine::Clock::Unfreeze();
  }
  // Starts the program anew with the present `config`. Each offer for money gets the gems bag as
  // its product again, which overwrites whatever a test has chosen; a test that needs another
  // product must set it in `prepare`, which is used after this loop.
  void Restart(const std::function<void(engine::Outside&)>& prepare = {}) {
    run.reset();
    for (auto& group : config.Groups) {
      for (auto& offer : group.Offers) {
        if (offer.PaidWith == OfferPrice::Money) offer.Product = Bag();
      }
    }
    run.emplace(prepare);
  }

  OfferService& Offers() { return run->Get<OfferService>(); }
  // Refers to the entry in the model, which a purchase replaces. Copy it to keep the state from
  // before.
  const OfferState& Offer(int index) { return Offers().GetModel().Offers[index]; }
  std::vector<std::string> Ids() {
    std::vector<std::string> ids;
    for (const auto& offer : Offers().GetModel().Offers) ids.push_back(offer.Id);
    return ids;
  }
  void BuyBag() {
    Offers().Buy.Execute(Offer(2));
    run->outside.questions.Answer("paid");
  }
  engine::Ref<foundation::ProductEntry> Bag() { return ProductCatalog::FindByKey("cellarlight.gems_bag"); }
  // Reads the stream's present value: the subscriber has to be called at once, otherwise the
  // result stays false. The subscription has a local owner because the lambda refers to a local
  // variable.
  bool CanPay(OfferPrice how) {
    engine::Owner owner;
    bool canPay = false;
    Offers().CanPay(how).Subscribe(owner, [&](bool can) { canPay = can; });
    return canPay;
  }
  int Gems() { return run->Amount(AmountKind::Gems); }

  engine::TemporaryFolder folder;
  engine::LogCapture log;
  OfferDefinition lunch{.Id = "lunch", .Price = 30, .Reward = {AmountKind::Energy, 10}};
  // Equal bounds fix the random quantity at 3, so one video pays 3 * 5 = 15 coins.
  OfferDefinition show{.Id = "show",
                       .PaidWith = OfferPrice::Video,
                       .Reward = {AmountKind::Coins, 5},
                       .MinQuantity = 3,
                       .MaxQuantity = 3};
  OfferDefinition bag{.Id = "bag", .PaidWith = OfferPrice::Money, .Reward = {AmountKind::Gems, 200}};
  OfferConfig config;
  std::optional<GameRun> run;
};

TEST_F(OfferServiceTest, CoinsBuyAnOfferOnceIfTheySuffice) {
  run->SetAmount(AmountKind::Coins, 29);
  Offers().Buy.Execute(Offer(0));
  EXPECT_EQ(run->Amount(AmountKind::Coins), 29);

  run->SetAmount(AmountKind::Coins, 100);
  const int energy = run->Amount(AmountKind::Energy);
  // A copy, still with one purchase left after the model's entry has none. The service must
  // therefore go by its own entry, not by the one it is given.
  const OfferState seen = Offer(0);
  Offers().Buy.Execute(seen);
  EXPECT_FALSE(Offers().Buy.Execute(seen)) << "a double tap";
  // Long enough for the pause after a purchase to end, so that the next attempt is stopped by the
  // used-up offer and not by the disabled command.
  run->stage.Step(0.6f);
  Offers().Buy.Execute(seen);  // from a window that still shows it as available
  EXPECT_EQ(run->Amount(AmountKind::Coins), 70);
  EXPECT_EQ(run->Amount(AmountKind::Energy), energy + 10);
  EXPECT_EQ(Offer(0).PurchasesLeft, 0);
}

TEST_F(OfferServiceTest, AVideoCanBeWatchedManyTimes) {
  EXPECT_EQ(Offer(1).Quantity, 3);
  for (const auto& [answer, coins] : {std::pair("closed", 0), {"watched", 15}, {"watched", 30}}) {
    EXPECT_TRUE(Offers().Buy.Execute(Offer(1)));
    run->outside.questions.Answer(answer);
    run->stage.Steps(2);
    EXPECT_EQ(run->Amount(AmountKind::Coins), coins);
  }
  EXPECT_EQ(Offer(1).PurchasesLeft, 998);
}

TEST_F(OfferServiceTest, OffersCanBeBoughtAgainAfterAPurchaseSucceedsOrFails) {
  Offers().Buy.Execute(Offer(2));
  EXPECT_FALSE(Offers().CanBuy.Value());
  // No step follows the answer: a refused or completed order frees the command at once.
  run->outside.questions.Answer("refused");
  EXPECT_TRUE(Offers().CanBuy.Value());
  EXPECT_EQ(Gems(), 0);
  BuyBag();
  EXPECT_TRUE(Offers().CanBuy.Value());
  EXPECT_EQ(Gems(), 200);
  EXPECT_EQ(Offer(2).PurchasesLeft, 0);
  EXPECT_EQ(Offer(2).Definition->GetPriceText(), "2.99 €");
}

// An order without an answer holds up other orders for a while, but not offers with other prices.
// After 61 seconds the store can be used again, though the first order is still open.
TEST_F(OfferServiceTest, AStoreThatDoesNotAnswerBlocksNothingElse) {
  run->SetAmount(AmountKind::Coins, 100);
  Offers().Buy.Execute(Offer(2));
  run->stage.Step(1);
  EXPECT_FALSE(CanPay(OfferPrice::Money));
  EXPECT_TRUE(Offers().Buy.Execute(Offer(0)));
  EXPECT_EQ(run->Amount(AmountKind::Coins), 70);
  run->stage.Step(60);
  EXPECT_TRUE(CanPay(OfferPrice::Money));

  // A day later the offers have been drawn again. The late payment still brings its gems, but must
  // not use up the new bag, which was never ordered.
  run->stage.Step(86'400);
  run->outside.questions.Answer("paid");
  EXPECT_EQ(Gems(), 200);
  EXPECT_EQ(Offer(2).PurchasesLeft, 1) << "these are the offers of another day";
}

TEST_F(OfferServiceTest, AnOfferCannotBePaidWithMissingAmounts) {
  Restart([](engine::Outside& outside) {
    outside.store.secondsToOpen = 10;
    outside.ads.hasAds = false;
  });
  run->SetAmount(AmountKind::Coins, 30);
  EXPECT_FALSE(CanPay(OfferPrice::Money) || CanPay(OfferPrice::Video));
  // This tells whether a way to pay is available, not whether the player has enough: gems count as
  // possible here with a balance of 0.
  EXPECT_TRUE(CanPay(OfferPrice::Coins) && CanPay(OfferPrice::Gems));
  for (int i = 0; i < 3; ++i) {
    Offers().Buy.Execute(Offer(i));
    run->stage.Steps(2);
  }
  EXPECT_EQ(run->Amount(AmountKind::Coins), 0);
  EXPECT_EQ(Gems(), 0);
  run->outside.ads.hasAds = true;
  // Forty steps of a second, well past the ten that the store needs to open.
  run->stage.Steps(40, 1);
  EXPECT_TRUE(CanPay(OfferPrice::Money) && CanPay(OfferPrice::Video));
}

TEST_F(OfferServiceTest, AOneTimeProductIsNotOfferedAgain) {
  // Changes the definition in place, so the bag already on offer now sells the one-time product.
  config.Groups[2].Offers[0].Product = ProductCatalog::FindByKey("cellarlight.starter_pack");
  BuyBag();
  EXPECT_EQ(Gems(), 200);
  EXPECT_EQ(Offer(2).PurchasesLeft, 0);
  run->stage.Step(86'400);
  EXPECT_THAT(Ids(), ElementsAre("lunch", "show"));

  // The run must end before the files are deleted, or it could write them again. With both gone,
  // the purchase has to be known from somewhere other than the wallet.
  run.reset();  // a wallet without this purchase, as saved by earlier versions
  for (const char* file : {"/wallet.sav", "/wallet.sav.before"})
    engine::Files::Delete(engine::Files::DataFolder() + file);
  Restart(
      [this](auto&) { config.Groups[2].Offers[0].Product = ProductCatalog::FindByKey("cellarlight.starter_pack"); });
  run->stage.Step(86'400);
  EXPECT_THAT(Ids(), ElementsAre("lunch", "show"));
}

// Covers both gaps in a delivery: the end of the program before the wallet is saved, and its end
// after that but before the store has noted the confirmation.
TEST_F(OfferServiceTest, APurchaseIsDeliveredExactlyOnceWheneverTheProgramDies) {
  {
    // Lasts until after the run is destroyed, so that its last save fails as well. The gems are
    // then lost with the run, and the unconfirmed purchase must bring them again.
    const FileFault beforeTheGoodsAreSaved("write", "wallet");
    BuyBag();
    run.reset();
  }
  Restart();
  EXPECT_EQ(Gems(), 200);
  Restart();
  EXPECT_EQ(Gems(), 200);

  std::optional<FileFault> beforeTheStoreNotes;
  // Added after the service's own handler, so the goods are handed over before writing for the
  // store begins to fail.
  run->Get<PurchaseService>().Purchased.Add(run->player,
                                            [&](auto&&...) { beforeTheStoreNotes.emplace("write", "store"); });
  EXPECT_THROW(run->Get<PurchaseService>().Buy(*Bag(), run->player, [](bool) {});
               run->outside.questions.Answer("paid"), engine::IoError);
  run.reset();
  beforeTheStoreNotes.reset();
  Restart();
  // 200 from before and 200 for this purchase. The store delivers it a second time, but a repeated
  // transaction must not make it 600; it only gets confirmed.
  EXPECT_EQ(Gems(), 400);
  EXPECT_EQ(run->outside.calls.back(), "store: confirm \"cellarlight.gems_bag\"");
}

TEST_F(OfferServiceTest, APurchaseIsDeliveredEvenIfItsOfferIsGone) {
  config.Groups[2].PickCount = 0;
  run->stage.Step(86'400);
  EXPECT_THAT(Ids(), ElementsAre("lunch", "show"));
  // Bought past the offers, so the reward can only come from the definition found by its product.
  run->Get<PurchaseService>().Buy(*Bag(), run->player, [](bool) {});
  run->outside.questions.Answer("paid");
  EXPECT_EQ(Gems(), 200);
}

// The time scale of 0 stops game time, but not the time that offers run on. 86,000 + 400 seconds
// reach the day exactly, and the step of 0 adds a frame without moving the expected next refresh.
TEST_F(OfferServiceTest, OffersChangeWhenTheirTimeIsUpEvenInAPause) {
  EXPECT_THAT(Ids(), ElementsAre("lunch", "show", "bag"));
  config.Groups = {{2, {lunch, show}}, {2, {bag}}};
  engine::Clock::SetTimeScale(0);
  run->stage.Step(86'000);
  EXPECT_THAT(Ids(), SizeIs(3));
  run->stage.Step(400);
  run->stage.Step(0);
  EXPECT_THAT(Ids(), UnorderedElementsAre("lunch", "show", "bag"));
  EXPECT_EQ(Offers().GetModel().NextRefresh.Value(), foundation::TimeShortcut::Now().AddSeconds(86'400));
}

// Offers drawn 300 days ahead would otherwise stay for 301 days once the clock is right again. The
// wait is cut to a day at most, but only once: if each start began a new day, players with short
// visits would never get new offers.
TEST_F(OfferServiceTest, AClockThatWasAheadDelaysNoNewOffers) {
  engine::Clock::JumpWallClock(engine::TimeSpan::FromDays(300));
  Restart();
  run->stage.Step(86'401);  // drawn then
  engine::Clock::JumpWallClock(engine::TimeSpan::FromDays(-300));
  Restart();
  const auto next = Offers().GetModel().NextRefresh.Value();
  EXPECT_LE(next, foundation::TimeShortcut::Now().AddSeconds(86'400));
  run->stage.Steps(3, 1);  // a short visit
  Restart();
  EXPECT_EQ(Offers().GetModel().NextRefresh.Value(), next);
}

TEST_F(OfferServiceTest, ARestartKeepsTheOffersThatStillExist) {
  run->SetAmount(AmountKind::Coins, 100);
  Offers().Buy.Execute(Offer(0));
  // Without the show, the bag moves to index 1. The definition is not saved, so it must be looked
  // up by id and point into the new table.
  config.Groups = {{1, {lunch}}, {1, {bag}}};
  Restart();
  EXPECT_THAT(Ids(), ElementsAre("lunch", "bag"));
  EXPECT_EQ(Offer(0).PurchasesLeft, 0);
  EXPECT_EQ(Offer(1).Definition, &config.Groups[1].Offers[0]);
}

TEST_F(OfferServiceTest, OpensWhenTheShopIsRequested) {
  int opened = 0;
  Offers().Changed.Subscribe(run->player, [&] { ++opened; });
  run->Get<app::ShopRequest>().Open.Execute();
  EXPECT_EQ(opened, 1);
}

}  // namespace
}  // namespace services
