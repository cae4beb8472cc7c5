/*
 * Runs the whole start as one task: it reports the step ready, waits until the program has left
 * its starting phase, fills the bar, downloads the content, and goes on to the first levels or the
 * start map. A failed download is repeated after a pause until it succeeds, so the player doesn't
 * get past this scene without the content.
 */
#include "flow/steps/loading_step.h"

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/steps/level_progression.h"
#include "foundation/models/three_value_model.h"

namespace flow {

using namespace engine;
using namespace foundation;

REGISTER_COMPONENT(LoadingStep);

// The share of the bar that fills by itself, so that it visibly moves.
static constexpr float WarmUpShare = 0.3f;
static constexpr float WarmUpSeconds = 0.8f;

void LoadingStep::Construct(ThreeValueModel& app, LevelProgression& levels, AreaContext& areas,
                            Named<app::AreaLoader, "Production"> maps) {
  _app = &app;
  _levels = &levels;
  _areas = &areas;
  _maps = &*maps;
  Run(LoadAsync());
}

Task<> LoadingStep::LoadAsync() {
  co_await Frames(1);
  // Comes before the slow part, so that the scene can be shown while the bar fills.
  Model().StepsReady.Set(true);
  co_await _app->Phase.Where([](AppPhase phase) { return phase > AppPhase::Starting; }).Take(1);
  // Until this subscription the fill keeps the size it had in the scene.
  _progress.Subscribe(*this, [this](float progress) { ShowProgress(progress); });
  co_await PrepareAsync();
  // When this is true, the progression leads on by itself, and a signal for the map would compete
  // with it.
  if (_levels->TryStart()) co_return;
  co_await _areas->LoadStartAreaAsync(*_maps);
  Model().RaiseSignal(SceneId::Map);
}

Task<> LoadingStep::PrepareAsync() {
  for (float elapsed = 0; elapsed < WarmUpSeconds;) {
    elapsed += Clock::GameDelta();
    // Halfway, at 0.4 of 0.8 seconds, this gives 0.15.
    _progress.Set(Lerp(0, WarmUpShare, elapsed / WarmUpSeconds));
    co_await Frames(1);
  }
  while (!co_await DownloadAsync()) co_await RealSeconds(3);
}

Task<bool> LoadingStep::DownloadAsync() {
  const AnyAssetHandle download = Assets::Download(*this, _downloadKeys);
  while (!download.IsCompleted()) {
    // Half a download gives 0.3 + 0.7 * 0.5 = 0.65. Max keeps the bar from moving back when a
    // repeated download begins again at a lower percentage.
    _progress.Set(Max(_progress.Value(), Lerp(WarmUpShare, 1, download.Percent())));
    co_await Frames(1);
  }
  const bool isDone = download.Status() == AssetStatus::Succeeded;
  if (isDone) _progress.Set(1);
  if (!isDone) Log::Exception(download.Error(), "fetching the game's content; trying again");
  // Success and failure both end here, after the status and the error have been read from the
  // handle.
  download.Release();
  co_return isDone;
}

void LoadingStep::ShowProgress(float progress) {
  const Vec2 frame = _progressFrame->FullSize();
  _progressFill->SetFullSize({frame.x * progress, frame.y});
}

}  // namespace flow
