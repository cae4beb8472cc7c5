/*
 * Tests the registry with a frozen clock that moves only when a test advances it, so elapsed times
 * are exact. The subscribers record what they receive and can run an action during the callback.
 */
#include "net/io/frame_update_registry.h"

#include <gmock/gmock.h>

#include <functional>

#include "engine/base/clock.h"
#include "engine/base/errors.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;
using testing::ElementsAre;

struct Subscriber : FrameUpdateSubscriber {
  void OnFrameUpdate(TimeSpan elapsed) override {
    Seconds.push_back(elapsed.TotalSeconds());
    if (OnUpdate) OnUpdate();
  }
  std::vector<double> Seconds;
  std::function<void()> OnUpdate;
};

class FrameUpdateRegistryTest : public testing::Test {
 protected:
  FrameUpdateRegistryTest() { Clock::Freeze(); }
  ~FrameUpdateRegistryTest() override { Clock::Unfreeze(); }
  void UpdateAfter(double seconds) {
    Clock::Advance(TimeSpan::FromSeconds(seconds));
    _registry.Update();
  }

  FrameUpdateRegistry _registry;
  std::shared_ptr<Subscriber> _first = std::make_shared<Subscriber>(), _second = std::make_shared<Subscriber>();
};

TEST_F(FrameUpdateRegistryTest, PassesTheElapsedTime) {
  _registry.Subscribe(_first);
  // Subscribing twice must not report the time twice.
  _registry.Subscribe(_first);
  // Starts the clock only, so the 1 is missing below. The jump of the wall clock must not show
  // either.
  UpdateAfter(1);
  UpdateAfter(2);
  Clock::JumpWallClock(TimeSpan::FromHours(1));
  UpdateAfter(3);
  EXPECT_THAT(_first->Seconds, ElementsAre(2, 3));
}

TEST_F(FrameUpdateRegistryTest, SubscribersCanFailLeaveAndEndDuringAnUpdate) {
  _registry.Subscribe(_first);
  _registry.Subscribe(_second);
  _first->OnUpdate = [this] {
    _registry.Unsubscribe(_first.get());
    throw engine::Error("broken");
  };
  _second->OnUpdate = [this] { _second.reset(); };
  const std::weak_ptr<Subscriber> second = _second;
  // The first round starts the clock, the second reaches both subscribers, and the third finds
  // neither.
  for (int i = 0; i < 3; ++i) UpdateAfter(1);
  EXPECT_EQ(_first->Seconds.size(), 1u);
  EXPECT_TRUE(second.expired());
}

}  // namespace
}  // namespace net
