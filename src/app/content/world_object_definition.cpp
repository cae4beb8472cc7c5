#include "app/content/world_object_definition.h"

#include "engine/assets/asset_type.h"
#include "engine/assets/assets.h"

namespace app {

REGISTER_ASSET(WorldObjectDefinition);

engine::Task<> LoadInto(engine::Owner& owner, std::vector<std::string> keys, ObjectRegistry& registry) {
  const auto loaded = co_await engine::Assets::LoadAll<WorldObjectDefinition>(owner, std::move(keys));
  for (const auto& definition : loaded) registry.Add(*definition);
}

}  // namespace app
