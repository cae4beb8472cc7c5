/*
 * Checks how a price is settled when the player may lack the means: silently, with gems, by a
 * video, or refused. Every test starts with 1 energy and 10 gems, and Request collects each answer
 * in heard. Heard() hands the answers over and empties the list, so a check after it sees just
 * those that came since.
 */
#include "services/shortfall_offer.h"

#include <gmock/gmock.h>

#include "app/requests.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "services/game_run_for_test.h"

namespace services {
namespace {

using foundation::AmountKind;
using testing::ElementsAre;
using testing::IsEmpty;

struct ShortfallOfferTest : testing::Test {
  ShortfallOfferTest() {
    run.SetAmount(AmountKind::Energy, 1);
    run.SetAmount(AmountKind::Gems, 10);
  }
  void Request(int energy) {
    offer.Request({AmountKind::Energy, energy}).Subscribe(run.player, [this](bool isPaid) { heard.push_back(isPaid); });
  }
  std::vector<bool> Heard() { return std::exchange(heard, {}); }
  int Energy() { return run.Amount(AmountKind::Energy); }

  engine::TemporaryFolder folder;
  engine::LogCapture log;
  GameRun run;
  // Members are built in the order of their declaration, so run must stay above this reference
  // taken from it.
  ShortfallOffer& offer = run.Get<ShortfallOffer>();
  std::vector<bool> heard;
};

TEST_F(ShortfallOfferTest, TakesThePriceSilentlyIfThereIsEnough) {
  Request(1);
  EXPECT_THAT(heard, ElementsAre(true));
  EXPECT_FALSE(offer.IsOpen.Value());
  EXPECT_EQ(Energy(), 0);
}

TEST_F(ShortfallOfferTest, GemsBuyEnergyAndThePriceIsTakenFromIt) {
  Request(4);
  EXPECT_TRUE(offer.IsOpen.Value());
  EXPECT_EQ(offer.ConvertedPrice.Value(), (foundation::AmountPair{AmountKind::Gems, 10}));
  offer.PayCommand.Execute();
  offer.PayCommand.Execute();  // pressed again while the window closes
  EXPECT_THAT(Heard(), ElementsAre(true));
  EXPECT_FALSE(offer.IsOpen.Value());
  // The 10 gems bought 20 energy: 1 + 20 - 4 leaves 17.
  EXPECT_EQ(Energy(), 1 + 20 - 4);
  EXPECT_EQ(run.Amount(AmountKind::Gems), 0);

  // With 17 energy and no gems, 50 can't be met, so paying answers false and leads to the shop.
  Request(50);
  int shops = 0;
  run.Get<app::ShopRequest>().Open.Subscribe(run.player, [&] { ++shops; });
  offer.PayCommand.Execute();
  EXPECT_THAT(heard, ElementsAre(false));
  EXPECT_EQ(shops, 1);
}

TEST_F(ShortfallOfferTest, AVideoPaysOnlyWhatItCovers) {
  // Both rounds share one run. The video gives 4: 1 + 4 - 4 leaves 1, and from there 5 don't cover
  // 9, so they stay with the player.
  for (const auto& [price, isPaid, left] : {std::tuple(4, true, 1), {9, false, 5}}) {
    Request(price);
    EXPECT_TRUE(offer.IsAdReady.Value());
    offer.WatchAdCommand.Execute();
    EXPECT_FALSE(offer.IsAdReady.Value());
    run.outside.questions.Answer("watched");
    run.stage.Steps(2);
    EXPECT_THAT(Heard(), ElementsAre(isPaid));
    EXPECT_EQ(Energy(), left);
  }
}

TEST_F(ShortfallOfferTest, EachRequestIsAnsweredOnce) {
  Request(4);
  // Of two requests in a row, one is refused at once. The first close answers the other, and the
  // second close adds nothing.
  Request(5);
  EXPECT_THAT(Heard(), ElementsAre(false));
  offer.CloseCommand.Execute();
  offer.CloseCommand.Execute();
  EXPECT_THAT(Heard(), ElementsAre(false));
}

}  // namespace
}  // namespace services
