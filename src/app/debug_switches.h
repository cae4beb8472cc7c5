// For those who test the game. Off, unless the command line says otherwise.
#pragma once

#include "engine/streams/property.h"

namespace app {

struct DebugSwitches {
  // Screens have buttons that give everything for nothing: ./play --gifts
  static engine::Property<bool>& HasGifts() {
    static engine::Property<bool> hasGifts;
    return hasGifts;
  }
  // A panel shows frame rate and clock: ./play --diagnostics
  static engine::Property<bool>& HasDiagnostics() {
    static engine::Property<bool> hasDiagnostics;
    return hasDiagnostics;
  }
  // Levels are shown without buttons, for pictures of them: ./play --bare
  static engine::Property<bool>& HidesPlayControls() {
    static engine::Property<bool> hidesPlayControls;
    return hidesPlayControls;
  }
};

}  // namespace app
