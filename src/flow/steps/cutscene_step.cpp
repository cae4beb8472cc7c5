/*
 * Plays the title's opening and leads from its buttons to the map, the map editor or the level
 * editor. Construct connects the buttons and starts Play once the model is ready. A map button
 * runs GoAsync, which loads the map, lets the player choose among shared maps where there are
 * some, and only then changes the scene. _isLeaving is set during all of this, so that one request
 * is handled at a time, and is cleared again if the player stays.
 */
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
#include "flow/steps/area_setup_step.h"

namespace flow {

using namespace engine;
using app::Localization;
using app::PromptRequest;
using foundation::SceneId;

REGISTER_COMPONENT(CutsceneStep);

// The opening ends by itself after this time, or earlier at any press.
static constexpr float OpeningSeconds = 1.5f;
static constexpr float Hurry = 8;  // times as fast

void CutsceneStep::Construct(CutsceneSignals& signals, AreaContext& areas, Named<app::AreaLoader, "Local"> ownMaps,
                             Named<app::AreaLoader, "Production"> maps, app::MessageService& messages,
                             PromptQueue& prompts) {
  _signals = &signals;
  _areas = &areas;
  _messages = &messages;
  _prompts = &prompts;
  const auto lead = [this](const Stream<Unit>& request, app::AreaLoader& loader, SceneId scene) {
    // GoAsync is a coroutine and gets a pointer to the loader, which must live until the loading
    // is done.
    request.Subscribe(*this, [this, &loader, scene] { Run(GoAsync(&loader, scene)); });
  };
  lead(signals.LoadRequest, ownMaps, SceneId::Map);
  lead(signals.SecondLoadRequest, maps, SceneId::Map);
  lead(signals.ReloadRequest, ownMaps, SceneId::MapEditor);
  lead(signals.SecondReloadRequest, maps, SceneId::MapEditor);
  signals.FinishRequest.Subscribe(*this, [this] {
    // The exchange lets only the first request through, and also blocks the map buttons from then
    // on.
    if (!std::exchange(_isLeaving, true)) Model().RaiseSignal(SceneId::LevelEditor);
  });

  Model().StepsReady.Set(true);
  Model().IsReady().Where([](bool isReady) { return isReady; }).Take(1).Subscribe(*this, [this] { Play(); });
}

void CutsceneStep::Play() {
  // Clears the flag while reading it, so the message appears once.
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
  // Drops the timer and the input check together, so whichever comes first ends the opening and
  // the other does nothing.
  _untilOpened.Clear();
  // At eight times the speed, 0.8 seconds of remaining motion pass in 0.1.
  if (_director) _director->SetSpeed(Hurry);
  if (_skeleton) _skeleton->SetSpeed(Hurry);
  _signals->Played.Set(true);
}

Task<> CutsceneStep::GoAsync(app::AreaLoader* loader, SceneId scene) {
  if (std::exchange(_isLeaving, true)) co_return;
  if (co_await LoadMapAsync(loader)) {
    // False if the player backed out of a question; the buttons then work again.
    _isLeaving = co_await ChooseMapAsync(scene);
  } else if (loader->CanSave() && scene == SceneId::MapEditor) {
    // The player's own map could not be loaded. For the editor this is no dead end: after a
    // confirmation it opens anyway.
    const int answer = co_await AskAsync(Localization::Get("title.newMap"), "title.buildMap", "outside.answer.refused");
    _isLeaving = answer == PromptRequest::Confirmed;
  } else {
    _isLeaving = false;
    _messages->Show.Execute(Localization::Get("title.noMap"));
  }
  if (_isLeaving) Model().RaiseSignal(scene);
}

Task<bool> CutsceneStep::ChooseMapAsync(SceneId scene) {
  // A reference, so that the assignment below replaces the current area in the context itself.
  auto& map = _areas->CurrentArea;
  const bool isEditor = scene == SceneId::MapEditor;
  // The editor continues with an existing map or draft without asking about shared ones.
  if (isEditor && (map || AreaSetupStep::HasDraft(*_areas->Loader))) co_return true;
  const auto first = app::MapCatalog::FirstItem();
  if (!first) co_return true;
  auto others = co_await _areas->Loader->ListSharedEntries(first->Key);
  if (others.empty()) co_return true;
  if (map || isEditor) {
    const int answer = co_await AskAsync(Localization::Get("title.whichMap"), "title.sharedMap", "title.ownMap");
    // Confirming goes on to the shared maps, declining continues with the player's own, and
    // dismissing stays on the title.
    if (answer != PromptRequest::Confirmed) co_return answer == PromptRequest::Declined;
  }
  // The last entry is the one offered. With three maps, declining twice removes two, and the
  // remaining one is taken without another question.
  while (others.size() > 1) {
    const std::string question = Localization::Format("title.whichShared", others.size());
    const int answer = co_await AskAsync(question, "title.newestMap", "title.olderMap");
    if (answer == PromptRequest::Dismissed) co_return false;
    if (answer == PromptRequest::Confirmed) break;
    others.pop_back();
  }
  map = others.back();
  if (isEditor) {
    // In the editor the shared map becomes the basis of the player's own: From keeps its source,
    // and the new id separates it from the original.
    map->Record.From = map->GetSharedKey();
    map->Record.Id = app::IdOfOwnCopy(map->GetId());
  }
  co_return true;
}

Task<bool> CutsceneStep::LoadMapAsync(app::AreaLoader* loader) {
  try {
    co_await _areas->LoadStartAreaAsync(*loader);
    // Only the player's own map may be missing: it starts empty.
    if (!_areas->CurrentArea && !loader->CanSave()) throw KeyMissingError("the game's own map is missing");
    co_return true;
  } catch (...) {
    // Every failure ends here as false, so GoAsync can choose between a question and a message.
    Log::Exception(std::current_exception(), "leaving the title");
    co_return false;
  }
}

Task<int> CutsceneStep::AskAsync(std::string question, std::string confirm, std::string decline) {
  // Not a coroutine itself: the texts are looked up at once, and the caller awaits the queue's
  // task.
  return _prompts->Enqueue(
      PromptRequest::CreateTwoChoice(question, Localization::Get(confirm), Localization::Get(decline)));
}

}  // namespace flow
