// Short pulses that the hand feels, on devices that can play them.
//
//   HapticFeedback::Trigger(HapticType::Success);
#pragma once

namespace app {

enum class HapticType { Selection, Success, Warning, Error, LightImpact, MediumImpact, HeavyImpact };

class HapticFeedback {
 public:
  // With `vibratesInstead`, devices without such pulses vibrate.
  static void Trigger(HapticType type, bool vibratesInstead = false);
  static bool IsSupportedDevice();
};

}  // namespace app
