/*
 * Registers SceneList, the table of scene addresses, as an asset.
 */
#include "flow/scenes/scene_list.h"

#include "engine/assets/asset_type.h"

namespace flow {

REGISTER_ASSET(SceneList);

}  // namespace flow
