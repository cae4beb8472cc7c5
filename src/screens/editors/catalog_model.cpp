/*
 * Looks up offered things, gives display names and turns loaded registries into catalog
 * categories. Names go through the localization under a prefixed key and fall back to the plain
 * name, so a thing without a translation still shows something.
 */
#include "screens/editors/catalog_model.h"

#include "app/texts/localization.h"

namespace ui {

using app::Localization;
using app::ObjectRegistry;
using app::WorldObjectDefinition;
using engine::Ref;

// Returns the first match in category order. A linear search, with empty references skipped.
Ref<WorldObjectDefinition> CatalogModel::Find(const std::string& key) const {
  for (const CatalogCategory& category : Categories.Value()) {
    for (const auto& thing : category.Entries) {
      if (thing && thing->Key == key) return thing;
    }
  }
  return nullptr;
}

std::string NameOf(const WorldObjectDefinition& thing) {
  return Localization::GetOr("thing." + thing.Name(), thing.Title);
}
std::string NameOfGroup(const std::string& label) { return Localization::GetOr("group." + label, label); }
std::string NameOfContents(const std::string& key) { return Localization::GetOr("value." + key, key); }
std::string NameOfGround(foundation::BlockKind ground) {
  const std::string name = engine::ToText(ground);
  return Localization::GetOr("ground." + name, name);
}

std::vector<CatalogCategory> CategoriesOf(const app::TileContentLibrary& look) {
  // Paired with the registries by position: the order must match, and there must be at least as
  // many names as registries, or the pointer below runs past the end.
  static const char* const names[] = {"editor.decoration", "editor.places", "editor.mechanics", "editor.treasure"};
  std::vector<CatalogCategory> categories;
  const auto* name = names;
  for (const ObjectRegistry* things : look.GetAllRegistries()) {
    categories.push_back({Localization::Get(*name++), things->Values()});
  }
  return categories;
}

std::vector<CatalogCategory> CategoriesOf(const app::ContentLoader& map) {
  std::vector<CatalogCategory> categories;
  // These categories are named by the label of their registry, so their number is not fixed.
  for (const ObjectRegistry& things : map.GetGroups())
    categories.push_back({NameOfGroup(things.Label()), things.Values()});
  return categories;
}

}  // namespace ui
