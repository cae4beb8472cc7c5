#include "flow/steps/cutscene_step.h"

#include <utility>

#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/streams/timer.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(CutsceneStep);

static constexpr float OpeningSeconds = 1.5f;
static constexpr float Hurry = 8;  // times as fast

void CutsceneStep::Construct(CutsceneSignals& signals, AreaContext& areas, Named<app::AreaLoader, "Local"> ownMaps,
                             Named<app::AreaLoader, "Production"> maps, app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _messages = &messages;
  const auto lead = [this](const Stream<Unit>& request, app::AreaLoader& loader, SceneId scene) {
    request.Subscribe(*this, [this, &loader, scene] { Run(GoAsync(&loader, scene)); });
  };
  lead(signals.LoadRequest, ownMaps, SceneId::Map);
  lead(signals.SecondLoadRequest, maps, SceneId::Map);
  lead(signals.ReloadRequest, ownMaps, SceneId::MapEditor);
  lead(signals.SecondReloadRequest, maps, SceneId::MapEditor);
  signals.FinishRequest.Subscribe(*this, [this] {
    if (!std::exchange(_isLeaving, true)) Model().RaiseSignal(SceneId::LevelEditor);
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
  Timer(OpeningSeconds).Subscribe(_untilOpened, [this] { EndOpening(); });
  EveryUpdate().Subscribe(_untilOpened, [this] {
    if (Input::Get().IsAnythingPressed()) EndOpening();
  });
}

// What still moves comes to its end in a moment, so that nothing jumps.
void CutsceneStep::EndOpening() {
  _untilOpened.Clear();
  if (_director) _director->SetSpeed(Hurry);
  if (_skeleton) _skeleton->SetSpeed(Hurry);
  _signals->Played.Set(true);
}

Task<> CutsceneStep::GoAsync(app::AreaLoader* loader, SceneId scene) {
  if (std::exchange(_isLeaving, true)) co_return;
  try {
    co_await _areas->LoadStartAreaAsync(*loader);
    // Only players begin with an empty map.
    if (!_areas->CurrentArea && !loader->CanSave()) throw KeyMissingError("the game's own map is missing");
    Model().RaiseSignal(scene);
  } catch (...) {
    _isLeaving = false;
    Log::Exception(std::current_exception(), "leaving the title");
    _messages->Show.Execute(app::Localization::Get("title.noMap"));
  }
}

}  // namespace flow
