// The addresses of scenes that are not in content/scenes/ under their own name: content/config/SceneList.json.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "foundation/catalogs/single_asset.h"
#include "foundation/models/flow_model.h"

namespace flow {

struct SceneEntry {
  foundation::SceneId Scene = foundation::SceneId::Loading;
  std::string Address;

  static auto Fields() {
    // The scene is stored by its name, not as a number.
    return engine::FieldList(engine::Field("scene", &SceneEntry::Scene, engine::SavedAs<engine::ByName>),
                             engine::Field("address", &SceneEntry::Address));
  }
};

class SceneList final : public foundation::SingleAsset<SceneList> {
 public:
  std::vector<SceneEntry> Scenes;

  // Searches from the front, so the first of several entries for a scene counts. With {Map,
  // "maps/first"} listed, Map gives "maps/first"; without an entry it gives the scene's own name,
  // "map".
  std::string AddressOf(foundation::SceneId scene) const {
    const auto found = std::ranges::find(Scenes, scene, &SceneEntry::Scene);
    return found == Scenes.end() ? engine::ToText(scene) : found->Address;
  }

  static auto Fields() { return engine::FieldList(engine::Field("scenes", &SceneList::Scenes)); }
};

}  // namespace flow
