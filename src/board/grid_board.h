// The map: a grid of cells that the player opens one after the other. An open cell marks its neighbours, which can then
// be opened. Objects there are revealed; they keep the cells around them closed until they are done.
//
// The saved progress says what is open and done, and the board follows it: add a cell to ProgressModel::OpenedCells,
// and the change spreads over the board, one cell every 0.05 s.
//
//   container.Bind<GridBoard>().From(*_board);
//   container.Bind<BoardSignals>().From([](GridBoard& board) -> BoardSignals& { return board.Signals(); });
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <vector>

#include "app/saved/progress_service.h"
#include "board/board_signals.h"
#include "foundation/models/rect_model.h"
#include "ui/gestures/pointer_events.h"
#include "world/placing/entity_spawner.h"

namespace board {

class GridBoard final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using G = GridBoard;
    return engine::FieldList(Field("tile", &G::_tilePrefab), Field("tiles", &G::_tileParent),
                             Field("objects", &G::_objectParent));
  }

  // Sets `bounds` to the rectangle of visible cells.
  void Construct(BoardChangeLog& changeLog, foundation::RectModel& bounds, app::LevelStateHolder& progress,
                 ui::ObjectPointerEvents& pointer, world::EntitySpawner& spawner);

  BoardSignals& Signals() { return _signals; }
  engine::Ref<app::ContentLoader> CurrentConfig() const;  // of the map; absent before the first one

  bool IsAtRest() const { return _isReady && _pending.empty(); }  // no cell is changing, so taps count
  bool IsInside(engine::Vec2Int cell) const;
  std::shared_ptr<TileModel> GetTile(engine::Vec2Int cell) const;  // null outside the map

  // Clockwise, starting with the side `first`. Some may lie outside the map.
  static std::array<engine::Vec2Int, 8> GetNeighbours(engine::Vec2Int cell, engine::Vec2Int first = {0, 1});
  static std::array<engine::Vec2Int, 4> GetDirectNeighbours(engine::Vec2Int cell);

  // Absent if the map has no such kind of object; its record is kept for the next save.
  engine::Ref<world::WorldEntity> PlaceSavedObject(const app::PlacedObjectRecord& record);
  void RegisterObject(world::WorldEntity& object);
  void ReleaseObject(world::WorldEntity& object);
  std::shared_ptr<app::AreaEntry> CreateSnapshot() const;  // throws if there is no map

 private:
  struct Cell {
    std::shared_ptr<TileModel> Tile;
    foundation::CellStateStack State;
  };

  // --- Building: the new map replaces the old one.
  void TearDown();
  engine::Task<> BuildAsync(engine::Scope& build, std::shared_ptr<app::AreaEntry> area);
  void BuildTiles(engine::Vec2Int size);
  void Unregister(world::WorldEntity& object);
  std::shared_ptr<TileModel> FindTouched(engine::Vec2 position) const;
  void OnTap(engine::Vec2 position);

  // --- Progress
  void BindProgress();
  template <class Record, class T>
  void Follow(const engine::ObservableMap<std::string, Record>& records, const BoardSignals::ByKey<T>& objects);
  void ApplySavedProgress();
  foundation::CellState StateOf(const BoardObjectBase& object) const;
  void ApplyProgress(const BoardObjectBase& object);
  void SyncStatRecords();

  // --- Cells
  Cell* Find(engine::Vec2Int cell);  // null outside the map
  static engine::Vec2Int CellOf(const world::WorldEntity& object);
  void OpenCell(engine::Vec2Int cell);
  void MarkCell(Cell& cell);
  bool UpdatePrimaryOccupant(Cell& cell);
  void Enqueue(Cell& cell);
  void ProcessNext();
  void ProcessTile(Cell& cell);
  void SpreadFromBlocker(const BoardObjectBase& object, engine::Vec2Int cell);
  void PublishTileEvent(const Cell& cell, bool isAnimated) const;
  void UpdateBounds();

  engine::Ref<engine::GameObject> _tilePrefab;
  engine::Ref<engine::Transform> _tileParent, _objectParent;

  BoardSignals _signals;
  BoardChangeLog* _changeLog = nullptr;
  foundation::RectModel* _bounds = nullptr;
  world::EntitySpawner* _spawner = nullptr;

  engine::Scope _build{*this};  // everything that ends with the current map
  std::shared_ptr<app::AreaEntry> _area;
  std::shared_ptr<app::ProgressModel> _progress;
  engine::Vec2Int _size;
  std::vector<Cell> _cells;                        // row by row
  std::vector<app::PlacedObjectRecord> _unplaced;  // of kinds unknown to this map; kept for the next save
  std::deque<Cell*> _pending;                      // cells that have changed, without duplicates
  bool _isReady = false;
};

}  // namespace board
