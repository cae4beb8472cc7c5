// The progress on the current map. LevelStateHolder loads and saves it; the rest of the game reads and writes its
// records through ProgressService.
//
//   levels.Start(map, loader.Key());
//   progress.MergeStat(StatRecord::CreateStarted(area.GetId()));
#pragma once

#include <memory>

#include "app/saved/progress_model.h"
#include "engine/base/saved_state.h"

namespace app {

class ProgressDataStore;

class LevelStateHolder : public engine::Owner {
 public:
  explicit LevelStateHolder(ProgressDataStore& store);
  ~LevelStateHolder() { End(); }

  // Null before the first map.
  const engine::ReadOnlyProperty<std::shared_ptr<ProgressModel>>& Current() const { return _current; }

  // `profileKey` names the loader of the map. Does nothing if this map is already being played.
  void Start(engine::Ref<ContentLoader> level, const std::string& profileKey);
  // For the editor: everything open, nothing saved.
  void Restore(engine::Ref<ContentLoader> level);
  // Deletes the progress on all maps of a profile, by default the current one, and restarts the current map if it
  // belongs to that profile. It begins again with a copy of the progress in the profile `from`, if there is one.
  void ResetAll(std::string profileKey = {}, const std::string& from = {});

 private:
  void Load(engine::Ref<ContentLoader> level, const std::string& profileKey);
  void Replace(std::shared_ptr<ProgressModel> model);
  void Keep();  // passes changes to the store

  ProgressDataStore& _store;
  engine::Property<std::shared_ptr<ProgressModel>> _current;
  engine::Scope _watching{*this};
  engine::SavedState::Part _saving{2, [this](auto&) { Keep(); }};
};

// Without a map, writing does nothing and reading returns new records.
class ProgressService {
 public:
  explicit ProgressService(LevelStateHolder& levels) : _levels(levels) {}

  void MergeStat(const StatRecord& record);
  void MergeFlag(const FlagRecord& record);
  void MergeTimed(const TimedRecord& record);
  void SetPendingStat(const StatRecord& record);
  void CommitPendingStat();

  // The stored record, or a new one that is not stored.
  StatRecord GetStat(const std::string& id) const;
  FlagRecord GetFlag(const std::string& id) const;
  TimedRecord GetTimed(const std::string& id) const;  // throws an ArgumentError for an empty id

 private:
  ProgressModel* Model() const { return _levels.Current().Value().get(); }

  LevelStateHolder& _levels;
};

}  // namespace app
