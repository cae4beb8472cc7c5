/*
 * Registers the asset types that hold the character's timing and speeds.
 */
#include "gameplay/motion_settings.h"

#include "engine/assets/asset_type.h"

namespace gameplay {

REGISTER_ASSET(ActionTiming);
REGISTER_ASSET(MotionSettings);

}  // namespace gameplay
