/*
 * Loads one map, begins empty progress for it and has the board build it; from then on, taps
 * change that progress. OnTap itself changes nothing on the board.
 */
#include "game/map_preview.h"

#include "app/content/content_loader.h"
#include "engine/assets/component_type.h"

namespace game {

using namespace engine;
using app::FlagRecord;
using app::StatRecord;
using app::TimedRecord;
using foundation::CellState;

REGISTER_COMPONENT(MapPreview);

void MapPreview::Construct(board::BoardSignals& board, app::LevelStateHolder& progress,
                           Named<app::AreaLoader, "Production"> maps) {
  _board = &board;
  _progress = &progress;
  _maps = &*maps;
  board.TileTapped.Subscribe(*this, [this](const board::BoardSignals::Tile& tile) { OnTap(*tile); });
}

Task<> MapPreview::ShowAsync() {
  const auto map = co_await _maps->LoadEntry("map_00");
  co_await map->GetConfig()->LoadAsync();
  // Started and emptied before the build request, so that whatever reacts to the request finds no
  // earlier progress.
  _progress->Start(map->GetConfig(), "Preview");
  _progress->ResetAll();
  _board->BuildRequests.Execute(map);
}

void MapPreview::OnTap(const board::TileModel& tile) {
  app::ProgressModel& progress = *_progress->Current().Value();
  if (tile.CellState.Value() == CellState::Marked) progress.AddCell(tile.CellPosition.Value());
  // The state is read again after AddCell: if adding the cell has made it Blocked, the same tap
  // goes on to its occupants.
  if (tile.CellState.Value() != CellState::Blocked) return;
  for (const auto& occupant : tile.Occupants) {
    if (const auto* level = dynamic_cast<const board::StatBoardObject*>(occupant.Get())) {
      progress.MergeStat(StatRecord::CreateCompleted(level->GetStatKey(), 3, true));
    } else if (dynamic_cast<const board::FlagBoardObject*>(occupant.Get())) {
      progress.MergeFlag(FlagRecord::CreateSet(occupant->GetId()));
    } else if (const auto* timed = dynamic_cast<const board::TimedBoardObject*>(occupant.Get())) {
      const std::string key = timed->GetTimedKey();
      const TimedRecord& record = progress.EnsureTimed(key);
      // Takes at least two taps: until the timer is done, a tap starts it, and a tap after that
      // completes it.
      progress.MergeTimed(record.IsTimerDone() ? TimedRecord::Complete(key, 3) : TimedRecord::Start(key, 3));
    }
  }
}

}  // namespace game
