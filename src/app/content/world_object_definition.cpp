#include "app/content/world_object_definition.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/assets.h"

namespace app {

REGISTER_ASSET(WorldObjectDefinition);

engine::Task<> LoadInto(engine::Owner& owner, std::vector<std::string> keys, ObjectRegistry& registry) {
  std::vector<engine::AssetListHandle<WorldObjectDefinition>> loads;  // all at once: each takes a frame
  for (const std::string& key : keys) {
    loads.push_back(engine::Assets::LoadAll<WorldObjectDefinition>(owner, {key}));
  }
  for (std::size_t i = 0; i < keys.size(); ++i) {
    try {
      const auto loaded = co_await loads[i];
      for (const auto& definition : loaded) {
        if (definition->Prefab) registry.Add(*definition);  // otherwise its file is broken, too
      }
    } catch (const engine::CancelledError&) {
      throw;
    } catch (const engine::Error& error) {  // only this one is missing
      engine::Assets::ReportMissing(keys[i], error);
    }
  }
}

}  // namespace app
