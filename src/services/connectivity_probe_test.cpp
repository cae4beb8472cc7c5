/*
 * Tests the event bus, then the probe that publishes on it, on a stage whose frames are stepped by
 * hand. The bus tests set Dispatch, which delivers at once, against Publish, which waits for the
 * end of the frame. The probe tests use a fake pinger, pass minutes in steps of a tenth of a
 * second, and collect the published events in `news`.
 */
#include "services/connectivity_probe.h"

#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/device/fake_services.h"
#include "engine/objects/stage.h"
#include "services/event_bus.h"

namespace services {
namespace {

using namespace engine;
using testing::ElementsAre;

TEST(EventBus, DeliversEventsInOrderAtTheEndOfTheFrame) {
  struct Base {
    int number = 0;
  };
  struct Derived : Base {};

  Stage stage;
  Owner owner;
  std::vector<int> heard;
  EventBus::Subscribe<Base>(owner, [&](const Base& event) {
    heard.push_back(event.number);
    // Published during a delivery, so it belongs to the next frame and not to the batch that is
    // under way.
    if (event.number == 1) EventBus::Publish(Base{4});
  });
  EventBus::Publish(Base{1});
  EventBus::Publish(Base{2});
  // Although it derives from Base, the bus goes by the exact type, so the 9 is not heard.
  EventBus::Publish(Derived{{9}});  // another type
  EventBus::Dispatch(Base{3});
  // The 3 was sent last but is heard first, as Dispatch does not wait.
  EXPECT_THAT(heard, ElementsAre(3));
  stage.Step();
  EXPECT_THAT(heard, ElementsAre(3, 1, 2));
  stage.Step();
  EXPECT_THAT(heard, ElementsAre(3, 1, 2, 4));
}

TEST(EventBus, AFailingHandlerStopsNoOther) {
  Stage stage;
  Owner owner;
  const LogCapture log;
  int count = 0;
  // Throws on both dispatches, which makes two logged exceptions, and neither may keep the other
  // handler from counting.
  EventBus::Subscribe<int>(owner, [] { throw std::runtime_error("broken"); });
  EventBus::Subscribe<int>(owner, [&] { ++count; });
  EventBus::Dispatch(1);
  EventBus::Dispatch(2);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(log.Count(LogLevel::Exception), 2);
}

TEST(EventBus, ComponentsCanSubscribeWhileActive) {
  Stage stage;
  const LogCapture log;
  // The probe is just a component to own the subscription. It gets no pinger, and the stage is not
  // stepped.
  auto& sign = GameObject::Create("sign").Add<ConnectivityProbe>();
  int count = 0;
  EventBus::SubscribeWhileActive<int>(sign, [&] { ++count; });
  EventBus::SetVerbose(true);
  for (const bool isOn : {true, false, true}) {
    sign.GetObject().SetActive(isOn);
    EventBus::Dispatch(1);
  }
  // Three dispatches, but the middle one falls while the object is inactive.
  EXPECT_EQ(count, 2);
  EXPECT_THAT(log.Texts(), testing::Each("event: int"));
}

struct ConnectivityProbeTest : testing::Test {
  ConnectivityProbeTest() {
    // The constructor runs before any step, so the pinger is in place before the first ping.
    probe.Construct(pinger);
    EventBus::Subscribe<ConnectivityLostEvent>(owner, [this] { news.push_back("lost"); });
    EventBus::Subscribe<ConnectivityRestoredEvent>(owner, [this] { news.push_back("restored"); });
  }
  // Ten steps of 0.1 seconds make one second, so Wait(125) takes 1250 steps.
  void Wait(int seconds) { stage.Steps(seconds * 10, 0.1f); }

  Stage stage;
  Owner owner;
  FakePinger pinger;
  ConnectivityProbe& probe = GameObject::Create("probe").Add<ConnectivityProbe>();
  std::vector<std::string> news;
};

TEST_F(ConnectivityProbeTest, ReportsOnceThatTheNetworkIsGoneAndBack) {
  std::vector<bool> heard;
  probe.SetCallback(owner, [](bool) { ADD_FAILURE() << "it was replaced by another"; });
  probe.SetCallback(owner, [&](bool isOnline) { heard.push_back(isOnline); });
  Wait(1);
  // After one second no ping has succeeded or failed yet.
  EXPECT_EQ(probe.GetState(), ConnectivityState::Unknown);
  Wait(130);
  EXPECT_EQ(probe.GetState(), ConnectivityState::Online);
  EXPECT_THAT(news, ElementsAre("restored"));

  // Makes the fake pings fail from here on. The probe itself still believes it is online until its
  // next ping.
  Device::Get().isOnline.Set(false);
  // Long enough for a failure, but not for more failures than the limit allows; the next 60
  // seconds go past it.
  Wait(125);
  EXPECT_THAT(news, ElementsAre("restored")) << "one lost echo is not an outage";
  EXPECT_EQ(probe.GetState(), ConnectivityState::Degraded);
  Wait(60);
  EXPECT_EQ(probe.GetState(), ConnectivityState::Offline);
  EXPECT_THAT(news, ElementsAre("restored", "lost"));

  Device::Get().isOnline.Set(true);
  Wait(15);
  EXPECT_THAT(news, ElementsAre("restored", "lost", "restored"));
  EXPECT_THAT(heard, ElementsAre(true, false, true));
}

TEST_F(ConnectivityProbeTest, SlowAnswersCountAsFailures) {
  // The smallest time that the probe no longer accepts as an answer.
  pinger.milliseconds = 10'000;
  Wait(20);
  // Offline can be reached from Unknown, without having been online before.
  EXPECT_EQ(probe.GetState(), ConnectivityState::Offline);
  EXPECT_FALSE(Device::Get().isOnline.Value());
}

}  // namespace
}  // namespace services
