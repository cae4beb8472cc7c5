// Binds what a scene needs to show a level, and the dependencies of the level's objects.
#pragma once

#include "game/scene_installers.h"

namespace game {

class LevelInstaller : public SceneInstallerBase {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
