// The player's settings on this device, and the player's id for our services.
#pragma once

#include <string>

#include "engine/streams/command.h"

namespace app {

class PlayerIdProvider {
 public:
  // One per installation: the device's own id, or a random one if it has none.
  static std::string GetOrCreateId();
};

// Changes are saved immediately.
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
