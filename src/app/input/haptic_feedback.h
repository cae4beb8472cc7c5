// Short haptic pulses, on devices that support them.
//
//   HapticFeedback::PlaySelection();
//   HapticFeedback::Trigger(HapticType::Warning);
#pragma once

namespace app {

enum class HapticType { Selection, Success, Warning, Error, LightImpact, MediumImpact, HeavyImpact };

class HapticFeedback {
 public:
  // With `vibratesInstead`, other devices vibrate.
  static void Trigger(HapticType type, bool vibratesInstead = false);
  static bool IsSupportedDevice();

  // For buttons and lists. These do nothing if the player has switched haptics off.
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
