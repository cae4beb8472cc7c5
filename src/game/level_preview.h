// Shows one of the game's levels, to look at: ./play --scene level_view
#pragma once

#include "app/area_loader.h"
#include "board/tile_world_signals.h"
#include "engine/container/resolver.h"

namespace game {

class LevelPreview final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("level", &LevelPreview::_level)); }

  void Construct(board::TileWorldSignals& level, engine::Named<app::AreaLoader, "Tutorial"> levels) {
    _signals = &level;
    _loader = &*levels;
  }
  void Start() override { Run(ShowAsync()); }

 private:
  engine::Task<> ShowAsync();

  int _level = 0;  // its place in the catalogue
  board::TileWorldSignals* _signals = nullptr;
  app::AreaLoader* _loader = nullptr;
};

}  // namespace game
