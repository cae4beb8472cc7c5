// Runs a level from loading to its result: loads its looks, has the view show it, and once the character has left it or
// is beaten, counts the stars, pays out what was collected and records the result on the map.
//
//   screen.ShowArea.Execute(area);                              // starts it, or starts it over
//   results.Result.Subscribe(*this, [this](const LevelResult& result) { ... });
#pragma once

#include <vector>

#include "app/saved/progress_records.h"
#include "board/tile_world_signals.h"
#include "engine/streams/task.h"
#include "gameplay/character_context.h"
#include "gameplay/level/level_result.h"

namespace app {
class ProgressService;
class Wallet;
}  // namespace app
namespace flow {
class AreaScreenSignals;
}

namespace gameplay {

class LevelResultController final : public engine::Owner {
 public:
  using Area = std::shared_ptr<app::CellArea>;

  LevelResultController(flow::AreaScreenSignals& screen, board::TileWorldSignals& view,
                        board::LevelObjectStates& states, LevelResultHolder& results, CharacterContext& character,
                        app::Wallet& wallet, app::ProgressService& progress);
  ~LevelResultController() { End(); }

  // A video that doubles the coins of the level just won.
  const engine::ReadOnlyProperty<bool>& CanDoubleReward() const { return _offerOpen; }
  void OfferDoubleReward();

 private:
  engine::Task<> ShowAsync(engine::Scope& loading, Area area);
  void Finish(LevelOutcome kind);
  LevelResult ComputeResult(LevelOutcome kind) const;
  app::StatRecord SavedStat() const;  // of the current level
  void Save(const app::CellArea& area, const LevelResult& result);

  flow::AreaScreenSignals& _screen;
  board::TileWorldSignals& _view;
  board::LevelObjectStates& _states;
  LevelResultHolder& _results;
  app::Wallet& _wallet;
  app::ProgressService& _progress;

  engine::Property<bool> _offerOpen;
  foundation::AmountPair _coins;                             // the reward for a video
  std::vector<engine::Ref<app::TileContentLibrary>> _looks;  // those it has loaded
  engine::Scope _loading{*this};
};

}  // namespace gameplay
