// Carries out the commands of a level's pause and result windows: continue, try again, double the coins. The first
// levels follow one another and can be retried for free; all others lead back to the map.
#pragma once

#include "flow/requests/result_window_model.h"
#include "flow/time_scale_stack.h"
#include "gameplay/level/level_result.h"

namespace flow {
class AreaContext;
class AreaScreenSignals;
class LevelProgression;
}  // namespace flow

namespace gameplay {

class LevelResultController;

class ResultActions final : public engine::Owner {
 public:
  ResultActions(flow::ResultWindowModel& model, LevelResultHolder& results, LevelResultController& level,
                flow::AreaScreenSignals& screen, flow::AreaContext& areas, flow::LevelProgression& progression,
                flow::TimeScaleStack& time, app::Wallet& wallet, const foundation::AmountDefaults& prices);
  ~ResultActions() { End(); }

 private:
  bool IsFirstLevel() const;
  void Continue();
  void TryAgain();

  flow::ResultWindowModel& _model;
  LevelResultHolder& _results;
  flow::AreaScreenSignals& _screen;
  flow::AreaContext& _areas;
  flow::LevelProgression& _progression;
  app::Wallet& _wallet;
  engine::Scope _pause{*this};
  engine::Scope _leaving{*this};
};

}  // namespace gameplay
