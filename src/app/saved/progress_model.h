// The player's progress on one map while it is being played. Anything may observe it; records change by merging.
//
//   progress.MergeFlag(FlagRecord::CreateSet(lamp.Id()));
//   progress.Stats.Replaced().Subscribe(*this, [this](const auto& id, const auto& old, const auto& now) { ... });
#pragma once

#include "app/saved/progress_records.h"
#include "engine/objects/object.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/observable_map.h"
#include "engine/streams/property.h"
#include "foundation/amounts/amounts.h"

namespace app {

class ContentLoader;
struct TimeCorrection;

class ProgressModel : public engine::Owner {
 public:
  static constexpr int BoardSize = 50;

  // For the editor: all cells of the largest board are open.
  explicit ProgressModel(engine::Ref<ContentLoader> level);
  ProgressModel(engine::Ref<ContentLoader> level, const ProgressData& saved);
  ~ProgressModel() { End(); }

  const engine::Ref<ContentLoader> Level;  // the map
  const std::string ProfileKey;  // where the map comes from: each source has its own progress; empty in the editor

  engine::ObservableList<engine::Vec2Int> OpenedCells;
  engine::ObservableMap<std::string, StatRecord> Stats;
  engine::ObservableMap<std::string, FlagRecord> Flags;
  engine::ObservableMap<std::string, TimedRecord> Timers;
  engine::Property<std::optional<StatRecord>> PendingStat;  // of the level that was just played, shown later
  const engine::ReadOnlyProperty<int>& CompletedCount() const { return _completedCount; }

  // A map that a player has built pays only into this amount, whatever its kind.
  bool IsOfPlayer() const { return ProfileKey == "Local" || ProfileKey.starts_with("Shared"); }
  engine::Property<foundation::AmountTriple> Stars;

  void MergeStat(const StatRecord& record);
  void MergeFlag(const FlagRecord& record);
  void MergeTimed(const TimedRecord& record);
  void SetPendingStat(const StatRecord& record);  // commits the previous one
  void CommitPendingStat();

  // These add a record if there is none.
  const StatRecord& EnsureStat(const std::string& id);
  const FlagRecord& EnsureFlag(const std::string& id);
  const TimedRecord& EnsureTimed(const std::string& id);

  void RemoveStat(const std::string& id) { Stats.Remove(id); }
  void Sync(const std::vector<std::string>& statIds);  // exactly these have a record afterwards
  void AddCell(engine::Vec2Int cell);
  void ForgetFuture(engine::DateTime now);          // see Wallet
  void SetRight(const TimeCorrection& correction);  // see Wallet

  // Published after each change that must be saved.
  const engine::Stream<engine::Unit>& Changed() const { return _changed; }
  ProgressData ToRecord() const;

 private:
  void Watch();
  template <class F>
  void ChangeTimes(F change);  // of everything that has started

  const std::string _levelKey;  // needed even after the map has been unloaded
  engine::Subject<engine::Unit> _changed;
  engine::Property<int> _completedCount;
};

}  // namespace app
