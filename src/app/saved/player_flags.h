// Two things that the device remembers about the player besides the saved files: which of the first levels comes next,
// and whether all of them are done.
#pragma once

#include "engine/streams/property.h"

namespace app {

class PlayerFlags : public engine::Owner {
 public:
  PlayerFlags();  // reads both, and keeps each change
  ~PlayerFlags() { End(); }

  // The present level is won. The next start begins with the one after it, also when the player never gets there now.
  void KeepWin();

  engine::Property<int> LevelIndex;
  engine::Property<bool> Finished;
  const engine::ReadOnlyProperty<bool>& HasSelection() const { return _hasSelection; }  // beyond the first level

 private:
  engine::Held<bool> _hasSelection;
};

}  // namespace app
