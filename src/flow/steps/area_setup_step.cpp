/*
 * Hands the current map to the editor and saves it into the player's own loader. SaveAsync handles
 * one save at a time: for a map whose loader cannot save, it may ask first, then copies the
 * levels, redirects the map to the copies, and writes the map last. _isOwn records whether the
 * player already has this map, which decides about the question and about resetting progress.
 * _copies carries the new ids from the copying to the edit history.
 */
#include "flow/steps/area_setup_step.h"

#include <utility>

#include "app/requests.h"
#include "app/saved/area_loader.h"
#include "app/saved/progress_service.h"
#include "app/saved/wallet.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/saved_state.h"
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
                              app::LevelStateHolder& progress, app::Wallet& wallet, app::EditHistory& history,
                              PromptQueue& prompts, app::MessageService& messages) {
  _signals = &signals;
  _areas = &areas;
  _ownMaps = &*ownMaps;
  _progress = &progress;
  _wallet = &wallet;
  _history = &history;
  _prompts = &prompts;
  _messages = &messages;
  signals.Return.Subscribe(UntilReset(), [this] { Model().RaiseSignal(SceneId::Menu); });
  signals.Save.Subscribe(UntilReset(), [this](const Map& map) { Run(SaveAsync(map)); });
  signals.Ready.Take(1).Delay(Frames(4)).Subscribe(UntilReset(), [this] { Model().StepsReady.Set(true); });
  Run(OpenAsync());
}

std::string AreaSetupStep::DraftOf(const app::AreaLoader& maps) { return "map of " + maps.Key(); }
bool AreaSetupStep::HasDraft(const app::AreaLoader& maps) {
  return app::EditHistory().FindDraft(DraftOf(maps), &app::AreaEntry::Parse) != nullptr;
}

Task<> AreaSetupStep::OpenAsync() {
  co_await Frames(1);  // by then, everything in the scene is constructed
  const Map& map = _areas->CurrentArea;
  // Decided before EnsureCurrentArea runs, so a map that is still missing here counts as not yet
  // saved, as does a shared one or one whose loader cannot save.
  _isOwn = map && !map->IsShared && _areas->Loader->CanSave();
  _areas->EnsureCurrentArea();
  _signals->Opened.Execute(_areas);
}

Task<> AreaSetupStep::SaveAsync(Map map) {
  const std::string step = _history->LastStep();   // there may be newer ones once it is saved
  const auto turn = co_await _saving.TakeAsync();  // so that the second of two taps finds the copies of the first
  const bool isOfTheGame = !_areas->Loader->CanSave();
  // Asks only before the first save of a map that the loader cannot save. If the player refuses,
  // nothing is written and no message appears.
  if (isOfTheGame && !_isOwn && !co_await MayReplaceAsync(app::MapConfigKey::Write(map->GetConfig()))) co_return;
  // The order matters: the map is written only after all its levels have been copied, so a failed
  // copy never leaves a saved map that leads to a missing level.
  const bool isSaved = (!isOfTheGame || co_await CopyLevelsAsync(map)) && co_await _ownMaps->SaveEntry(map);
  // True only for the first successful save; later ones must keep the progress made on the map. A
  // failed save does not reach the exchange and leaves _isOwn as it was.
  if (isSaved && !std::exchange(_isOwn, true)) {
    _progress->ResetAll(_ownMaps->Key(), map->Record.From);
    // Copies can have ids that were in use before, so what was collected under them is forgotten.
    // Without copies the loop does nothing.
    for (const auto& [id, copy] : _copies) _wallet->ForgetCollected(copy);
    SavedState::Save();  // the map is already on disk
  }
  // Marks the step noted at the start, so changes made during the save still count as unsaved.
  if (isSaved) _history->MarkSaved(DraftOf(*_ownMaps), step, _copies);
  if (!isSaved) Log::Error("the map {} could not be saved", map->GetId());
  _messages->Show.Execute(Localization::Get(isSaved ? "editor.saved" : "editor.notSaved"));
}

Task<bool> AreaSetupStep::MayReplaceAsync(std::string key) {
  // Starts as true, so an error while loading leads to the question and not to a silent
  // replacement.
  bool hasOwn = true;
  try {
    hasOwn = co_await _ownMaps->LoadEntry(key) != nullptr;
  } catch (const Error& error) {
    Log::Error("the player's own map: {}", error.what());  // even a damaged map is not replaced without asking
  }
  if (!hasOwn && !HasDraft(*_ownMaps)) co_return true;
  const int answer = co_await _prompts->Enqueue(
      app::PromptRequest::CreateWarning(Localization::Get("editor.replace"), Localization::Get("editor.replaceYes"),
                                        Localization::Get("editor.replaceNo")));
  // Declining and dismissing both mean no.
  co_return answer == app::PromptRequest::Confirmed;
}

Task<bool> AreaSetupStep::CopyLevelsAsync(Map map) {
  app::AreaLoader& game = *_areas->Loader;
  // Built anew by each call, starting with the map itself; the levels follow as they are copied.
  _copies = {{map->GetId(), app::IdOfOwnCopy(map->GetId())}};
  for (const app::AreaRecord& level : co_await game.ListAreas()) {
    const std::string copy = co_await CopyLevelAsync(co_await game.LoadArea(level.Id, true));
    if (copy.empty()) co_return false;
    _copies[level.Id] = copy;
  }
  // Reached only when each level has a copy. After a failure the map still leads to the old ids.
  map->Redirect(_copies);
  co_return true;
}

// An earlier remix may already have made the copy. If the player has changed that one, makes another.
Task<std::string> AreaSetupStep::CopyLevelAsync(std::shared_ptr<app::CellArea> level) {
  const auto copy = level->Create(app::IdOfOwnCopy(level->GetId()), level->Record.GetName());
  const std::string cells = ToJson(*copy->Cells);
  // Ends at an equal copy or at a free id. If id A is taken by a level with other cells, the next
  // id tried is B = DeriveId(A, cells), and if B is taken by other cells too, one derived from B.
  while (const auto known = co_await _ownMaps->LoadArea(copy->GetId(), false)) {
    if (ToJson(*known->Cells) == cells) co_return copy->GetId();
    copy->Record.Id = app::DeriveId(copy->GetId(), cells);
  }
  // co_await binds more tightly than ?:, so the result of the save decides which string is
  // returned.
  co_return co_await _ownMaps->SaveArea(copy) ? copy->GetId() : "";
}

}  // namespace flow
