/*
 * Leads through the first levels by one stored number: a subscription to LevelIndex runs
 * ShowLevelAsync, so Advance only has to raise the index for the next level to appear. A level is
 * handed over through AreaContext and a signal for the tutorial scene, or published in place if
 * that scene is already active. An index past the end of the list marks the player as finished and
 * leads to the start map.
 */
#include "flow/steps/level_progression.h"

#include "app/saved/player_flags.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/scenes/scene_loader.h"
#include "flow/shutters/window_stack.h"
#include "services/analytics.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

LevelProgression::LevelProgression(foundation::ThreeValueModel& app, app::PlayerFlags& player, AreaContext& areas,
                                   WindowStack& windows, Named<app::AreaLoader, "Tutorial"> levels,
                                   Named<app::AreaLoader, "Production"> maps)
    : _app(app), _player(player), _areas(areas), _windows(windows), _levels(levels), _maps(maps) {}

bool LevelProgression::TryStart() {
  if (_player.Finished.Value()) return false;
  services::TutorialStartedEvent().Send();
  // Without this, a second start would leave two subscriptions, and each index would be shown
  // twice.
  _following.Clear();
  // The subscription also delivers the current index at once, which shows the level that the
  // player had reached.
  _player.LevelIndex.Subscribe(_following, [this](int index) { Run(ShowLevelAsync(index)); });
  return true;
}

void LevelProgression::Advance() { _player.LevelIndex.Set(_player.LevelIndex.Value() + 1); }

void LevelProgression::KeepWin() { _player.KeepWin(); }

void LevelProgression::Reset() {
  // Ends the subscription before the index returns to 0, which would otherwise show a level from
  // here; the loading scene calls TryStart again.
  _following.Clear();
  _player.Finished.Set(false);
  _player.LevelIndex.Set(0);
  _app.Reference.Value()->RaiseSignal(SceneId::Loading);
}

Task<> LevelProgression::ShowLevelAsync(int index) {
  if (index > 0) services::TutorialStepEvent(index).Send();
  const auto levels = co_await _levels.ListAreas();
  // An empty list finishes at once, as 0 >= 0.
  if (index >= static_cast<int>(levels.size())) {
    co_await FinishAsync();
    co_return;
  }
  const auto level = co_await _levels.LoadArea(levels.at(static_cast<std::size_t>(index)).Id, true);
  if (!level) {
    Advance();  // a missing level must not block the player
  } else if (_app.ActiveScene.Value() == SceneId::Tutorial) {
    co_await ReplaceLevelAsync(level);
  } else {
    _areas.Loader = &_levels;
    _areas.Code = SceneId::Tutorial;
    // Set before the signal, because the step of the next scene shows what is pending.
    _areas.PendingArea = level;
    _app.Reference.Value()->RaiseSignal(SceneId::Tutorial);
  }
}

Task<> LevelProgression::ReplaceLevelAsync(std::shared_ptr<app::CellArea> level) {
  // The swap waits until the shutter has moved, so that it isn't seen; the shutter is released
  // only after the wait for readiness below.
  const auto shutter = co_await _windows.AwaitLayerStateAsync(1);
  _areas.AreaStream.Publish(level);
  co_await IsReadyInTime(*this, _app.Reference.Value());
  co_await _windows.AwaitStateAsync(shutter);
}

Task<> LevelProgression::FinishAsync() {
  _following.Clear();
  _player.Finished.Set(true);
  _areas.Code = SceneId::Menu;
  co_await _areas.LoadStartAreaAsync(_maps);
  _app.Reference.Value()->RaiseSignal(SceneId::Map);
  services::TutorialCompletedEvent().Send();
}

}  // namespace flow
