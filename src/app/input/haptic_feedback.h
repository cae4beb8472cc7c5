// Short pulses that the hand feels, on devices that can play them.
//
//   HapticFeedback::PlaySelection();
//   HapticFeedback::Trigger(HapticType::Warning);
#pragma once

namespace app {

enum class HapticType { Selection, Success, Warning, Error, LightImpact, MediumImpact, HeavyImpact };

class HapticFeedback {
 public:
  // With `vibratesInstead`, devices without such pulses vibrate.
  static void Trigger(HapticType type, bool vibratesInstead = false);
  static bool IsSupportedDevice();

  // The two that belong to buttons and lists. They keep still where the player wants no such pulses.
  static void PlaySelection() { PlayIfEnabled(HapticType::Selection); }
  static void PlaySuccess() { PlayIfEnabled(HapticType::Success); }
  static bool IsEnabled() { return _isEnabled; }
  static void SetEnabled(bool isEnabled) { _isEnabled = isEnabled; }

 private:
  static void PlayIfEnabled(HapticType type) {
    if (_isEnabled) Trigger(type);
  }

  static inline bool _isEnabled = true;
};

}  // namespace app
