/*
 * Turns a kind of pulse into one call of the haptic engine, after checking the device's
 * generation. Devices without support vibrate if asked to and otherwise do nothing.
 */
#include "app/input/haptic_feedback.h"

#include "engine/device/device.h"
#include "engine/device/outside.h"

namespace app {

void HapticFeedback::Trigger(HapticType type, bool vibratesInstead) {
  engine::HapticEngine& haptics = engine::Outside::Get().haptics;
  if (!IsSupportedDevice()) {
    if (vibratesInstead) haptics.Vibrate();
    return;
  }
  // A value outside of the enum matches no case and plays nothing.
  switch (type) {
    case HapticType::Selection:
      return haptics.Select();
    case HapticType::Success:
      return haptics.Notify(0);
    case HapticType::Warning:
      return haptics.Notify(1);
    case HapticType::Error:
      return haptics.Notify(2);
    case HapticType::LightImpact:
      return haptics.Impact(0);
    case HapticType::MediumImpact:
      return haptics.Impact(1);
    case HapticType::HeavyImpact:
      return haptics.Impact(2);
  }
}

// Older phones and all tablets lack the motor. Unknown models are newer.
bool HapticFeedback::IsSupportedDevice() {
  const int generation = engine::Device::Get().generation;
  const auto isWithin = [generation](int first, int last) { return first <= generation && generation <= last; };
  // Both ends belong to a range: 30 is unsupported, 31 and 32 are supported, 33 is not.
  return !isWithin(2, 30) && !isWithin(33, 36) && !isWithin(43, 44) && generation != 10002;
}

}  // namespace app
