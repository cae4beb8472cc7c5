/*
 * Registers WindowCatalogue as an asset type of the engine.
 */
#include "ui/framework/window_catalogue.h"

#include "engine/assets/asset_type.h"

namespace ui {

REGISTER_ASSET(WindowCatalogue);

}  // namespace ui
