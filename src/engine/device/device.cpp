#include "engine/device/device.h"

#include <cstdlib>
#include <string_view>

#include "engine/base/clock.h"
#include "engine/base/saved_state.h"
#include "engine/objects/stage.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

// From texts like "pt_BR.UTF-8".
DeviceLanguage LanguageOfEnvironment() {
  static constexpr struct {
    std::string_view code;
    DeviceLanguage language;
  } Languages[] = {{"be", DeviceLanguage::Belarusian},
                   {"zh_TW", DeviceLanguage::ChineseTraditional},
                   {"zh_HK", DeviceLanguage::ChineseTraditional},
                   {"zh", DeviceLanguage::ChineseSimplified},
                   {"en", DeviceLanguage::English},
                   {"fr", DeviceLanguage::French},
                   {"de", DeviceLanguage::German},
                   {"id", DeviceLanguage::Indonesian},
                   {"it", DeviceLanguage::Italian},
                   {"ja", DeviceLanguage::Japanese},
                   {"ko", DeviceLanguage::Korean},
                   {"pt", DeviceLanguage::Portuguese},
                   {"ru", DeviceLanguage::Russian},
                   {"es", DeviceLanguage::Spanish},
                   {"uk", DeviceLanguage::Ukrainian}};
  for (const auto* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const auto* value = std::getenv(name);
    if (!value || !value[0]) continue;
    for (const auto& entry : Languages) {
      if (std::string_view(value).starts_with(entry.code)) return entry.language;
    }
    return DeviceLanguage::Other;
  }
  return DeviceLanguage::Other;
}

}  // namespace

Device::Device() : language(LanguageOfEnvironment()) {
  isPaused.Subscribe(_life, [](bool isPaused) {
    if (isPaused) SavedState::Save();
  });
  // Between the steps of the game, so that nothing is kept half-way.
  Loop::LateUpdated().Subscribe(_life, [this] {
    SavedState::SaveWhatIsDue();
    canSave.Set(!SavedState::IsFailing());
  });
  Stage::Quitting().Subscribe(_life, [] { SavedState::Save(); });
}

// The last thing of a program that quits: every object and service has said what it had.
Device::~Device() { SavedState::Save(); }

std::int64_t Device::UptimeSeconds() const {
  return _uptime >= 0 ? _uptime : static_cast<std::int64_t>(Clock::UptimeSeconds());
}

REGISTER_SYSTEM(Device, Basics);

}  // namespace engine
