/*
 * Writes two texts for one cell: the number of things with the coordinates, and the target of the
 * first thing that can lead somewhere. Bind ties the label to a tile, and both texts are renewed
 * when the number of occupants or the cell changes.
 */
#include "screens/editors/cell_group_label.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/texts/localization.h"
#include "board/board_objects.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "foundation/cells/grid_coords.h"
#include "screens/editors/catalog_model.h"

namespace ui {

using namespace engine;
using app::AreaRecord;
using app::Localization;
using board::StatBoardObject;
using board::TileModel;
using board::TimedBoardObject;

REGISTER_COMPONENT(CellGroupLabel);

void CellGroupLabel::Bind(const std::shared_ptr<TileModel>& tile, const std::vector<AreaRecord>& levels) {
  // Shares ownership of the tile but holds the levels only by reference.
  const auto refresh = [this, tile, &levels] {
    const Vec2Int cell = tile->CellPosition.Value();
    const int count = tile->Occupants.Count();
    // Two things on cell 3, 4 give "2 · 3, 4"; an empty cell gives just "3, 4".
    _groupText->SetText(fmt::format("{}{}, {}", count ? fmt::format("{} · ", count) : "", cell.x, cell.y));
    RefreshLink(*tile, levels);
  };
  Merge(tile->Occupants.CountChanged().AsUnit(), tile->CellPosition.AsUnit()).Subscribe(WhileSpawned(), refresh);
  GetTransform().SetPosition(foundation::GridCoords::ToIsoWorld(tile->CellPosition.Value()));
}

void CellGroupLabel::RefreshLink(const TileModel& tile, const std::vector<AreaRecord>& levels) const {
  for (const auto& object : tile.Occupants) {
    if (const auto* door = dynamic_cast<const StatBoardObject*>(object.Get())) {
      const std::string id = door->GetStatKey();
      const auto level = std::ranges::find(levels, id, &AreaRecord::Id);
      if (level != levels.end()) return ShowLink(level->GetName(), true);
      // An id that matches no level is shown by its first 8 characters in the warning color, and a
      // missing one by a text that says so.
      return ShowLink(id.empty() ? Localization::Get("editor.noLink") : id.substr(0, 8), false);
    }
    if (const auto* timed = dynamic_cast<const TimedBoardObject*>(object.Get())) {
      const std::string key = timed->GetTimedKey();
      return ShowLink(NameOfContents(key.empty() ? "none" : key), !key.empty());
    }
  }
  // Clears the link of a thing that has left the cell.
  _linkText->SetText("");
}

void CellGroupLabel::ShowLink(const std::string& text, bool isSound) const {
  static constexpr Color Fine{1, 1, 1, 1}, Warning{1, 0.18f, 0.25f, 1};
  _linkText->SetColor(isSound ? Fine : Warning);
  _linkText->SetText(text);
}

}  // namespace ui
