/*
 * Answers whether any collider belonging to a registered target overlaps an area, stopping at the
 * first one found and passing over scopes that are empty.
 */
#include "world/mechanics/noticeable_target.h"

#include <algorithm>

#include "engine/physics/collider.h"

namespace world {

bool NoticeableTarget::IsAnyWithin(const engine::Rect& area) {
  const auto isWithin = [&](const engine::Collider* collider) { return area.Overlaps(collider->Bounds()); };
  return std::ranges::any_of(_all, [&](const NoticeableTarget* target) {
    return std::ranges::any_of(target->Scopes(), [&](const Scope& scope) {
      return scope && std::ranges::any_of(scope->FindAll<engine::Collider>(), isWithin);
    });
  });
}

}  // namespace world
