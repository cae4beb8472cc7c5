// Changes whole trees of objects at once, and reads ids that were written as plain bytes.
//
//   LayerUtil::SetLayerRecursive(character, hidden);
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/game_object.h"
#include "engine/objects/transform.h"

namespace engine {

struct SceneUtil {
  // Moves all of them by the same offset. Those below another one in the list move with that one.
  static void OffsetRoots(const std::vector<Transform*>& transforms, Vec3 offset);

  // The GUID for 16 bytes, given as 32 hexadecimal digits. Throws a FormatError for any other text.
  static std::string GuidFromHex(std::string_view digits);
};

struct LayerUtil {
  static void SetLayerRecursive(GameObject& object, int layer) {
    object.ForTree([layer](GameObject& each) { each.SetLayer(layer); });
  }
};

}  // namespace engine
