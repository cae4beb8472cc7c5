// Two things that the device stores about the player besides the saved files: which of the first levels comes next, and
// whether all of them are done.
#pragma once

#include "engine/streams/property.h"

namespace app {

class PlayerFlags : public engine::Owner {
 public:
  PlayerFlags();  // reads both, and saves each change
  ~PlayerFlags() { End(); }

  // Called when the current level is won. The next start begins with the one after it, even if the player quits first.
  void KeepWin();

  engine::Property<int> LevelIndex;
  engine::Property<bool> Finished;
  const engine::ReadOnlyProperty<bool>& HasSelection() const { return _hasSelection; }  // past the first level

 private:
  engine::Held<bool> _hasSelection;
};

}  // namespace app
