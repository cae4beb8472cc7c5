// Binds what a scene needs to show a level, and what its objects ask for. content/levels/view.json has the view.
#pragma once

#include "board/tile_world_view.h"
#include "engine/context/contexts.h"

namespace game {

class LevelInstaller final : public engine::Installer {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("view", &LevelInstaller::_view),
                             engine::Field("rock", &LevelInstaller::_rock));
  }

  void Install(engine::Container& container) override;

 private:
  engine::Ref<board::TileWorldView> _view;
  engine::Ref<board::TileEdgeRenderer> _rock;
};

}  // namespace game
