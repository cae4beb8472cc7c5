#include "flow/steps/area_setup_step.h"

#include <algorithm>

#include "app/requests.h"
#include "app/saved/area_loader.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/requests/prompt_queue.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using app::Localization;
using foundation::SceneId;

REGISTER_COMPONENT(AreaSetupStep);

void AreaSetupStep::Construct(AreaSetupSignals& signals, AreaContext& areas, Named<app::AreaLoader, "Local"> ownMaps,
                              PromptQueue& prompts, app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _ownMaps = &*ownMaps;
  _prompts = &prompts;
  _messages = &messages;
  signals.Return.Subscribe(UntilReset(), [this] { Model().RaiseSignal(SceneId::Menu); });
  signals.Save.Subscribe(UntilReset(), [this](const Map& map) { Run(SaveAsync(map)); });
  signals.Ready.Take(1).Delay(Frames(4)).Subscribe(UntilReset(), [this] { Model().StepsReady.Set(true); });
  Run(OpenAsync());
}

Task<> AreaSetupStep::OpenAsync() {
  co_await Frames(1);  // everything in the scene has what it asked for
  _areas->EnsureCurrentArea();
  _signals->Opened.Execute(_areas);
}

Task<> AreaSetupStep::SaveAsync(Map map) {
  const bool isOfTheGame = !_areas->Loader->CanSave();
  if (isOfTheGame && !co_await MayBecomeOwnAsync(map)) co_return;
  const bool isSaved = (!isOfTheGame || co_await MakeOwnAsync(map)) && co_await _areas->Loader->SaveEntry(map);
  if (isSaved) _signals->Saved.Publish();
  if (!isSaved) Log::Error("the map {} could not be saved", map->GetId());
  _messages->Show.Execute(Localization::Get(isSaved ? "editor.saved" : "editor.notSaved"));
}

Task<bool> AreaSetupStep::MayBecomeOwnAsync(Map map) {
  if (!co_await _ownMaps->LoadEntry(app::MapConfigKey::Write(map->GetConfig()))) co_return true;
  const int answer = co_await _prompts->Enqueue(
      app::PromptRequest::CreateWarning(Localization::Get("editor.replace"), Localization::Get("editor.replaceYes"),
                                        Localization::Get("editor.replaceNo")));
  co_return answer == app::PromptRequest::Confirmed;
}

static bool LeadsTo(const app::AreaEntry& map, const std::string& level) {
  return std::ranges::any_of(map.Content.Objects, [&](const app::PlacedObjectRecord& object) {
    return std::ranges::any_of(object.Params, [&](const auto& param) { return param.second == level; });
  });
}

Task<bool> AreaSetupStep::MakeOwnAsync(Map map) {
  app::AreaLoader& game = *_areas->Loader;
  const std::vector<app::AreaRecord> levels = co_await game.ListAreas();
  for (const app::AreaRecord& level : levels) {
    if (!LeadsTo(*map, level.Id) || co_await _ownMaps->LoadArea(level.Id, false)) continue;
    if (!co_await _ownMaps->SaveArea(co_await game.LoadArea(level.Id, true))) co_return false;
  }
  _areas->Loader = _ownMaps;
  co_return true;
}

}  // namespace flow
