#include "app/saved/player_flags.h"

#include "engine/base/preferences.h"

namespace app {

using engine::Preferences;

namespace {
constexpr const char* LevelIndexKey = "level index";
constexpr const char* FinishedKey = "levels finished";
}  // namespace

PlayerFlags::PlayerFlags()
    : LevelIndex(Preferences::GetInt(LevelIndexKey)),
      Finished(Preferences::GetInt(FinishedKey) > 0),
      _hasSelection(*this, LevelIndex.Select([](int index) { return index > 0; })) {
  LevelIndex.Changes().Subscribe(*this, [](int index) { Preferences::Set(LevelIndexKey, index); });
  Finished.Changes().Subscribe(*this, [](bool isFinished) { Preferences::Set(FinishedKey, isFinished ? 1 : 0); });
}

}  // namespace app
