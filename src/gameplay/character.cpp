/*
 * Maps gesture numbers to events for the character's views, and keeps its intent in step with
 * physics.
 */
#include "gameplay/character.h"

#include <fmt/format.h>

#include "engine/physics/physics.h"

namespace gameplay {

std::optional<CharacterEvent> KindToType(int kind) {
  switch (kind) {
    case 0:
      return std::nullopt;
    case 1:
      return GestureEventA();
    case 2:
      return GestureEventB();
    case 3:
      return GestureEventC();
    case 4:
      return GestureEventD();
    default:
      // Negative numbers end here too.
      throw engine::OutOfRangeError(fmt::format("the character has no gesture {}", kind));
  }
}

void CharacterIntent::Follow(engine::Vec2 position) {
  // Position still holds the last step here; set first, it would make each displacement zero.
  Displacement = position - Position.Value();
  Position.Set(position);
}

void CharacterIntent::IgnoreCollisions(engine::Collider& other, bool isIgnored) const {
  for (const auto& own : _colliders) {
    if (own) engine::Physics::SetIgnored(*own, other, isIgnored);
  }
}

}  // namespace gameplay
