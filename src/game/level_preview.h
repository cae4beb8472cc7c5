// Shows one of the game's levels, to look at: ./play --scene level_view. A tap digs, or blasts what is too hard.
#pragma once

#include "app/saved/area_loader.h"
#include "board/tile_world_view.h"
#include "engine/container/resolver.h"

namespace game {

class LevelPreview final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("level", &LevelPreview::_level)); }

  void Construct(board::TileWorldView& view, engine::Named<app::AreaLoader, "Tutorial"> levels);
  void Start() override { Run(ShowAsync()); }

 private:
  engine::Task<> ShowAsync();
  void Dig(engine::Vec2Int cell);

  int _level = 0;  // its place in the catalogue
  board::TileWorldView* _view = nullptr;
  app::AreaLoader* _loader = nullptr;
};

}  // namespace game
