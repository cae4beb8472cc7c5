// What an editor offers to place: things in categories, each divided into groups by their labels.
//
//   catalog.Categories.Set(CategoriesOf(*look));
//   catalog.OpenCommand.Execute();                                                   // a dialog lets the player choose
//   catalog.ChooseCommand.Subscribe(*this, [this](const std::string& key) { ... });  // of a definition
#pragma once

#include <string>
#include <vector>

#include "app/content/content_loader.h"
#include "app/content/tile_content_library.h"
#include "engine/streams/command.h"
#include "foundation/cells/cell_block_state.h"

namespace ui {

struct CatalogCategory {
  std::string Name;
  std::vector<engine::Ref<app::WorldObjectDefinition>> Entries;
};

class CatalogModel {
 public:
  engine::Property<std::vector<CatalogCategory>> Categories;
  engine::Property<int> SelectedIndex{-1};  // of the category
  engine::Property<std::string> SelectedGroup;
  engine::Command<> OpenCommand;
  engine::Command<std::string> ChooseCommand;

  engine::Ref<app::WorldObjectDefinition> Find(const std::string& key) const;  // null if it is not offered
};

// Display names; the name in the definition if there is no text for it.
std::string NameOf(const app::WorldObjectDefinition& thing);
std::string NameOfGroup(const std::string& label);
std::string NameOfContents(const std::string& key);  // of a chest
std::string NameOfGround(foundation::BlockKind ground);

// The categories of all loaded things.
std::vector<CatalogCategory> CategoriesOf(const app::TileContentLibrary& look);
std::vector<CatalogCategory> CategoriesOf(const app::ContentLoader& map);

}  // namespace ui
