// Bind what the editor scenes need: A for levels, C for maps.
#pragma once

#include "game/level_installer.h"
#include "game/map_installer.h"

namespace game {

class SceneInstallerA final : public LevelInstaller {
 public:
  void Install(engine::Container& container) override;
};

class SceneInstallerC final : public SceneInstallerD {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
