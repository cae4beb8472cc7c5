// Binds what a scene needs to show a level, and what its objects ask for.
#pragma once

#include "game/scene_installers.h"

namespace game {

class LevelInstaller : public SceneInstallerBase {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
