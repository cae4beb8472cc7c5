// Updates the cells of the board when the player's progress or their neighbours change.
#include <algorithm>
#include <limits>

#include "board/grid_board.h"
#include "foundation/cells/grid_coords.h"

namespace board {

using namespace engine;
using app::FlagRecord;
using app::StatRecord;
using app::TimedRecord;
using foundation::CellState;
using foundation::CellStateStack;
using world::WorldEntity;

// --- The grid

bool GridBoard::IsInside(Vec2Int cell) const {
  // After a teardown the size is zero, so every cell is outside and Find and GetTile return null.
  return cell.x >= 0 && cell.y >= 0 && cell.x < _size.x && cell.y < _size.y;
}

GridBoard::Cell* GridBoard::Find(Vec2Int cell) {
  // The pointer is good until the cells are built anew.
  return IsInside(cell) ? &_cells[static_cast<std::size_t>(foundation::GridCoords::CellToIndex(_size, cell))] : nullptr;
}

// An object must occupy at least one cell. A larger one counts for the board only at its first
// cell.
Vec2Int GridBoard::CellOf(const WorldEntity& object) { return object.OccupiedCells().Value().front().ToVector2Int(); }

std::shared_ptr<TileModel> GridBoard::GetTile(Vec2Int cell) const {
  // The cast only lets this const method share Find, which changes nothing.
  const Cell* const found = const_cast<GridBoard*>(this)->Find(cell);
  return found ? found->Tile : nullptr;
}

std::array<Vec2Int, 8> GridBoard::GetNeighbours(Vec2Int cell, Vec2Int first) {
  static constexpr std::array<Vec2Int, 8> Sides{{{0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}}};
  std::array<Vec2Int, 8> neighbours = Sides;
  // With `first` = {1, 0}, the neighbours of (4, 4) begin with (5, 4), (5, 3), (4, 3). A value
  // that is not one of the sides leaves the usual order.
  const auto start = std::ranges::find(neighbours, first);
  if (start != neighbours.end()) std::ranges::rotate(neighbours, start);
  for (Vec2Int& neighbour : neighbours) neighbour = neighbour + cell;
  return neighbours;
}

std::array<Vec2Int, 4> GridBoard::GetDirectNeighbours(Vec2Int cell) {
  return {cell + Vec2Int{0, 1}, cell + Vec2Int{0, -1}, cell + Vec2Int{1, 0}, cell + Vec2Int{-1, 0}};
}

// --- Progress

namespace {

// These overloads tell a record with real progress from one that merely exists. Callers skip the
// latter, so creating a record does not disturb its cell.
bool HasBegun(const StatRecord& record) { return record.Status > StatRecord::None; }
bool HasBegun(const FlagRecord& record) { return record.IsSet; }
bool HasBegun(const TimedRecord& record) { return record.Kind > TimedRecord::Created; }

}  // namespace

// Looks the object up at each change and not once, so one that is registered later, or has
// replaced another under its key, is found as well. Records without an object on the map are
// ignored.
template <class Record, class T>
void GridBoard::Follow(const ObservableMap<std::string, Record>& records, const BoardSignals::ByKey<T>& objects) {
  const auto apply = [this, &objects](const std::string& key, const Record& record) {
    const Ref<T>* const object = objects.Find(key);
    if (object && *object && HasBegun(record)) ApplyProgress(**object);
  };
  // Both are needed: a record may be new, or take the place of an older one. Removals are not
  // followed.
  records.Added().Subscribe(_build, apply);
  records.Replaced().Subscribe(_build,
                               [apply](const std::string& key, const Record&, const Record& now) { apply(key, now); });
}

void GridBoard::BindProgress() {
  _progress->OpenedCells.Added().Subscribe(_build, [this](int, Vec2Int cell) { OpenCell(cell); });
  Follow(_progress->Stats, _signals.StatObjects);
  Follow(_progress->Flags, _signals.FlagObjects);
  Follow(_progress->Timers, _signals.TimedObjects);
}

// Empties the queue in one go, where play takes one cell per tick, so the map appears in its saved
// state. Opened cells are settled first, so that the records of the objects meet the states these
// cells led to; the second run spreads what the records changed.
void GridBoard::ApplySavedProgress() {
  const auto settle = [this] {
    while (!_pending.empty()) ProcessNext();
  };
  const auto apply = [this](const auto& objects, const auto& records) {
    for (const auto& [key, object] : objects) {
      const auto* const record = records.Find(key);
      if (record && HasBegun(*record)) ApplyProgress(*object);
    }
  };
  for (const Vec2Int cell : _progress->OpenedCells) OpenCell(cell);
  settle();
  apply(_signals.StatObjects, _progress->Stats);
  apply(_signals.FlagObjects, _progress->Flags);
  for (const auto& [key, object] : _signals.TimedObjects) {
    // BindRecords requires the record, and a timed object new to this player may not have one yet.
    _progress->EnsureTimed(key);
    object->BindRecords(_progress->Timers);
  }
  apply(_signals.TimedObjects, _progress->Timers);
  settle();
}

CellState GridBoard::StateOf(const BoardObjectBase& object) const {
  return object.IsDone(*_progress) ? CellState::Done : CellState::Blocked;
}

void GridBoard::ApplyProgress(const BoardObjectBase& object) {
  Cell* const cell = Find(CellOf(object));
  if (!cell) return;
  // A changed state goes through the queue, where ProcessTile also informs the neighbours. If the
  // state stays the same, the record may still have changed, so it is reported directly.
  if (cell->State.SetPrimary(object, StateOf(object))) {
    Enqueue(*cell);
  } else {
    object.Report(cell->Tile->CellPosition.Value(), *_progress, *_changeLog);
  }
}

// Also removes the records of levels that are no longer on the map, and focuses on the level that was opened or played
// last.
void GridBoard::SyncStatRecords() {
  std::vector<std::string> keys;
  for (const auto& [key, object] : _signals.StatObjects) keys.push_back(key);
  // Objects that could not be placed still count as part of the map; without their keys, Sync
  // would drop the progress of their levels.
  for (const auto& record : _unplaced) {
    const auto key = record.Params.find(StatBoardObject::KeyParam);
    if (key != record.Params.end() && key->second) keys.push_back(*key->second);
  }
  _progress->Sync(keys);

  Ref<StatBoardObject> latest;
  DateTime latestTime;
  for (const auto& [key, object] : _signals.StatObjects) {
    const StatRecord& record = _progress->Stats[key];
    // A level opened at 10:00 and played at 12:00 counts as 12:00 and so comes before one opened
    // at 11:00. At equal times the first one found stays.
    const DateTime time = std::max(record.OpenedAt, record.LastAt);
    if (!HasBegun(record) || (latest && time <= latestTime)) continue;
    latest = object;
    latestTime = time;
  }
  if (latest) _signals.Focus.Publish(latest->Position.Value());
}

// --- Cells

void GridBoard::OpenCell(Vec2Int cell) {
  Cell* const found = Find(cell);
  // Cells outside the map are ignored, and a cell is queued only if Open reports a change.
  if (found && found->State.Open()) Enqueue(*found);
}

void GridBoard::MarkCell(Cell& cell) {
  // Stored first so that both calls run. Joined directly by ||, a successful Mark would skip the
  // update of the occupant.
  const bool isMarked = cell.State.Mark();
  if (UpdatePrimaryOccupant(cell) || isMarked) Enqueue(cell);
}

// The first occupant that can affect the cell's state decides it. Returns whether the state has changed.
bool GridBoard::UpdatePrimaryOccupant(Cell& cell) {
  constexpr int Sealing = 1;
  for (const auto& occupant : cell.Tile->Occupants) {
    const auto* const object = dynamic_cast<const BoardObjectBase*>(occupant.Get());
    // With furniture, a chest and a sealing object on one cell, in this order, the furniture is
    // passed over and the chest decides; the third is not looked at.
    if (object && object->HasProgress()) return cell.State.SetPrimary(*object, StateOf(*object));
    if (occupant->GetDefinition()->Category == Sealing) return cell.State.SetPrimary(*occupant, CellState::Sealed);
  }
  return false;
}

void GridBoard::Enqueue(Cell& cell) {
  // A cell that changes several times before its turn is processed once, with its latest state.
  if (std::ranges::find(_pending, &cell) == _pending.end()) _pending.push_back(&cell);
}

void GridBoard::ProcessNext() {
  if (_pending.empty()) return;
  Cell& cell = *_pending.front();
  // Removed before it is processed, so that a change to this same cell during ProcessTile can
  // queue it again.
  _pending.pop_front();
  ProcessTile(cell);
  // The bounds wait until the whole wave of changes is over.
  if (_isReady && _pending.empty()) UpdateBounds();
}

void GridBoard::ProcessTile(Cell& cell) {
  const Vec2Int place = cell.Tile->CellPosition.Value();
  // Occupants of a Near cell are left out, so being next to a blocker does not reveal them.
  // MarkCell takes them into account once an open cell reaches them.
  if (cell.State.GetState() != CellState::Near) UpdatePrimaryOccupant(cell);
  PublishTileEvent(cell, _isReady);

  const CellState state = cell.State.GetState();
  if (state == CellState::Open) {
    // Opening (2, 2) marks (2, 3), (2, 1), (3, 2) and (1, 2), but no diagonal cell. Marked cells
    // do not spread further, so the wave ends there.
    for (const Vec2Int neighbour : GetDirectNeighbours(place)) {
      if (Cell* const found = Find(neighbour)) MarkCell(*found);
    }
  } else if (CellStateStack::IsBlocking(state)) {
    for (const auto& occupant : cell.Tile->Occupants) {
      const auto* const object = dynamic_cast<const BoardObjectBase*>(occupant.Get());
      if (!object || !object->HasProgress()) continue;
      object->OnRevealed(*_progress);
      object->Report(place, *_progress, *_changeLog);
      SpreadFromBlocker(*object, place);
      // Only the first object with progress speaks for the cell, the same one that
      // UpdatePrimaryOccupant chooses.
      break;
    }
  }
  if (state == CellState::Marked) {
    _changeLog->AddMarkedCell(place);
  } else {
    // Runs for every other state, so a cell leaves the log as soon as it is no longer Marked.
    _changeLog->RemoveMarkedCell(place);
  }
}

void GridBoard::SpreadFromBlocker(const BoardObjectBase& object, Vec2Int cell) {
  _signals.Focus.Publish(Vec2(cell));
  // A finished object opens its surroundings, an unfinished one only brings them Near. Unlike an
  // open cell it reaches all eight neighbours: a Done object at (4, 4) also affects (5, 5). Those
  // that change are queued and spread in their turn.
  const CellState spread = Find(cell)->State.GetState() == CellState::Done ? CellState::Open : CellState::Near;
  for (const Vec2Int neighbour : GetNeighbours(cell)) {
    Cell* const found = Find(neighbour);
    if (found && found->State.SetSecondary(object, spread)) Enqueue(*found);
  }
}

void GridBoard::PublishTileEvent(const Cell& cell, bool isAnimated) const {
  const CellState state = cell.State.GetState();
  // A Done cell is published as not animated even during play.
  cell.Tile->TileEvents.Publish({CurrentConfig(), state, isAnimated && state != CellState::Done});
}

// All visible cells, and one more around them.
void GridBoard::UpdateBounds() {
  // The extreme start values let the first visible cell set both corners. If no cell is visible,
  // high.x stays -1 and the old bounds remain.
  Vec2Int low{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()}, high{-1, -1};
  for (const Cell& cell : _cells) {
    if (cell.State.GetState() == CellState::Hidden) continue;
    const Vec2Int place = cell.Tile->CellPosition.Value();
    low = {std::min(low.x, place.x), std::min(low.y, place.y)};
    high = {std::max(high.x, place.x), std::max(high.y, place.y)};
  }
  if (high.x < 0) return;
  // Visible cells from (2, 1) to (4, 3) differ by (2, 2); adding 3 gives 5 by 5 starting at (1,
  // 0). One of the three counts the last cell itself, the other two are the margins.
  const Vec2 size(high - low + Vec2Int{3, 3});
  _bounds->Value.Set({static_cast<float>(low.x - 1), static_cast<float>(low.y - 1), size.x, size.y});
}

}  // namespace board
