// Switches for testing the game. Off, unless the command line says otherwise.
#pragma once

#include "engine/streams/property.h"

namespace app {

struct DebugSwitches {
  // Screens get buttons that give everything for free: ./play --gifts
  static engine::Property<bool>& HasGifts() {
    static engine::Property<bool> hasGifts;
    return hasGifts;
  }
  // Shows a panel with frame rate and clock: ./play --diagnostics
  static engine::Property<bool>& HasDiagnostics() {
    static engine::Property<bool> hasDiagnostics;
    return hasDiagnostics;
  }
  // Shows levels without buttons, for screenshots: ./play --bare
  static engine::Property<bool>& HidesPlayControls() {
    static engine::Property<bool> hidesPlayControls;
    return hidesPlayControls;
  }
};

}  // namespace app
