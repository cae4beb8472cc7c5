/*
 * Finds offered things by key and builds the categories that hold them, either from a tile library
 * with translated names or from a map's groups with their own labels.
 */
#include "ui/editors/catalog_model.h"

#include "app/localization.h"

namespace ui {

using app::Localization;
using app::ObjectRegistry;
using app::WorldObjectDefinition;
using engine::Ref;

// The first match in category order wins; null means that no category has the key.
Ref<WorldObjectDefinition> CatalogModel::Find(const std::string& key) const {
  for (const CatalogCategory& category : Offered.Value()) {
    for (const auto& thing : category.Things) {
      if (thing && thing->Key == key) return thing;
    }
  }
  return nullptr;
}

CatalogModel::Categories CategoriesOf(const app::TileContentLibrary& look) {
  static const char* const names[] = {"editor.decoration", "editor.places", "editor.mechanics", "editor.treasure"};
  CatalogModel::Categories categories;
  // Names and registries are paired by position alone, so the registries must come in this order
  // and number at most four.
  const auto* name = names;
  for (const ObjectRegistry* things : look.GetAllRegistries()) {
    categories.push_back({Localization::Get(*name++), things->Values()});
  }
  return categories;
}

CatalogModel::Categories CategoriesOf(const app::ContentLoader& map) {
  CatalogModel::Categories categories;
  for (const ObjectRegistry& things : map.GetGroups()) categories.push_back({things.Label(), things.Values()});
  return categories;
}

}  // namespace ui
