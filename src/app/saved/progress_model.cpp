/*
 * Turns a saved ProgressData into observable collections, and turns them back into one with
 * ToRecord. In between, new records are merged with the stored ones, or defaults are added where
 * an id has none. Both constructors call Watch last; it keeps the completed count up to date and
 * passes changes on to Changed. Timers and stats share one routine that moves their times.
 */
#include "app/saved/progress_model.h"

#include <algorithm>
#include <unordered_set>

#include "app/content/content_loader.h"
#include "app/time/network_clock.h"

namespace app {
namespace {

// An existing record is left as it is, so asking for it again notifies nobody.
template <class Record>
const Record& Ensure(engine::ObservableMap<std::string, Record>& records, const std::string& id,
                     Record (*create)(std::string id)) {
  if (!records.Contains(id)) records.Add(id, create(id));
  return records[id];
}

template <class Record>
void Merge(engine::ObservableMap<std::string, Record>& records, const Record& record) {
  // The stored record goes first, so its id is kept, and a stat without a value of its own cannot
  // replace the stored value.
  const Record* stored = records.Find(record.Id);
  records.Set(record.Id, stored ? Record::Merge(*stored, record) : record);
}

// Returns copies, so that callers can replace or remove entries of the map while they loop over
// the result.
template <class Record>
std::vector<Record> ValuesOf(const engine::ObservableMap<std::string, Record>& records) {
  std::vector<Record> values;
  for (const auto& [id, record] : records) values.push_back(record);
  return values;
}

std::vector<engine::Vec2Int> AllCells() {
  std::vector<engine::Vec2Int> cells;
  for (int x = 0; x < ProgressModel::BoardSize; ++x) {
    for (int y = 0; y < ProgressModel::BoardSize; ++y) cells.push_back({x, y});
  }
  return cells;
}

std::vector<engine::Vec2Int> WithoutRepeats(const std::vector<engine::Vec2Int>& cells) {
  std::unordered_set<engine::Vec2Int> known;
  std::vector<engine::Vec2Int> unique;
  for (const auto& cell : cells) {
    // The second part of the result is true only for a cell not seen before, so the first of each
    // stays, in order: (0,0), (1,0), (0,0) becomes (0,0), (1,0).
    if (known.insert(cell).second) unique.push_back(cell);
  }
  return unique;
}

std::string KeyOf(const engine::Ref<ContentLoader>& level) { return level ? level->Key : ""; }

}  // namespace

ProgressModel::ProgressModel(engine::Ref<ContentLoader> level)
    : Level(level), OpenedCells(AllCells()), _levelKey(KeyOf(level)) {
  Watch();
}

ProgressModel::ProgressModel(engine::Ref<ContentLoader> level, const ProgressData& saved)
    : Level(level),
      ProfileKey(saved.ProfileKey),
      OpenedCells(WithoutRepeats(saved.OpenedCells)),
      PendingStat(saved.PendingStat),
      Stars({level ? level->FlagReward : foundation::AmountKind::None, saved.Stars}),
      _levelKey(saved.LevelKey) {
  // Filled before Watch subscribes, so loading does not publish Changed and ask for a save.
  for (const StatRecord& record : saved.Stats) Stats.Set(record.Id, record);
  for (const FlagRecord& record : saved.Flags) Flags.Set(record.Id, record);
  for (const TimedRecord& record : saved.Timers) Timers.Set(record.Id, record);
  Watch();
}

// Removed records are not reported: they disappear with their objects on the map.
void ProgressModel::Watch() {
  const auto tell = [this] { _changed.Publish(); };
  const auto watch = [&](const auto& records) {
    records.Added().Subscribe(*this, tell);
    records.Replaced().Subscribe(*this, tell);
  };
  const auto count = [this] {
    _completedCount.Set(static_cast<int>(
        std::ranges::count_if(Stats, [](const auto& stat) { return stat.second.Status == StatRecord::Completed; })));
  };
  Stats.Added().Subscribe(*this, count);
  Stats.Replaced().Subscribe(*this, count);
  Stats.Removed().Subscribe(*this, count);
  // Called once directly, because the saved stats came in before the subscriptions.
  count();
  watch(Stats);
  watch(Flags);
  watch(Timers);
  OpenedCells.CountChanged().Subscribe(*this, tell);
  PendingStat.Changes().Subscribe(*this, tell);
  Stars.Changes().Subscribe(*this, tell);
}

void ProgressModel::MergeStat(const StatRecord& record) { Merge(Stats, record); }

void ProgressModel::MergeFlag(const FlagRecord& record) {
  const FlagRecord* stored = Flags.Find(record.Id);
  // A repeated flag is left alone and causes no save. If the two differ, the merge gives a set
  // flag in either order.
  if (!stored || stored->IsSet != record.IsSet) Merge(Flags, record);
}

void ProgressModel::MergeTimed(const TimedRecord& record) { Merge(Timers, record); }

void ProgressModel::SetPendingStat(const StatRecord& record) {
  // There is room for one pending stat, so the previous one is merged first; otherwise its
  // progress would be overwritten.
  CommitPendingStat();
  PendingStat.Set(record);
}

void ProgressModel::CommitPendingStat() {
  const std::optional<StatRecord> pending = PendingStat.Value();
  if (!pending) return;
  // Merged before it is cleared, so an observer that calls ToRecord in between finds the stat
  // twice rather than not at all.
  MergeStat(*pending);
  PendingStat.Set(std::nullopt);
}

const StatRecord& ProgressModel::EnsureStat(const std::string& id) {
  return Ensure(Stats, id, &StatRecord::CreateDefault);
}
const FlagRecord& ProgressModel::EnsureFlag(const std::string& id) { return Ensure(Flags, id, &FlagRecord::Create); }
const TimedRecord& ProgressModel::EnsureTimed(const std::string& id) {
  return Ensure(Timers, id, &TimedRecord::Create);
}

void ProgressModel::Sync(const std::vector<std::string>& statIds) {
  // Loops over copies because Remove changes the map. With stats a and b and the ids b and c, a is
  // removed, b stays untouched and c gets a default record.
  for (const StatRecord& record : ValuesOf(Stats)) {
    if (std::ranges::find(statIds, record.Id) == statIds.end()) Stats.Remove(record.Id);
  }
  for (const std::string& id : statIds) EnsureStat(id);
}

void ProgressModel::AddCell(engine::Vec2Int cell) {
  if (!OpenedCells.Contains(cell)) OpenedCells.Add(cell);
}

// Works on copies and puts back only those that differ, so a change that moves no time publishes
// nothing.
template <class F>
void ProgressModel::ChangeTimes(F change) {
  const auto replaceChanged = [](auto& records, const auto& record) {
    if (record != records[record.Id]) records.Set(record.Id, record);
  };
  for (TimedRecord& record : ValuesOf(Timers)) {
    record.StartedAt = change(record.StartedAt);
    replaceChanged(Timers, record);
  }
  for (StatRecord& record : ValuesOf(Stats)) {
    record.ChangeTimes(change);
    replaceChanged(Stats, record);
  }
}

void ProgressModel::ForgetFuture(engine::DateTime now) {
  // With now at 12:00, a time of 12:30 becomes 12:00, and 11:00 stays.
  ChangeTimes([now](engine::DateTime time) { return std::min(time, now); });
}

void ProgressModel::SetRight(const TimeCorrection& correction) {
  ChangeTimes([&correction](engine::DateTime time) { return correction.Apply(time); });
}

ProgressData ProgressModel::ToRecord() const {
  // Filled by position, so the order must follow the fields of ProgressData. The 1 is
  // FormatVersion, which makes the map count as open when it is loaded again.
  return {_levelKey,
          ProfileKey,
          1,
          OpenedCells.Values(),
          ValuesOf(Stats),
          ValuesOf(Flags),
          ValuesOf(Timers),
          PendingStat.Value(),
          Stars.Value().Amount};
}

}  // namespace app
