#include "app/saved/player_flags.h"

#include "app/saved/progress_data_store.h"
#include "engine/base/maths.h"
#include "engine/base/preferences.h"

namespace app {

using engine::Preferences;

namespace {

constexpr const char* LevelIndexKey = "level index";
constexpr const char* FinishedKey = "levels finished";

// Saved progress on the map means that the first levels are done, even if the preferences are lost.
bool IsFinished() {
  const bool isKnown = Preferences::Has(FinishedKey);
  return isKnown ? Preferences::GetInt(FinishedKey) > 0 : ProgressDataStore::HasFiles("Production");
}

}  // namespace

PlayerFlags::PlayerFlags()
    : LevelIndex(engine::Max(Preferences::GetInt(LevelIndexKey), 0)),
      Finished(IsFinished()),
      _hasSelection(*this, LevelIndex.Select([](int index) { return index > 0; })) {
  LevelIndex.Changes().Subscribe(*this, [](int index) { Preferences::Set(LevelIndexKey, index); });
  Finished.Changes().Subscribe(*this, [](bool isFinished) { Preferences::Set(FinishedKey, isFinished ? 1 : 0); });
}

void PlayerFlags::KeepWin() { Preferences::Set(LevelIndexKey, LevelIndex.Value() + 1); }

}  // namespace app
