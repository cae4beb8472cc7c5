#include "gameplay/character_input_source.h"

#include <algorithm>

namespace gameplay {

Direction CharacterInputSource::GetSideways() const {
  const Direction direction = GetDirection();
  return direction == Direction::Left || direction == Direction::Right ? direction : Direction::None;
}

bool CharacterInputSource::AllowsControls() const {
  return std::ranges::all_of(_items, [](const world::WorldObjectLogic* item) { return item->Enabled; });
}

}  // namespace gameplay
