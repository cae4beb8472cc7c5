/*
 * Checks how events reach the two outside services, by comparing the lines that Outside records
 * for their calls. The first test covers the form that each service gets, the second a client that
 * throws and events sent without a hub, the third the component that starts the kit and passes on
 * push messages.
 */
#include "services/analytics.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"
#include "services/analytics_service.h"
#include "services/analytics_settings.h"

namespace services {
namespace {

using testing::ElementsAre;

struct AnalyticsTest : testing::Test {
  engine::Stage stage;
  engine::Outside& outside = engine::Outside::Get();
  // The last test changes this object and expects the service to see the changes through
  // AnalyticsSettings::Instance().
  AnalyticsSettings settings;
};

TEST_F(AnalyticsTest, EachServiceReceivesEventsInItsOwnForm) {
  AnalyticsHub hub(outside.attribution, outside.analytics);
  hub.Initialize();
  const auto calls = [&](const AnalyticsEvent& event) {
    // The record also holds the calls from Initialize and from earlier events, so it is emptied
    // before each send.
    outside.calls.clear();
    event.Send();
    return outside.calls;
  };
  EXPECT_THAT(calls(LevelEventB("cave")),
              ElementsAre("attribution: level_completed level=cave", "analytics: level_completed level=cave"));
  EXPECT_THAT(calls(ActionEvent("offer")),
              ElementsAre("attribution: video_watched value=offer", "analytics: video_watched value=offer"));
  // The kit takes the price as a float, and 4.99 must still read as 4.99 in its line.
  EXPECT_THAT(calls(PurchaseEvent("t1", "gems", 4.99, "EUR", 1)),
              ElementsAre("attribution: purchase currency=EUR price=4.99 quantity=1",
                          "analytics: payment t1 of 4.99 EUR for gems"));
  EXPECT_THAT(calls(TutorialStartedEvent()), ElementsAre("attribution: tutorial_started", "analytics: tutorial -1"));
  EXPECT_THAT(calls(TutorialStepEvent(3)), ElementsAre("attribution: tutorial_step", "analytics: tutorial 3"));
  EXPECT_THAT(calls(TutorialCompletedEvent()),
              ElementsAre("attribution: tutorial_completed", "analytics: tutorial -2"));
}

// Stands in for the client of the first tracker, so the throw comes before the second tracker has
// had its turn.
struct BrokenAttribution : engine::AttributionClient {
  void Configure(const std::string&, const std::string&) override {}
  void TrackLaunch() override {}
  void Track(const std::string&, const engine::TextMap&) override { throw engine::Error("broken"); }
};

TEST_F(AnalyticsTest, ErrorsNeverReachTheGame) {
  const engine::LogCapture log;
  ActionEvent("before there is a hub").Send();
  BrokenAttribution broken;
  {
    // The inner block ends the hub, so that the last send finds none.
    AnalyticsHub hub(broken, outside.analytics);
    hub.Initialize();
    outside.calls.clear();
    ActionEvent("offer").Send();
  }
  EXPECT_THAT(outside.calls, ElementsAre("analytics: video_watched value=offer"));
  ActionEvent("after it").Send();
  // One warning for the send before the hub and one for the send after it. The throw in between is
  // counted as an exception.
  EXPECT_EQ(log.Count(engine::LogLevel::Warning), 2);
  EXPECT_EQ(log.Count(engine::LogLevel::Exception), 1);
}

TEST_F(AnalyticsTest, TheServicePassesOnPushMessages) {
  settings.IsLogEnabled = settings.IsPushEnabled = true;
  // The entry for platform 1 stands second, so the search has to pass over another one.
  settings.Credentials = {{2, "other", "other"}, {1, "own", "own"}};
  settings.PushOption = 7;
  auto& service = engine::GameObject::Create("analytics").Add<AnalyticsService>();
  // No container injects the client here, so this must happen before Start needs it.
  service.Construct(outside.analytics);
  std::vector<std::string> heard;
  service.PushOpened.Subscribe(
      service, [&](const std::string& message, const std::string& button) { heard = {message, button}; });
  stage.Step();
  EXPECT_THAT(outside.calls, ElementsAre("analytics: enable log", "analytics: initialize", "analytics: enable push 7"));
  // Plays the part of the kit by calling the callback that EnablePush received.
  outside.analytics.push.opened("hello", "play");
  EXPECT_THAT(heard, ElementsAre("hello", "play"));
}

}  // namespace
}  // namespace services
