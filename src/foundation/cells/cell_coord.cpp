/*
 * Writes a cell as text, such as "(2, 4) of kind 3" for a solid one.
 */
#include "foundation/cells/cell_coord.h"

#include <fmt/format.h>

namespace foundation {

std::string ToText(const CellCoord& cell) {
  return fmt::format("({}, {}) of kind {}", cell.X, cell.Y, static_cast<int>(cell.Kind));
}

}  // namespace foundation
