// The first map, to try out without prices: a tap opens a cell, and finishes whatever stands on it. Nothing is saved
// for long: each time it begins anew. ./play --scene map_view
#pragma once

#include "app/saved/area_loader.h"
#include "app/saved/progress_service.h"
#include "board/board_signals.h"
#include "engine/container/resolver.h"

namespace game {

class MapPreview final : public engine::Component {
 public:
  void Construct(board::BoardSignals& board, app::LevelStateHolder& progress,
                 engine::Named<app::AreaLoader, "Production"> maps);
  void Start() override { Run(ShowAsync()); }

 private:
  engine::Task<> ShowAsync();
  void OnTap(const board::TileModel& tile);

  board::BoardSignals* _board = nullptr;
  app::LevelStateHolder* _progress = nullptr;
  app::AreaLoader* _maps = nullptr;
};

}  // namespace game
