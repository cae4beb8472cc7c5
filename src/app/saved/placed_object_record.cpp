/*
 * Measures ids and lists of objects against AreaLimits and throws at the first excess. CheckPlaces
 * goes through a list once with running totals, so it stops early on a file that is far too large.
 */
#include "app/saved/placed_object_record.h"

#include <fmt/format.h>

#include <cmath>
#include <unordered_map>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "foundation/cells/grid_coords.h"

namespace app {

using engine::FormatError;

void CheckId(std::string_view id) {
  if (engine::Files::SafeName(id).size() > AreaLimits::Id) throw FormatError("its id is too long");
}

void CheckPlaces(const std::vector<PlacedObjectRecord>& objects) {
  if (objects.size() > AreaLimits::Things) throw FormatError(fmt::format("{} things are too many", objects.size()));
  std::unordered_map<engine::Vec2Int, int> counts;
  int pairs = 0;
  std::size_t letters = 0;
  for (const PlacedObjectRecord& object : objects) {
    letters += object.Id.size() + object.DefinitionId.size();
    for (const auto& [key, text] : object.Params) letters += key.size() + (text ? text->size() : 0);
    if (letters > AreaLimits::Letters) throw FormatError("the texts of its things are too long");
    const auto [x, y] = object.Position;
    // Negated so that NaN, for which comparisons are false, is rejected too. This comes before
    // ToCell, which then gets finite, small positions.
    if (!(std::abs(x) < AreaLimits::Side && std::abs(y) < AreaLimits::Side)) {
      throw FormatError(fmt::format("object \"{}\" is outside of any level or map", object.Id));
    }
    if (!(std::abs(object.Scale) <= AreaLimits::Scale)) {
      throw FormatError(fmt::format("object \"{}\" is too large", object.Id));
    }
    // Adds the number of earlier things in the cell: three make 0 + 1 + 2 = 3 pairs. In one cell
    // 63 things make 1953 and pass; 64 make 2016 and fail.
    pairs += counts[foundation::GridCoords::ToCell(object.Position)]++;
    if (pairs > AreaLimits::Pairs) {
      throw FormatError(fmt::format("too many things are in the place of object \"{}\"", object.Id));
    }
  }
}

}  // namespace app
