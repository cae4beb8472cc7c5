/*
 * Connects the editor's menu, its level lists and its editing screen, and restores the level that
 * was open. Start subscribes to all commands before BeginAsync looks for a test-played level or a
 * draft. Opening and testing a level both set the Loader and PendingArea in AreaContext; testing
 * also marks the level and leaves the scene. That mark lets BeginAsync recognise the level on the
 * way back.
 */
#include "flow/steps/area_switch_step.h"

#include <utility>

#include "app/saved/edit_history.h"
#include "engine/assets/component_type.h"
#include "engine/streams/waits.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"

namespace flow {

using namespace engine;
using foundation::SceneId;

REGISTER_COMPONENT(AreaSwitchStep);

void AreaSwitchStep::Construct(AreaSelection& menu, AreaListView& lists, AreaScreenSignals& screen, AreaContext& areas,
                               app::EditHistory& history) {
  _menu = &menu;
  _lists = &lists;
  _screen = &screen;
  _areas = &areas;
  _history = &history;
}

void AreaSwitchStep::Start() {
  Model().StepsReady.Set(true);

  _screen->Restart.Subscribe(*this, [this] { _menu->Mode.Set(EditorMode::Menu); });
  _screen->Copy.Subscribe(*this, [this](const Area& area) {
    const std::string step = _history->LastStep();  // there may be newer ones once it is saved
    // A null result means nothing was saved: the draft stays unsaved and no test play starts.
    _lists->EditRequests.Add(area).WhereNotNull().Subscribe(*this, [this, step](const Area& saved) {
      _history->MarkSaved(Draft, step);
      SwitchTo(saved);
    });
  });
  _screen->Reset.Subscribe(*this, [this](const Area& area) { _screen->ShowArea.Execute(area); });
  _menu->CreateCommand.Subscribe(*this, [this](const app::AreaRecord& record) {
    _menu->Mode.Set(EditorMode::None);
    _screen->NewArea.Execute(record);
  });

  // The three lists differ only in their command and request queue. `list` may be captured by
  // reference because it belongs to _lists and outlives this function.
  const auto open = [this](const Stream<Unit>& command, AreaListView::ListRequests& list) {
    command.Subscribe(*this, [this, &list] {
      _menu->Mode.Set(EditorMode::List);
      list.Add().Subscribe(*this, [this](const std::optional<AreaChoice>& choice) { OnSelectionResult(choice); });
    });
  };
  open(_menu->ListLocalCommand, _lists->ListLocal);
  open(_menu->ListTutorialCommand, _lists->ListTutorial);
  open(_menu->ListProductionCommand, _lists->ListProduction);
  _menu->NewCommand.Subscribe(*this, [this] { _menu->Mode.Set(EditorMode::New); });
  _menu->ExitCommand.Subscribe(*this, [this] { Model().RaiseSignal(SceneId::Menu); });

  Run(BeginAsync());
}

void AreaSwitchStep::OnSelectionResult(const std::optional<AreaChoice>& choice) {
  // Without a choice, or with New, the player returns to the menu, where a new level can be
  // started.
  if (!choice || choice->Action == AreaAction::New) {
    _menu->Mode.Set(EditorMode::Menu);
  } else {
    _menu->Mode.Set(EditorMode::None);
    // Edit opens the level here; the remaining actions play it.
    choice->Action == AreaAction::Edit ? Show(choice->Area) : SwitchTo(choice->Area);
  }
}

void AreaSwitchStep::Show(const Area& area) {
  _areas->Loader = area->GetState();
  _areas->PendingArea = area;
  _screen->ShowArea.Execute(area);
}

void AreaSwitchStep::SwitchTo(const Area& area) {
  _areas->Loader = area->GetState();
  _areas->PendingArea = area;
  // Marks a test play. BeginAsync drops a pending level without this mark.
  area->IgnoresSavedProgress = true;
  // Set before the signal, as the Code from which the level is started.
  _areas->Code = SceneId::LevelEditor;
  Model().RaiseSignal(SceneId::Level);
}

// Continues with the level that was just tried out, or with the draft from last time.
Task<> AreaSwitchStep::BeginAsync() {
  // Taken out of the context, so that the same level is not picked up a second time.
  Area tried = std::exchange(_areas->PendingArea, nullptr);
  if (tried) tried->IsPending = false;
  // The pending level may have been left by Show or by the map scene; only a test play is
  // continued.
  if (tried && !tried->IgnoresSavedProgress) tried = nullptr;
  const Area open = co_await FindDraftAsync(tried);
  if (!open) {
    _menu->Mode.Set(EditorMode::Menu);
    co_return;
  }
  // Waits only when there is something to show; the menu above can open at once.
  co_await Frames(1);  // by then, everything in the scene is constructed
  _screen->ShowArea.Execute(open);
}

// A draft contains neither the loader nor the name of its level. After a test play it has the changes made since the
// level was saved, perhaps as a copy with another id.
Task<AreaSwitchStep::Area> AreaSwitchStep::FindDraftAsync(Area saved) {
  const Area draft = _history->FindDraft(Draft, &app::CellArea::Parse);
  // May be null too, if no level was tried; the caller then shows the menu.
  if (!draft) co_return saved;
  // After a test play the saved level is already known. Otherwise it is looked up by the id in the
  // draft.
  if (!saved) saved = co_await _lists->FindSavedAsync(draft->GetId());
  // Null for a draft whose level is not found among the saved ones.
  draft->SetState(saved ? saved->GetState() : nullptr);
  if (saved) {
    // The save may have given the level another id, and the draft must go on under that one.
    draft->Record.Id = saved->GetId();
    draft->Record.Name = saved->Record.Name;
  }
  co_return draft;
}

}  // namespace flow
