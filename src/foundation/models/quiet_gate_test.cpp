/*
 * Sends numbered values through the gates, with pauses in seconds, frames or loop steps between
 * them, and collects what passes. The numbers follow the order of publishing, so the expected
 * lists show which values were dropped.
 */
#include "foundation/models/quiet_gate.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/streams/frames_for_test.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;

struct QuietGateTest : FramesTest {
  Subject<int> values;
  Owner owner;
};

TEST_F(QuietGateTest, PassesAValueAfterAQuietTimeThatEachValueRestarts) {
  std::vector<int> passed;
  QuietGate(values, 1).Subscribe(owner, [&](int value) { passed.push_back(value); });
  values.Publish(1);
  Step(0.5);
  values.Publish(2);
  Step(0.7);
  // Dropped, although 1.2 seconds have gone by since 1 passed: the value 2 restarted the wait 0.7
  // seconds ago.
  values.Publish(3);
  Step(0.9);
  values.Publish(4);
  Step(1.1);
  values.Publish(5);
  EXPECT_THAT(passed, ElementsAre(1, 5));
}

TEST_F(QuietGateTest, CanCountFrames) {
  std::vector<int> passed;
  bool hasEnded = false;
  QuietGate(values, Frames(2))
      .Subscribe(
          owner, [&](int value) { passed.push_back(value); }, [](const std::exception_ptr&) {},
          [&] { hasEnded = true; });
  values.Publish(1);
  Step();
  values.Publish(2);
  Step();
  Step();
  // Two frames have passed since 2, enough to open the gate; between 1 and 2 there was just one.
  values.Publish(3);
  // The end is passed on at once, even though 3 has just closed the gate.
  values.Complete();
  EXPECT_THAT(passed, ElementsAre(1, 3));
  EXPECT_TRUE(hasEnded);
}

// A barrel on a bumpy floor is heard once, whatever the frame rate.
TEST_F(QuietGateTest, CountsTheStepsOfItsLoop) {
  std::vector<int> passed;
  QuietGateFrames(values, 3, Loop::FixedUpdated()).Subscribe(owner, [&](int value) { passed.push_back(value); });
  const auto wait = [](int steps) {
    for (int i = 0; i < steps; ++i) Loop::FixedUpdated().Publish();
  };
  values.Publish(1);
  wait(2);
  // Time alone does not count: one loop step is still due, so 2 is dropped.
  Step(1);
  values.Publish(2);
  wait(2);
  // Two steps are too few again, because 2 refilled the count to 3.
  values.Publish(3);
  wait(3);
  values.Publish(4);
  EXPECT_THAT(passed, ElementsAre(1, 4));
  // The call itself throws; no subscription is needed.
  EXPECT_THROW(QuietGateFrames(values, -1, Loop::FixedUpdated()), OutOfRangeError);
}

}  // namespace
}  // namespace foundation
