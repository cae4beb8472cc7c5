/*
 * Registers the product entry and its catalog as asset types.
 */
#include "foundation/amounts/product_catalog.h"

#include "engine/assets/asset_type.h"

namespace foundation {

REGISTER_ASSET(ProductEntry);
REGISTER_ASSET(ProductCatalog);

}  // namespace foundation
