#include "app/placed_object_record.h"

#include <cmath>

#include "engine/base/errors.h"

namespace app {

void CheckPlaces(const std::vector<PlacedObjectRecord>& objects) {
  constexpr float Farthest = 1000;  // boards grow with their objects; a far one would fill the memory
  for (const PlacedObjectRecord& object : objects) {
    if (std::abs(object.Position.x) < Farthest && std::abs(object.Position.y) < Farthest) continue;
    throw engine::FormatError("object \"" + object.Id + "\" stands outside of every board");
  }
}

}  // namespace app
