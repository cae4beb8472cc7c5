/*
 * Plays the title and leads on to a map or an editor. Construct subscribes to the ways out,
 * reports the step as ready, and waits for the whole scene before Play starts the opening. The
 * ways share one scope, so taking one closes the others.
 */
#include "flow/cutscene_step.h"

#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(CutsceneStep);

void CutsceneStep::Construct(CutsceneSignals& signals, AreaContext& areas, Named<app::AreaLoader, "Local"> ownMaps,
                             Named<app::AreaLoader, "Production"> maps) {
  _signals = &signals;
  _areas = &areas;
  const auto lead = [this](const Stream<Unit>& request, app::AreaLoader& loader, SceneId scene) {
    request.Subscribe(_ways, [this, &loader, scene] { Run(GoAsync(&loader, scene)); });
  };
  lead(signals.LoadRequest, ownMaps, SceneId::Map);
  lead(signals.SecondLoadRequest, maps, SceneId::Map);
  lead(signals.ReloadRequest, ownMaps, SceneId::MapEditor);
  lead(signals.SecondReloadRequest, maps, SceneId::MapEditor);
  signals.FinishRequest.Subscribe(_ways, [this] {
    _ways.Clear();
    Model().RaiseSignal(SceneId::LevelEditor);
  });

  Model().StepsReady.Set(true);
  Model().IsReady().Where([](bool isReady) { return isReady; }).Take(1).Subscribe(*this, [this] { Play(); });
}

void CutsceneStep::Play() {
  if (_skeleton && _eventSound) {
    _skeleton->Events().Subscribe(*this, [this](const std::string& event) {
      if (event == _soundEvent) _eventSound->Play();
    });
  }
  if (_director) _director->Play(_opening);
  // Runs by time alone, so Played is set after 1.5 seconds even without a director or a skeleton.
  Timer(1.5f).Subscribe(*this, [this] { _signals->Played.Set(true); });
}

Task<> CutsceneStep::GoAsync(app::AreaLoader* loader, SceneId scene) {
  // Cleared before the wait, so a second request during loading cannot start another load or raise
  // a second scene.
  _ways.Clear();
  co_await _areas->LoadStartAreaAsync(*loader);
  Model().RaiseSignal(scene);
}

}  // namespace flow
