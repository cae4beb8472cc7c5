// Bind what the scenes of the editors need besides a level or a map:
//
//   {"prefab": "levels/view", "LevelInstaller": {}, "LevelEditorInstaller": {}}
#pragma once

#include "engine/context/contexts.h"

namespace game {

class LevelEditorInstaller final : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

class MapEditorInstaller final : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
