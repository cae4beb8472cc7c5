// The device on which the program runs. Everything can be set, so that tests and the panel of the outside services can
// simulate other devices.
//
//   Device& device = Device::Get();
//   device.isPaused.Subscribe(*this, [this](bool isPaused) { ... });
//   if (device.IsMobilePlatform()) ...
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/vec.h"
#include "engine/objects/system.h"
#include "engine/streams/property.h"

namespace engine {

enum class Platform { Phone, Desktop, Browser };

enum class Orientation { Portrait = 1, UpsideDown = 2, Landscape = 3, LandscapeFlipped = 4 };

class Device final : public System {
 public:
  Device();
  ~Device() override;
  static Device& Get() { return GetSystem<Device>(); }

  Platform platform = Platform::Desktop;
  std::string id;  // unique; empty if the system has none, as here
  int generation = 0;
  std::string language;  // such as "de" or "pt_BR"; initially from the environment
  bool IsMobilePlatform() const { return platform == Platform::Phone; }

  Property<bool> isOnline{true};   // false while the network is unreachable
  Property<bool> isPaused{false};  // in the background; pausing saves all changes
  Property<bool> canSave{true};    // false while nothing can be written, as on a full disk
  Property<Orientation> orientation{Orientation::Landscape};
  Property<Rect> safeArea{Rect{0, 0, 1, 1}};  // not hidden by notches or rounded corners, as a fraction of the screen

  std::int64_t UptimeSeconds() const;  // since the device was switched on
  void SetUptimeSeconds(std::int64_t seconds) { _uptime = seconds; }

 private:
  std::int64_t _uptime = -1;
  Owner _life;
};

}  // namespace engine
