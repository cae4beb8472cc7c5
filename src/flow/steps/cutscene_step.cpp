#include "flow/steps/cutscene_step.h"

#include <utility>

#include "app/content/content_loader.h"
#include "app/requests.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/streams/timer.h"
#include "flow/area_context.h"
#include "flow/requests/prompt_queue.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using app::Localization;
using foundation::SceneId;

REGISTER_COMPONENT(CutsceneStep);

static constexpr float OpeningSeconds = 1.5f;
static constexpr float Hurry = 8;  // times as fast

void CutsceneStep::Construct(CutsceneSignals& signals, AreaContext& areas, Named<app::AreaLoader, "Local"> ownMaps,
                             Named<app::AreaLoader, "Shared"> sharedMaps, Named<app::AreaLoader, "Production"> maps,
                             app::MessageService& messages, PromptQueue& prompts) {
  _signals = &signals;
  _areas = &areas;
  _ownMaps = &*ownMaps;
  _sharedMaps = &*sharedMaps;
  _messages = &messages;
  _prompts = &prompts;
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
  if (std::exchange(_areas->IsMapBroken, false)) _messages->Show.Execute(Localization::Get("title.noMap"));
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

// Fast-forwards what is still moving, so that nothing jumps.
void CutsceneStep::EndOpening() {
  _untilOpened.Clear();
  if (_director) _director->SetSpeed(Hurry);
  if (_skeleton) _skeleton->SetSpeed(Hurry);
  _signals->Played.Set(true);
}

Task<> CutsceneStep::GoAsync(app::AreaLoader* loader, SceneId scene) {
  if (std::exchange(_isLeaving, true)) co_return;
  if (loader == _ownMaps && scene == SceneId::Map) loader = co_await ChooseMapAsync();
  if (!loader) {
    _isLeaving = false;
    co_return;
  }
  const bool canBeginAnew = loader->CanSave() && scene == SceneId::MapEditor;
  if (co_await LoadMapAsync(loader) || (canBeginAnew && co_await AskForNewMapAsync())) {
    Model().RaiseSignal(scene);
  } else {
    _isLeaving = false;
    if (!canBeginAnew) _messages->Show.Execute(Localization::Get("title.noMap"));
  }
}

Task<app::AreaLoader*> CutsceneStep::ChooseMapAsync() {
  try {
    const auto first = app::MapCatalog::FirstItem();
    const bool hasBoth =
        first && co_await _ownMaps->LoadEntry(first->Key) && co_await _sharedMaps->LoadEntry(first->Key);
    if (!hasBoth) co_return _ownMaps;
  } catch (const Error&) {
    co_return _ownMaps;  // loading it will report the error
  }
  const int answer = co_await _prompts->Enqueue(app::PromptRequest::CreateTwoChoice(
      Localization::Get("title.whichMap"), Localization::Get("title.sharedMap"), Localization::Get("title.ownMap")));
  if (answer == app::PromptRequest::Dismissed) co_return nullptr;
  co_return answer == app::PromptRequest::Confirmed ? _sharedMaps : _ownMaps;
}

Task<bool> CutsceneStep::LoadMapAsync(app::AreaLoader* loader) {
  try {
    co_await _areas->LoadStartAreaAsync(*loader);
    // Only the player's own map may be missing: it starts empty.
    if (!_areas->CurrentArea && !loader->CanSave()) throw KeyMissingError("the game's own map is missing");
    co_return true;
  } catch (...) {
    Log::Exception(std::current_exception(), "leaving the title");
    co_return false;
  }
}

Task<bool> CutsceneStep::AskForNewMapAsync() {
  const int answer = co_await _prompts->Enqueue(
      app::PromptRequest::CreateTwoChoice(Localization::Get("title.newMap"), Localization::Get("title.buildMap"),
                                          Localization::Get("outside.answer.refused")));
  co_return answer == app::PromptRequest::Confirmed;
}

}  // namespace flow
