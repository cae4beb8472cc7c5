// What this player has set on this device, and who the player is for our services.
#pragma once

#include <string>

#include "engine/streams/command.h"

namespace app {

class PlayerIdProvider {
 public:
  // One for each installation: the device's own id, or a random one where it has none.
  static std::string GetOrCreateId();
};

// Changes are kept at once.
//
//   settings.Switch.Set(true);   // the player agrees to the terms
class PlayerSettings : public engine::Owner {
 public:
  static constexpr int Silent = 1;

  PlayerSettings();
  ~PlayerSettings() { End(); }

  engine::Command<> Changed;      // after a change of either
  engine::Property<int> Number;   // Silent switches all sound off
  engine::Property<bool> Switch;  // the terms are accepted
  const engine::ConstantProperty<std::string> PlayerId;
};

}  // namespace app
