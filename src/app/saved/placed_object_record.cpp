#include "app/saved/placed_object_record.h"

#include <cmath>

#include "engine/base/errors.h"

namespace app {

void CheckPlaces(const std::vector<PlacedObjectRecord>& objects) {
  // Boards grow with their objects, and large ones take many cells: a single one could fill the memory.
  constexpr float Farthest = 1000, Largest = 100;
  for (const PlacedObjectRecord& object : objects) {
    if (!(std::abs(object.Position.x) < Farthest && std::abs(object.Position.y) < Farthest)) {
      throw engine::FormatError("object \"" + object.Id + "\" stands outside of every board");
    }
    if (!(std::abs(object.Scale) < Largest)) {
      throw engine::FormatError("object \"" + object.Id + "\" is larger than every board");
    }
  }
}

}  // namespace app
