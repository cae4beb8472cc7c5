#include "engine/device/outside.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/device/device.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct Listening : Owner {
  // Ends the subscriptions while `heard` still exists, because their callbacks write to it.
  ~Listening() { End(); }
  std::vector<std::string> heard;
  void To(Ad& ad) {
    ad.loaded.Subscribe(*this, [this] { heard.push_back("loaded"); });
    ad.failedToLoad.Subscribe(*this, [this] { heard.push_back("failed"); });
    ad.rewarded.Subscribe(*this, [this](const AdReward& reward) { heard.push_back("reward " + reward.type); });
    ad.closed.Subscribe(*this, [this] { heard.push_back("closed"); });
  }
};

TEST(FakeAds, CanBeWatchedOrClosed) {
  Stage stage;
  auto& outside = Outside::Get();
  auto& video = outside.ads.RewardedVideo();
  Listening player;
  player.To(video);

  video.Load("unit", true);
  // Loading finishes in a later frame, so the ad is not ready until the stage has made a step.
  EXPECT_FALSE(video.IsLoaded());
  stage.Step();
  EXPECT_TRUE(video.IsLoaded());
  video.Show();
  EXPECT_TRUE(outside.questions.HoldGame());
  outside.questions.Answer("watched");
  EXPECT_FALSE(outside.questions.HoldGame());
  // Showing uses the ad up; another Load is needed before the next one.
  EXPECT_FALSE(video.IsLoaded());
  EXPECT_THAT(player.heard, ElementsAre("loaded", "reward coins", "closed"));
  player.heard.clear();

  outside.ads.hasAds = false;
  video.Load("unit", false);
  stage.Step();
  EXPECT_THAT(player.heard, ElementsAre("failed"));
  // A load that fails is recorded like one that succeeds, and "for children" appears only where
  // the second argument was true.
  EXPECT_THAT(outside.calls, ElementsAre("ads: load \"unit\" for children", "ads: show video", "ads: load \"unit\""));
}

TEST(FakeAds, QuestionsEndWithTheirAdAndNeedNoAnswerUnattended) {
  Stage stage;
  auto& outside = Outside::Get();
  Listening player;
  auto ad = outside.ads.CreateInterstitial();
  player.To(*ad);
  // The first pass keeps the ad, so the unattended step answers its question and the ad closes.
  // The second destroys the ad before the step, which drops the question: that is why the last
  // "loaded" has no "closed" after it.
  for (const bool isKept : {true, false}) {
    ad->Load("unit", false);
    stage.Step();
    ad->Show();
    EXPECT_THAT(outside.questions.Waiting(), SizeIs(1));
    // Set only after the question has been counted; the answer itself comes from ReadInput during
    // the next step.
    outside.isUnattended = true;
    if (!isKept) ad.reset();
    stage.Step();
    EXPECT_THAT(outside.questions.Waiting(), IsEmpty());
  }
  EXPECT_THAT(player.heard, ElementsAre("loaded", "closed", "loaded"));
  EXPECT_THROW(outside.questions.Answer("closed"), InvalidOperationError);
}

struct Shop : StoreListener {
  std::vector<std::string> heard;
  // Becomes the result of ProcessPurchase: with false, the store keeps the purchase as
  // unconfirmed.
  bool canDeliver = true;
  void OnInitialized() override { heard.push_back("open"); }
  void OnInitializeFailed(const std::string&) override { heard.push_back("closed"); }
  bool ProcessPurchase(const Purchase& purchase) override {
    heard.push_back("got " + purchase.productId);
    return canDeliver;
  }
  void OnPurchaseFailed(const std::string& id, const std::string&) override { heard.push_back("no " + id); }
};

TEST(FakeStore, DeliversUnconfirmedPurchasesAgainAtTheNextStart) {
  const TemporaryFolder folder;
  Shop shop;
  // Each call plays one start of the program with its own Stage, while the folder and the shop
  // last through all of them. The events are cleared first, so an expectation sees those of the
  // latest start only.
  const auto start = [&](auto play) {
    Stage stage;
    auto& outside = Outside::Get();
    shop.heard.clear();
    outside.store.Initialize(shop, {{"gems"}, {"no ads", ProductType::NonConsumable}});
    // The store opens during this step, because Initialize merely starts a timer.
    stage.Step();
    play(outside);
    // Restore delivers in the next frame, so its effects need this step before the stage ends.
    stage.Step();
  };
  start([&](Outside& outside) {
    outside.store.Buy("gems");
    outside.questions.Answer("refused");
    outside.store.Buy("no ads");
    outside.questions.Answer("paid");
    // From here on purchases are refused: "no ads" is already confirmed, but the following "gems"
    // stays in the file as paid.
    shop.canDeliver = false;
    outside.store.Buy("gems");
    outside.questions.Answer("paid");
  });
  EXPECT_THAT(shop.heard, ElementsAre("open", "no gems", "got no ads", "got gems"));

  shop.canDeliver = true;
  start([](Outside&) {});
  // Only the unconfirmed "gems" returns by itself. Its confirmation erases it, as it is a
  // consumable, which leaves "no ads" alone for the restore below.
  EXPECT_THAT(shop.heard, ElementsAre("open", "got gems"));

  start([](Outside& outside) { outside.store.Restore([](bool isDone) { EXPECT_TRUE(isDone); }); });
  EXPECT_THAT(shop.heard, ElementsAre("open", "got no ads"));
}

TEST(FakeNotifications, AreDeliveredWhenDue) {
  Stage stage;
  auto& centre = Outside::Get().notifications;
  centre.RequestAuthorization();
  stage.Step();
  // One step is not enough for the answer; it arrives with the second.
  EXPECT_FALSE(centre.IsAuthorizationAnswered());
  stage.Step();
  EXPECT_TRUE(centre.IsAuthorizationAnswered());

  centre.Schedule({.id = "1", .title = "", .body = "", .category = "", .thread = "", .after = TimeSpan::FromHours(1)});
  centre.Schedule({.id = "2", .title = "", .body = "", .category = "", .thread = "", .after = TimeSpan::FromHours(3)});
  // Two hours pass the first message, due after one, but not the second, due after three.
  Clock::Advance(TimeSpan::FromHours(2));
  EXPECT_EQ(centre.Delivered().at(0).notification.id, "1");
  centre.CancelAll();
  EXPECT_THAT(centre.Waiting(), IsEmpty());
  // Cancelling removes what still waits and leaves the delivered message in place.
  EXPECT_THAT(centre.Delivered(), SizeIs(1));
}

TEST(FakePinger, GetsNoAnswerOffline) {
  Stage stage;
  const auto ping = Outside::Get().pinger.Start("192.0.2.1");
  EXPECT_FALSE(ping->IsDone());
  stage.Step();
  EXPECT_TRUE(ping->IsDone());
  Device::Get().isOnline.Set(false);
  // Going offline turns even a finished ping back into an unfinished one.
  EXPECT_FALSE(ping->IsDone());
}

}  // namespace
}  // namespace engine
