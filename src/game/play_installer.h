// Binds what a scene needs to play levels.
#pragma once

#include "game/level_installer.h"

namespace game {

class SceneInstallerB final : public LevelInstaller {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
