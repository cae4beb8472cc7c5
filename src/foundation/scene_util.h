// Changes to whole trees of objects.
#pragma once

#include <vector>

#include "engine/objects/game_object.h"
#include "engine/objects/transform.h"

namespace foundation {

struct SceneUtil {
  // Moves all of them by the same way. Those below another one of the list go with that one.
  static void OffsetRoots(const std::vector<engine::Transform*>& transforms, engine::Vec3 offset);
};

struct LayerUtil {
  static void SetLayerRecursive(engine::GameObject& object, int layer) {
    object.ForTree([layer](engine::GameObject& each) { each.SetLayer(layer); });
  }
};

}  // namespace foundation
