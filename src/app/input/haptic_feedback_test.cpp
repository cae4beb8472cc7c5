/*
 * Checks which device generations count as supported, that the switch silences the Play methods,
 * and when a vibration takes the place of a pulse. The last two tests compare the calls that
 * Outside has recorded.
 */
#include "app/input/haptic_feedback.h"

#include <gmock/gmock.h>

#include "engine/device/device.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using testing::ElementsAre;

TEST(Haptics, PlayOnDevicesThatSupportThem) {
  const engine::Stage stage;
  // Numbers on both sides of each edge: one range ends at 30, so 31 must pass again.
  const std::pair<int, bool> generations[] = {
      {0, true},  {1, true},  {2, false},  {30, false}, {31, true}, {32, true},    {33, false},    {36, false},
      {37, true}, {42, true}, {43, false}, {44, false}, {45, true}, {10001, true}, {10002, false}, {10003, true}};
  for (const auto& [generation, isSupported] : generations) {
    engine::Device::Get().generation = generation;
    EXPECT_EQ(HapticFeedback::IsSupportedDevice(), isSupported) << generation;
  }
}

TEST(Haptics, AreSilentWhileDisabled) {
  const engine::Stage stage;
  HapticFeedback::PlaySuccess();
  HapticFeedback::SetEnabled(false);
  HapticFeedback::PlaySuccess();
  HapticFeedback::PlaySelection();
  // The switch is static and would otherwise stay off after this test.
  HapticFeedback::SetEnabled(true);
  HapticFeedback::PlaySelection();
  EXPECT_THAT(engine::Outside::Get().calls, ElementsAre("haptics: notification 0", "haptics: selection"));
}

TEST(Haptics, VibrateOnOtherDevicesOnRequest) {
  const engine::Stage stage;
  auto& calls = engine::Outside::Get().calls;
  HapticFeedback::Trigger(HapticType::Selection);
  HapticFeedback::Trigger(HapticType::Error);
  HapticFeedback::Trigger(HapticType::HeavyImpact, true);
  HapticFeedback::Trigger(HapticType{7}, true);  // no such pulse
  EXPECT_THAT(calls, ElementsAre("haptics: selection", "haptics: notification 2", "haptics: impact 2"));

  calls.clear();
  // This generation has no pulses, so of the two calls below only the one that asks for a
  // vibration leaves a record.
  engine::Device::Get().generation = 30;
  HapticFeedback::Trigger(HapticType::Success);
  HapticFeedback::Trigger(HapticType::Success, true);
  EXPECT_THAT(calls, ElementsAre("haptics: vibration"));
}

}  // namespace
}  // namespace app
