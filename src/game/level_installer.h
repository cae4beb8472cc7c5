// Binds what a scene needs to show a level, and what its objects ask for. Stands on the view:
//
//   {"prefab": "levels/view", "LevelInstaller": {}}
#pragma once

#include "engine/context/contexts.h"

namespace game {

class LevelInstaller final : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
