// The cells of the map that screens put markers on: those that can be opened, and those with an object that has
// progress.
//
//   log.MarkedCells.Added().Subscribe(*this, [this](int, const MarkedCellEntry& entry) { ShowPrice(entry); });
//
// Only the board writes it. A changed entry is removed and added again at the end.
#pragma once

#include "app/saved/progress_records.h"
#include "engine/streams/observable_list.h"
#include "foundation/amounts/amount_defaults.h"

namespace board {

struct MarkedCellEntry {
  engine::Vec2Int Cell;
  foundation::AmountPair Stamp;  // the price of opening it
};

struct StatCellEntry {
  engine::Vec2Int Cell;
  bool IsComplete = false;
  bool Flag = false;  // everything in the level was found
  int Value = 0;

  bool operator==(const StatCellEntry&) const = default;
};

struct FlagCellEntry {
  engine::Vec2Int Cell;
  int Value = 0;  // what it pays
  bool Flag = false;

  // A different payment alone does not count as a change.
  bool operator==(const FlagCellEntry& other) const { return Cell == other.Cell && Flag == other.Flag; }
};

struct TimedCellEntry {
  engine::Vec2Int Cell;
  int Kind = app::TimedRecord::Created;
  engine::DateTime EndTime;

  bool operator==(const TimedCellEntry&) const = default;
};

class BoardChangeLog {
 public:
  explicit BoardChangeLog(const foundation::AmountDefaults& prices) : _prices(prices) {}

  engine::ObservableList<MarkedCellEntry> MarkedCells;
  engine::ObservableList<StatCellEntry> StatCells;
  engine::ObservableList<FlagCellEntry> FlagCells;
  engine::ObservableList<TimedCellEntry> TimedCells;

  void Clear();
  void AddMarkedCell(engine::Vec2Int cell);
  void RemoveMarkedCell(engine::Vec2Int cell);
  void SetStatCell(engine::Vec2Int cell, const app::StatRecord& record);
  void SetFlagCell(engine::Vec2Int cell, const app::FlagRecord& record, int value);
  void SetTimedCell(engine::Vec2Int cell, const app::TimedRecord& record);

 private:
  const foundation::AmountDefaults& _prices;
};

}  // namespace board
