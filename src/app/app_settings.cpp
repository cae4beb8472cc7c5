/*
 * Registers the settings class with the asset system; its header holds everything else.
 */
#include "app/app_settings.h"

#include "engine/assets/asset_type.h"

namespace app {

REGISTER_ASSET(AppSettings);

}  // namespace app
