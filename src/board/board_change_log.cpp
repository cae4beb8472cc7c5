/*
 * Keeps the lists that screens follow. The three Set methods share ReplaceOrAppend, which does
 * nothing if an equal entry is there, so subscribers hear of real changes only.
 */
#include "board/board_change_log.h"

namespace board {

using engine::ObservableList;
using engine::Vec2Int;

namespace {

template <class Entry>
void ReplaceOrAppend(ObservableList<Entry>& entries, const Entry& entry) {
  for (int i = entries.Count() - 1; i >= 0; --i) {
    if (entries[i].Cell != entry.Cell) continue;
    // Flag entries compare without the payment, so the list keeps the old payment here.
    if (entries[i] == entry) return;
    entries.RemoveAt(i);
    break;
  }
  entries.Add(entry);
}

}  // namespace

void BoardChangeLog::Clear() {
  MarkedCells.Clear();
  StatCells.Clear();
  FlagCells.Clear();
  TimedCells.Clear();
}

void BoardChangeLog::AddMarkedCell(Vec2Int cell) { MarkedCells.Add({cell, _prices.OpenCell}); }

void BoardChangeLog::RemoveMarkedCell(Vec2Int cell) {
  // Runs backwards, as RemoveAt() moves the later entries; a cell marked twice loses both entries.
  for (int i = MarkedCells.Count() - 1; i >= 0; --i) {
    if (MarkedCells[i].Cell == cell) MarkedCells.RemoveAt(i);
  }
}

void BoardChangeLog::SetStatCell(Vec2Int cell, const app::StatRecord& record) {
  ReplaceOrAppend(StatCells, {cell, record.IsCompleted(), record.Option, record.Value});
}

void BoardChangeLog::SetFlagCell(Vec2Int cell, const app::FlagRecord& record, int value) {
  ReplaceOrAppend(FlagCells, {cell, value, record.IsSet});
}

void BoardChangeLog::SetTimedCell(Vec2Int cell, const app::TimedRecord& record) {
  ReplaceOrAppend(TimedCells, {cell, record.Kind, record.GetEndTime()});
}

}  // namespace board
