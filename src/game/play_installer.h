// Binds what a scene needs in which levels are played.
#pragma once

#include "game/level_installer.h"

namespace game {

class SceneInstallerB final : public LevelInstaller {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
