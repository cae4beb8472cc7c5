/*
 * Holds one ProgressModel as the current one and gives the rest of the game access to its records.
 * Start goes through Load, which reads the store and subscribes to the model's changes; a change
 * marks _saving, and Keep later hands the record back to the store. _current is set only in
 * Replace, which first keeps the unsaved changes of the old model. A model from Restore gets no
 * such subscription, so its changes never reach the store.
 */
#include "app/saved/progress_service.h"

#include "app/content/content_loader.h"
#include "app/saved/progress_data_store.h"
#include "app/time/network_clock.h"
#include "engine/base/errors.h"
#include "engine/streams/timer.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

LevelStateHolder::LevelStateHolder(ProgressDataStore& store) : _store(store) {
  // Load skips this step while the network clock is not ready, so it is tried again every second.
  engine::Interval(engine::RealSeconds(1)).Subscribe(*this, [this] {
    const auto& model = _current.Value();
    if (model && NetworkClock::IsTimeReady()) model->ForgetFuture(foundation::TimeShortcut::Now());
  });
  NetworkClock::Corrections().Subscribe(*this, [this](const TimeCorrection& correction) {
    if (const auto& model = _current.Value()) model->SetRight(correction);
  });
}

void LevelStateHolder::Keep() {
  const ProgressModel& model = *_current.Value();
  _store.Put(model.ProfileKey, model.ToRecord());
}

void LevelStateHolder::Start(engine::Ref<ContentLoader> level, const std::string& profileKey) {
  const auto& model = _current.Value();
  if (!model || !(model->Level == level) || model->ProfileKey != profileKey) Load(level, profileKey);
}

void LevelStateHolder::Load(engine::Ref<ContentLoader> level, const std::string& profileKey) {
  const auto model = std::make_shared<ProgressModel>(level, _store.Get(profileKey, level->Key));
  Replace(model);
  // Has to follow Replace, which clears _watching: the other way round, the new model would lose
  // its subscription and its changes would not be saved.
  model->Changed().Subscribe(_watching, [this] { _saving.Touch(); });
  // This must be saved, too, or chests would start over in each run.
  if (NetworkClock::IsTimeReady()) model->ForgetFuture(foundation::TimeShortcut::Now());
}

void LevelStateHolder::Restore(engine::Ref<ContentLoader> level) { Replace(std::make_shared<ProgressModel>(level)); }

void LevelStateHolder::Replace(std::shared_ptr<ProgressModel> model) {
  // Keep reads _current, so this must happen before the new model is set, or the old one's changes
  // would be lost.
  if (_saving.HasChanged()) Keep();
  _saving.Forget();
  _watching.Clear();
  _current.Set(std::move(model));
}

void LevelStateHolder::ResetAll(std::string profileKey, const std::string& from) {
  const std::shared_ptr<ProgressModel> model = _current.Value();
  if (profileKey.empty() && model) profileKey = model->ProfileKey;
  if (profileKey.empty()) return;
  const bool isPlayed = model && model->ProfileKey == profileKey;
  if (isPlayed) _saving.Forget();  // or it would write the deleted data back
  _store.DeleteAll(profileKey);
  if (!from.empty()) _store.CopyAll(from, profileKey);
  // Comes last because Load reads the store again and has to find the copied progress there.
  if (isPlayed) Load(model->Level, profileKey);
}

void ProgressService::MergeStat(const StatRecord& record) {
  if (ProgressModel* model = Model()) model->MergeStat(record);
}
void ProgressService::MergeFlag(const FlagRecord& record) {
  if (ProgressModel* model = Model()) model->MergeFlag(record);
}
void ProgressService::MergeTimed(const TimedRecord& record) {
  if (ProgressModel* model = Model()) model->MergeTimed(record);
}
void ProgressService::SetPendingStat(const StatRecord& record) {
  if (ProgressModel* model = Model()) model->SetPendingStat(record);
}
void ProgressService::CommitPendingStat() {
  if (ProgressModel* model = Model()) model->CommitPendingStat();
}

// Returns a copy: changing it leaves the model as it is until the record is passed to MergeStat.
StatRecord ProgressService::GetStat(const std::string& id) const {
  const StatRecord* stored = Model() ? Model()->Stats.Find(id) : nullptr;
  return stored ? *stored : StatRecord::CreateFresh(id);
}
FlagRecord ProgressService::GetFlag(const std::string& id) const {
  const FlagRecord* stored = Model() ? Model()->Flags.Find(id) : nullptr;
  return stored ? *stored : FlagRecord::Create(id);
}
TimedRecord ProgressService::GetTimed(const std::string& id) const {
  // Checked before looking for a model, so an empty id throws even without a map.
  if (id.empty()) throw engine::ArgumentError("timed record: an empty id");
  const TimedRecord* stored = Model() ? Model()->Timers.Find(id) : nullptr;
  return stored ? *stored : TimedRecord::Create(id);
}

}  // namespace app
