#include "flow/steps/area_setup_step.h"

#include "app/requests.h"
#include "app/saved/area_loader.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/crypto/crypto.h"
#include "engine/data/json.h"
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
  co_await Frames(1);  // by then, everything in the scene is constructed
  _areas->EnsureCurrentArea();
  _signals->Opened.Execute(_areas);
}

Task<> AreaSetupStep::SaveAsync(Map map) {
  const auto turn = co_await _saving.TakeAsync();  // so that the second of two taps finds the copies of the first
  const bool isOfTheGame = !_areas->Loader->CanSave();
  if (isOfTheGame && !_isOwn && !co_await MayBecomeOwnAsync(app::MapConfigKey::Write(map->GetConfig()))) co_return;
  const bool isSaved = (!isOfTheGame || co_await CopyLevelsAsync(map)) && co_await _ownMaps->SaveEntry(map);
  if (isSaved) _isOwn = true;
  if (isSaved) _signals->Saved.Publish();
  if (!isSaved) Log::Error("the map {} could not be saved", map->GetId());
  _messages->Show.Execute(Localization::Get(isSaved ? "editor.saved" : "editor.notSaved"));
}

Task<bool> AreaSetupStep::MayBecomeOwnAsync(std::string key) {
  if (!co_await _ownMaps->HasEntry(key)) co_return true;
  try {
    co_await _ownMaps->LoadEntry(key);  // so that a damaged one is set aside, not overwritten
  } catch (const Error& error) {
    Log::Error("the player's own map: {}", error.what());  // even a damaged map is not replaced without asking
  }
  const int answer = co_await _prompts->Enqueue(
      app::PromptRequest::CreateWarning(Localization::Get("editor.replace"), Localization::Get("editor.replaceYes"),
                                        Localization::Get("editor.replaceNo")));
  co_return answer == app::PromptRequest::Confirmed;
}

Task<bool> AreaSetupStep::CopyLevelsAsync(Map map) {
  app::AreaLoader& game = *_areas->Loader;
  std::string& id = _copies[map->GetId()];  // each remix has its own, or those of friends would share one progress
  if (id.empty()) id = NewGuid();
  map->Record.Id = id;
  for (const app::AreaRecord& level : co_await game.ListAreas()) {
    if (!map->LeadsTo(level.Id)) continue;
    std::string& copy = _copies[level.Id];
    if (copy.empty()) {
      const auto own = (co_await game.LoadArea(level.Id, true))->Create(NewGuid(), level.GetName());
      copy = co_await FindCopyAsync(own);
      if (copy.empty() && !co_await _ownMaps->SaveArea(own)) co_return false;
      if (copy.empty()) copy = own->GetId();
    }
    map->Redirect(level.Id, copy);
  }
  co_return true;
}

// The copy made by an earlier remix, possibly before a restart. Empty if there is none, or if the player has changed
// it.
Task<std::string> AreaSetupStep::FindCopyAsync(std::shared_ptr<app::CellArea> level) {
  for (const app::AreaRecord& own : co_await _ownMaps->ListAreas()) {
    if (own.Name != level->Record.Name || own.Size != level->GetSize()) continue;
    const auto known = co_await _ownMaps->LoadArea(own.Id, true);
    if (known && ToJson(*known->Cells) == ToJson(*level->Cells)) co_return known->GetId();
  }
  co_return "";
}

}  // namespace flow
