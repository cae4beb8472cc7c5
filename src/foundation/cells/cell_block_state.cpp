/*
 * Writes a block state as its phase and kind, without cell or variant.
 */
#include "foundation/cells/cell_block_state.h"

namespace foundation {

std::string ToText(const CellBlockState& state) {
  return engine::ToText(state.Phase) + " " + engine::ToText(state.Kind);
}

}  // namespace foundation
