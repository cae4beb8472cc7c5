/*
 * Registers AnalyticsSettings as an asset type, and does nothing else.
 */
#include "services/analytics_settings.h"

#include "engine/assets/asset_type.h"

namespace services {

REGISTER_ASSET(AnalyticsSettings);

}  // namespace services
