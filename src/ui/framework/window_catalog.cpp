/*
 * Registers the catalog of window prefab addresses as an asset type.
 */
#include "ui/framework/window_catalog.h"

#include "engine/assets/asset_type.h"

namespace ui {

REGISTER_ASSET(WindowCatalog);

}  // namespace ui
