/*
 * Plays through the life of videos and interstitials against simulated ads.
 * outside.questions.Answer decides how a shown ad ends, outside.ads.hasAds whether one can be
 * loaded, and stage.Step lets time pass and updates run. Callbacks write into heard, which the
 * tests compare with what each caller should have been told. The fixture creates the stage before
 * it asks for the AdsManager, whose object lives on it.
 */
#include "services/ads_manager.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"

namespace services {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

struct AdsManagerTest : testing::Test {
  void Show(const std::string& who) {
    ads.ShowRewarded(
        player, [=, this](const engine::AdReward& reward) { heard.push_back(who + " gets " + reward.type); },
        [=, this](const std::string&) { heard.push_back(who + " gets nothing"); });
  }
  // Initialize requests the first video; the step gives it time to arrive.
  void Start() {
    ads.Initialize();
    stage.Step();
  }
  void ShowInterstitial() {
    ads.ShowInterstitial("level", player, [this](bool wasShown) { heard.push_back(wasShown ? "shown" : "not shown"); });
  }
  // Empties the list as it returns it, so each check sees only what came since the last one.
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }

  engine::LogCapture log;
  engine::Stage stage;
  engine::Outside& outside = engine::Outside::Get();
  AdsManager& ads = AdsManager::Instance();
  engine::Owner player;
  std::vector<std::string> heard;
};

TEST_F(AdsManagerTest, AVideoPaysItsRewardOnceAndTheNextOneLoads) {
  EXPECT_FALSE(ads.IsReady());
  EXPECT_THROW(Show("early"), engine::InvalidOperationError);
  Start();
  for (const auto& [answer, outcome] : {std::pair("watched", "player gets coins"), {"closed", "player gets nothing"}}) {
    ASSERT_TRUE(ads.IsReady());
    Show("player");
    outside.questions.Answer(answer);
    // The answer alone changes only the state. The callback follows with the next update, for
    // which a step of no length is enough.
    EXPECT_THAT(heard, IsEmpty());
    stage.Step(0);
    EXPECT_THAT(Heard(), ElementsAre(outcome));
    // Gives the next video time to load, for the second round.
    stage.Steps(2);
  }
  EXPECT_THAT(heard, IsEmpty());
}

TEST_F(AdsManagerTest, AnswersAtOnceIfThereIsNoVideo) {
  outside.ads.hasAds = false;
  Start();
  Show("player");
  EXPECT_THAT(Heard(), ElementsAre("player gets nothing"));

  outside.ads.hasAds = true;
  // Stays just short of the 30 seconds between two checks; the next step crosses them, and one
  // more lets the video arrive.
  stage.Step(29);
  EXPECT_FALSE(ads.IsReady());
  stage.Step(2);
  stage.Step();
  EXPECT_TRUE(ads.IsReady());
}

TEST_F(AdsManagerTest, AnswersOnlyTheNewestCallerAlive) {
  Start();
  Show("first");
  // Replaces the callbacks of the first request without starting another video, so the first
  // caller hears nothing at all.
  Show("second");  // while the only video is playing
  outside.questions.Answer("watched");
  stage.Step();
  EXPECT_THAT(Heard(), ElementsAre("second gets coins"));

  stage.Step();
  Show("gone");
  // Clearing the owner drops its waiting callbacks; the video still ends normally, but nobody is
  // told.
  player.Clear();
  outside.questions.Answer("watched");
  stage.Step();
  EXPECT_THAT(heard, IsEmpty());
}

TEST_F(AdsManagerTest, ContinuesWhenACallbackThrows) {
  Start();
  ads.ShowRewarded(player, [](const engine::AdReward&) { throw engine::Error("no room"); }, [](const std::string&) {});
  outside.questions.Answer("watched");
  stage.Steps(2);
  // The exception is logged exactly once, and the next video still loads.
  EXPECT_EQ(log.Count(engine::LogLevel::Exception), 1);
  EXPECT_TRUE(ads.IsReady());
}

TEST_F(AdsManagerTest, AnInterstitialIsShownOncePerLoad) {
  Start();
  ShowInterstitial();
  // Answered without a step, because a placement that was never loaded has no slot.
  EXPECT_THAT(Heard(), ElementsAre("not shown"));
  EXPECT_TRUE(ads.IsInterstitialClosed("level"));
  EXPECT_THROW(ads.LoadInterstitial("nowhere", true), engine::KeyMissingError);

  ads.LoadInterstitial("level", false);
  stage.Step();
  ASSERT_TRUE(ads.IsInterstitialLoaded("level"));
  ShowInterstitial();
  outside.questions.Answer("closed");
  stage.Step();
  EXPECT_THAT(Heard(), ElementsAre("shown"));
  // Far longer than a retry would take, which shows that reloadsAfterClose = false leaves the slot
  // empty after its one use.
  stage.Step(60);
  EXPECT_FALSE(ads.IsInterstitialLoaded("level"));
  EXPECT_TRUE(ads.IsInterstitialClosed("level"));
}

TEST_F(AdsManagerTest, RetriesToLoadAMissingInterstitial) {
  outside.ads.hasAds = false;
  Start();
  ads.LoadInterstitial("level", true);
  stage.Step();
  ShowInterstitial();
  EXPECT_THAT(Heard(), ElementsAre("not shown"));
  outside.ads.hasAds = true;
  // Long enough for the failed load to be tried again; the following step lets the ad arrive.
  stage.Step(31);
  stage.Step();
  EXPECT_TRUE(ads.IsInterstitialLoaded("level"));

  ShowInterstitial();
  outside.questions.Answer("closed");
  // With reloadsAfterClose = true, closing the ad is enough to fetch the next one, without another
  // LoadInterstitial.
  stage.Steps(2);
  EXPECT_TRUE(ads.IsInterstitialLoaded("level"));
}

}  // namespace
}  // namespace services
