#include "app/app_settings.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"

namespace app {

using namespace engine;

const AppSettings& AppSettings::Get() {
  if (const auto* settings = Assets::Single<AppSettings>()) return *settings;
  throw KeyMissingError("config/AppSettings.json is missing or broken");
}

REGISTER_ASSET(AppSettings);

}  // namespace app
