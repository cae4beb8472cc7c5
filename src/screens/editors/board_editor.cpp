/*
 * Lets the player edit a map on the board: it opens the map, puts things down, offers targets for
 * their links, and saves or shares the result. OpenAsync loads what the things need and then
 * requests a build; once the board reports it as built, things and markers are shown and Ready is
 * published. The board holds the current state, so saving, sharing and history each ask it for a
 * snapshot and go on when the answer comes. Going back in the history builds the board again from
 * stored JSON.
 */
#include "screens/editors/board_editor.h"

#include <algorithm>
#include <utility>

#include "app/content/tile_content_library.h"
#include "app/pools/pool_runner.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/steps/area_setup_step.h"
#include "foundation/cells/grid_coords.h"
#include "screens/editors/area_list_entry.h"

namespace ui {

using namespace engine;
using app::Localization;
using board::BoardSignals;
using board::StatBoardObject;
using board::TimedBoardObject;
using foundation::GridCoords;
using foundation::ParamSet;
using world::WorldEntity;

REGISTER_COMPONENT(BoardEditor);

void BoardEditor::Construct(BoardModeModel& editor, CatalogModel& catalog, BoardSignals& board,
                            flow::AreaSetupSignals& map, app::LevelStateHolder& progress, world::EntitySpawner& spawner,
                            AreaExporter& exporter) {
  _editor = &editor;
  _catalog = &catalog;
  _board = &board;
  _map = &map;
  _progress = &progress;
  _spawner = &spawner;

  map.Opened.Subscribe(*this, [this](flow::AreaContext* areas) { Run(OpenAsync(areas)); });
  // Runs after each build, also one caused by history or by a larger board, because things and
  // markers must match the new tiles. Ready comes last, when both are in place.
  board.Built.Subscribe(*this, [this] {
    ShowPlaced();
    ShowMarkers(_editor->ShowLabels.Value());
    _map->Ready.Publish();
  });
  editor.SaveCommand.Subscribe(*this,
                               [this] { TakeSnapshot([this](const Map& snapshot) { _map->Save.Execute(snapshot); }); });
  editor.ShareCommand.Subscribe(*this, [this, &exporter] {
    // The loader is known only once OpenAsync has set _areas, so sharing needs an opened map.
    TakeSnapshot([this, &exporter](const Map& map) { Run(exporter.ExportMapAsync(map, _areas->Loader)); });
  });
  editor.ShowLabels.Subscribe(*this, [this](bool isShown) { ShowMarkers(isShown); });
}

void BoardEditor::OnDestroy() {
  // There is no configuration if the editor goes away before a map was opened.
  if (_config) _config->Clear();
}

Task<> BoardEditor::OpenAsync(flow::AreaContext* areas) {
  _areas = areas;
  // A draft takes the place of the stored map before anything is loaded, so unsaved work is what
  // the editor continues with.
  if (const Map draft = History().FindDraft(DraftName(), &app::AreaEntry::Parse)) areas->CurrentArea = draft;
  // Held in a local, so that all steps after the waits work on the same map even if CurrentArea
  // changes meanwhile.
  const Map map = areas->CurrentArea;
  // Levels and configuration must be there before the build is requested: Spawn, OfferLinks and
  // ShowMarkers read them.
  _levels = co_await areas->Loader->ListAreas();
  co_await map->GetConfig()->LoadAsync();
  _config = map->GetConfig();
  _catalog->Categories.Set(CategoriesOf(*_config));
  _progress->Restore(_config);
  _board->BuildRequests.Execute(map);
  _editor->State.Set(EditorState::Arranging);
  PointAt(MiddlePoint());
  // Remembers the map as opened, before the first change to it.
  OnChanged();
}

// --- History

std::string BoardEditor::DraftName() const { return flow::AreaSetupStep::DraftOf(*_areas->Loader); }

// The state is remembered only when the board answers, as JSON that ShowAgain can parse again.
void BoardEditor::OnChanged() {
  _board->SnapshotRequests.Add().Subscribe(*this,
                                           [this](const Map& map) { Remember("map", DraftName(), ToJson(*map)); });
}

void BoardEditor::ShowAgain(const std::string& state) { _board->BuildRequests.Execute(app::AreaEntry::Parse(state)); }

// The snapshot includes the thing in hand.
void BoardEditor::TakeSnapshot(std::function<void(const Map&)> use) {
  if (HasObjectInHand()) ConfirmPlacement();
  // If the snapshot fails, the given function is not called; the player gets a message and the
  // error is logged.
  _board->SnapshotRequests.Add().Subscribe(*this, std::move(use), [this](const std::exception_ptr& error) {
    Log::Exception(error, "saving the map");
    Say("editor.notSaved");
  });
}

// Removes the old markers in any case, so calling it again after a build or with the same value
// leaves no duplicates.
void BoardEditor::ShowMarkers(bool isShown) {
  for (const auto& marker : _markers) {
    // The handle may be empty by now if the marker is already gone.
    if (marker) marker->Despawn();
  }
  _markers.clear();
  if (!isShown) return;
  const auto pool = _labelPools->GetRunner().GetPool<CellGroupLabel>();
  for (const auto& tile : _board->Tiles) {
    CellGroupLabel& marker = pool.SpawnUnder(*_labelParent);
    marker.Bind(tile, _levels);
    _markers.push_back(marker);
  }
}

// --- Things

PlacementEditor::Entity BoardEditor::Spawn(const app::PlacedObjectRecord& record) {
  const Entity object = _spawner->SpawnInGroups(record, *_config, nullptr);
  // Links can be offered only now, since they are written into the parameters of the spawned
  // object.
  if (object) OfferLinks(*object);
  return object;
}

// A thing beyond the rim needs a larger board.
void BoardEditor::PutDown(const app::PlacedObjectRecord& record) {
  // Tiles are stored row by row, so the last one has the largest x and y. The board must have at
  // least one tile.
  const Vec2Int cell = GridCoords::ToCell(record.Position), last = _board->Tiles.Values().back()->CellPosition.Value();
  if (cell.x <= last.x && cell.y <= last.y) {
    _board->PlaceRequests.Execute(record);
    return;
  }
  // With the last tile at 9, 9, a thing at 10, 4 is added to a snapshot, from which the board is
  // built anew. The record is captured by value because the answer may come after this call has
  // returned.
  _board->SnapshotRequests.Add().Subscribe(*this, [this, record](const Map& map) {
    map->Content.Objects.push_back(record);
    _board->BuildRequests.Execute(map);
  });
}

// Doors lead only to levels with a look that this map has.
bool BoardEditor::IsAreaLinkable(const app::AreaRecord& level) const {
  // A level without a configuration can be linked from any map.
  return !level.Config || _config->GetMainRegistry().Find(level.Config->Key);
}

void BoardEditor::OfferLinks(WorldEntity& object) const {
  // Entries starts as an empty list rather than as none, because the code below adds to it without
  // a check.
  ParamSet links{foundation::EditorKind::Choice, std::vector<ParamSet::Entry>()};  // what is shown, and what is stored
  if (const auto* door = dynamic_cast<const StatBoardObject*>(&object)) {
    for (const app::AreaRecord& level : _levels) {
      if (!IsAreaLinkable(level)) continue;
      // Each level can have only one door on the board. The door's own target is exempt, or its
      // present link would be missing from its choices.
      if (level.Id != door->GetStatKey() && _board->StatObjects.Contains(level.Id)) continue;
      links.Entries->emplace_back(TitleOf(level), level.Id);
    }
    if (links.Entries->empty()) Say("editor.noLevelLeft");
    // Called even if nothing is on offer, so that an existing link can still be kept as a choice.
    SetLinks(*object.FindParamDefinition(StatBoardObject::KeyParam), std::move(links));
  } else if (const auto* timed = dynamic_cast<const TimedBoardObject*>(&object)) {
    for (const app::TimedContent& content : _config->Items) {
      // The same rule as for doors: content used by another thing is left out, the thing's own
      // stays.
      if (content.Key != timed->GetTimedKey() && _board->TimedObjects.Contains(content.Key)) continue;
      links.Entries->emplace_back(NameOfContents(content.Key), content.Key);
    }
    if (links.Entries->empty()) Say("editor.noTreasureLeft");
    SetLinks(*object.FindParamDefinition(TimedBoardObject::KeyParam), std::move(links));
  }
}

// A thing without a link gets the first one. The target of an existing link may have been deleted since.
void BoardEditor::SetLinks(foundation::ParamDefinition& param, ParamSet links) {
  // Refers into links, so it must not be used after the move at the end.
  auto& offered = *links.Entries;
  const std::string link = param.Text.Value().value_or("");
  if (link.empty() && !offered.empty()) param.Text.Set(offered.front().second);
  // A stored link that is no longer offered is added under a text of its own. The choice can then
  // show it, and the stored value stays until the player picks another.
  if (!link.empty() && std::ranges::find(offered, link, &ParamSet::Entry::second) == offered.end()) {
    offered.emplace_back(Localization::Get("editor.noLink"), link);
  }
  param.Spec = std::move(links);
}

// Where the view starts.
Vec2 BoardEditor::MiddlePoint() const {
  const auto& tiles = _board->Tiles;  // row by row
  // The first and last tiles are opposite corners, and half their sum is the middle: 0, 0 and 9, 5
  // give 4.5, 2.5. Converting to Vec2 before dividing keeps the halves.
  const Vec2Int corners = tiles[0]->CellPosition.Value() + tiles[tiles.Count() - 1]->CellPosition.Value();
  return GridCoords::CellToIso(Vec2(corners) / 2).XY();
}

// The same for every map, whatever the number of its tiles.
Vec2Int BoardEditor::GetAreaSize() const { return {app::ProgressModel::BoardSize, app::ProgressModel::BoardSize}; }

Vec2 BoardEditor::ToCells(Vec2 point) const { return GridCoords::IsoToCellFloat(point); }

bool BoardEditor::IsAt(const WorldEntity& object, Vec2 point) const {
  const auto* const thing = dynamic_cast<const board::BoardObjectBase*>(&object);
  // A board object counts as hit by its own touch test or by the general one; anything else has
  // only the general one.
  return (thing && thing->IsTouchedAt(point)) || PlacementEditor::IsAt(object, point);
}

}  // namespace ui
