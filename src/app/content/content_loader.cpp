/*
 * Loads a map's theme, object groups and level looks, in that order, and finds things by key.
 * LoadableContent decides when LoadParts and ForgetParts run. Timed content is part of the
 * settings, so finding it needs no load.
 */
#include "app/content/content_loader.h"

#include <algorithm>

#include "app/content/tile_content_library.h"
#include "engine/assets/asset_type.h"

namespace app {

REGISTER_ASSET(ContentLoader);
REGISTER_ASSET(MapCatalog);

const TimedContent* ContentLoader::FindByKey(std::string_view key) const {
  const auto found = std::ranges::find(Items, key, &TimedContent::Key);
  return found == Items.end() ? nullptr : &*found;
}

// If several groups have the key, the first in the order of Groups wins.
engine::Ref<WorldObjectDefinition> ContentLoader::FindInGroups(std::string_view key) const {
  for (const ObjectRegistry& group : _groups) {
    if (const auto found = group.Find(key)) return found;
  }
  return nullptr;
}

engine::Task<> ContentLoader::LoadParts(engine::Owner& content) {
  _theme = co_await LoadPart<MapTheme>(content, PrimaryKey);
  for (const ContentGroup& group : Groups) {
    ObjectRegistry registry(group.Name);
    co_await LoadInto(content, group.Keys, registry);
    // Added only once filled, so GetGroups() shows no half-loaded group while this task waits.
    _groups.push_back(std::move(registry));
  }
  co_await LoadEach<TileContentLibrary>(content, MainKeys, [this](auto& look) { _main.Add(look); });
}

void ContentLoader::ForgetParts() {
  _theme = nullptr;
  _groups.clear();
  _main.Clear();
}

}  // namespace app
