/*
 * Reads two settings from the preferences and gives out the player's id, creating it on first use.
 * Both settings then follow one path: a change is written under its key, then Changed runs, and
 * its first subscriber saves the preferences.
 */
#include "app/saved/player_settings.h"

#include "engine/base/preferences.h"
#include "engine/crypto/crypto.h"
#include "engine/device/device.h"

namespace app {

using namespace engine;

namespace {

constexpr auto NumberKey = "settings.number";
constexpr auto SwitchKey = "settings.switch";
constexpr auto PlayerIdKey = "player.id";

}  // namespace

std::string PlayerIdProvider::GetOrCreateId() {
  std::string id = Preferences::GetText(PlayerIdKey);
  if (!id.empty()) return id;
  const Device& device = Device::Get();
  // Browsers give every visitor the same id.
  id = device.platform == Platform::Browser || device.id.empty() ? NewGuid() : device.id;
  // Stored before it is returned, since a second NewGuid would give the player another id.
  Preferences::Set(PlayerIdKey, id);
  Preferences::Save();
  return id;
}

PlayerSettings::PlayerSettings()
    : Number(Preferences::GetInt(NumberKey)),
      Switch(Preferences::GetInt(SwitchKey) == 1),
      PlayerId(PlayerIdProvider::GetOrCreateId()) {
  Changed.Subscribe(*this, [] { Preferences::Save(); });
  Number.Changes().Subscribe(*this, [this](int number) {
    Preferences::Set(NumberKey, number);
    Changed.Execute();
  });
  Switch.Changes().Subscribe(*this, [this](bool isOn) {
    Preferences::Set(SwitchKey, isOn ? 1 : 0);
    Changed.Execute();
  });
}

}  // namespace app
