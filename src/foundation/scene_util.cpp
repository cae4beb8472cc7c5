/*
 * Moves a list of transforms by one offset, leaving out those that a listed ancestor already
 * carries.
 */
#include "foundation/scene_util.h"

#include <algorithm>

namespace foundation {

using engine::Transform;

void SceneUtil::OffsetRoots(const std::vector<Transform*>& transforms, engine::Vec3 offset) {
  for (auto* transform : transforms) {
    // With a parent and its child both listed, moving both would shift the child by twice the
    // offset.
    const bool isCarried = std::ranges::any_of(
        transforms, [&](Transform* other) { return other != transform && transform->IsChildOf(*other); });
    if (!isCarried) transform->SetPosition(transform->Position() + offset);
  }
}

}  // namespace foundation
