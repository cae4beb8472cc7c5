// Binds what a scene needs beside a LevelInstaller in which levels are played, not only shown.
#pragma once

#include "engine/context/contexts.h"

namespace game {

class PlayInstaller final : public engine::Installer {
 public:
  void Install(engine::Container& container) override;
};

}  // namespace game
