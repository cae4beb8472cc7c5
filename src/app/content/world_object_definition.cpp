/*
 * Registers the definition of world objects as an asset class.
 */
#include "app/content/world_object_definition.h"

#include "engine/assets/asset_type.h"

namespace app {

REGISTER_ASSET(WorldObjectDefinition);

}  // namespace app
