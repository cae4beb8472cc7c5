/*
 * Registers the asset type; the default values stand in its header.
 */
#include "foundation/amounts/amount_defaults.h"

#include "engine/assets/asset_type.h"

namespace foundation {

REGISTER_ASSET(AmountDefaults);

}  // namespace foundation
