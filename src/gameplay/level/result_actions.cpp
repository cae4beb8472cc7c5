/*
 * Connects the result window's model with the level: results and offers flow into the model, and
 * its commands flow out to the wallet, the progression and the screen. Time is stopped through two
 * scopes: _pause lasts while the window is open, _leaving from a command given in mid-level until
 * the result changes.
 */
#include "gameplay/level/result_actions.h"

#include "flow/area_context.h"
#include "flow/screen_signals.h"
#include "flow/steps/level_progression.h"
#include "foundation/amounts/amount_defaults.h"
#include "gameplay/level/level_result_controller.h"

namespace gameplay {

using foundation::AmountKind;
using foundation::AmountPair;

ResultActions::ResultActions(flow::ResultWindowModel& model, LevelResultHolder& results, LevelResultController& level,
                             flow::AreaScreenSignals& screen, flow::AreaContext& areas,
                             flow::LevelProgression& progression, flow::TimeScaleStack& time, app::Wallet& wallet,
                             const foundation::AmountDefaults& prices)
    : _model(model), _results(results), _screen(screen), _areas(areas), _progression(progression), _wallet(wallet) {
  // Worked out once, here, so the area context must already hold the scene and the area.
  model.Price.Set(IsFirstLevel() || areas.IsTrial() ? AmountPair{AmountKind::Energy, 0} : prices.RetryArea);
  model.CanLeave.Set(!IsFirstLevel());
  model.Area.Follow(*this, results.Area);
  model.BonusAvailability.Follow(*this, level.CanDoubleReward());

  results.Result.Changes().Subscribe(*this, [this](const LevelResult& result) {
    // A changed result ends the stop that leaving began; without this, a new attempt would stay
    // frozen.
    _leaving.Clear();
    if (result.HasEnded()) _model.IsOpen.Set(false);  // in case of a pause at the last moment
    if (IsFirstLevel() && result.Kind == LevelOutcome::Won) _progression.KeepWin();
  });
  // Leaving or retrying during a pause closes the shutter; the character must not be beaten in the meantime.
  const auto leave = [this, &time] {
    if (!_results.Result.Value().HasEnded()) time.Push(_leaving, 0);
  };
  model.ContinueCommand.Subscribe(*this, [this, leave] {
    leave();
    Continue();
  });
  model.PayCommand.Subscribe(*this, [this, leave] {
    // Pays before anything else: a refused payment must not stop time, since no new level would
    // come to release it.
    if (!_wallet.AddAmount(-_model.Price.Value())) return;
    leave();
    TryAgain();
  });
  model.BonusCommand.Subscribe(*this, [&level] { level.OfferDoubleReward(); });
  model.IsOpen.Subscribe(*this, [this, &time](bool isOpen) {
    // Cleared first in either case, so that at most one stop is held for the pause.
    _pause.Clear();
    if (isOpen) time.Push(_pause, 0);
  });
}

bool ResultActions::IsFirstLevel() const { return _areas.Code == foundation::SceneId::Tutorial; }

void ResultActions::Continue() {
  if (!IsFirstLevel()) {
    _screen.Restart.Execute();
  } else if (_results.Result.Value().Kind == LevelOutcome::Won) {
    _progression.Advance();
  } else {
    TryAgain();
  }
}

void ResultActions::TryAgain() { Run(_progression.ReplaceLevelAsync(_areas.PendingArea)); }

}  // namespace gameplay
