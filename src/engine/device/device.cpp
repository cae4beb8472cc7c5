#include "engine/device/device.h"

#include <cstdlib>

#include "engine/base/clock.h"
#include "engine/base/saved_state.h"
#include "engine/objects/stage.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

std::string LanguageOfEnvironment() {
  for (const auto* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const auto* value = std::getenv(name);
    if (value && value[0]) return value;
  }
  return "";
}

}  // namespace

Device::Device() : language(LanguageOfEnvironment()) {
  isPaused.Subscribe(_life, [](bool isPaused) {
    if (isPaused) SavedState::Save();
  });
  // Between the steps of the game, so that no half-finished step is saved.
  Loop::LateUpdated().Subscribe(_life, [this] {
    SavedState::SaveWhatIsDue();
    canSave.Set(!SavedState::IsFailing());
  });
  Stage::Quitting().Subscribe(_life, [] { SavedState::Save(); });
}

// The last save, after all objects and services have reported their changes.
Device::~Device() { SavedState::Save(); }

std::int64_t Device::UptimeSeconds() const {
  return _uptime >= 0 ? _uptime : static_cast<std::int64_t>(Clock::UptimeSeconds());
}

REGISTER_SYSTEM(Device, Basics);

}  // namespace engine
