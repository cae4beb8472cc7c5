/*
 * Connects the editor's commands with the board and the screen around it. Sharing, resizing,
 * trying out and recording a step all ask the board for the level through RequestArea, which first
 * puts down the thing in hand. Levels come in through OpenArea, whether new, resized or restored
 * by an undo, and a new opening replaces one still in progress. OnChanged stores the level as JSON
 * in the history, and ShowAgain turns such a text back into a level. Construct must come first,
 * since the other methods use its pointers.
 */
#include "screens/editors/area_editor_controller.h"

#include <algorithm>
#include <utility>

#include "app/input/haptic_feedback.h"
#include "app/pools/pool_runner.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/data/json.h"
#include "engine/streams/combine.h"
#include "engine/streams/waits.h"
#include "flow/steps/area_switch_step.h"
#include "screens/editors/area_list_entry.h"

namespace ui {

using namespace engine;
using app::AreaRecord;
using app::CellArea;
using app::CellBlockRecord;
using app::HapticFeedback;
using app::Localization;
using app::PromptRequest;
using board::AreaResizeRequest;

REGISTER_COMPONENT(AreaEditorController);

void AreaEditorController::Construct(AreaEditorModel& editor, CatalogModel& catalog, board::TileWorldSignals& level,
                                     flow::AreaScreenSignals& screen, world::EntitySpawner& spawner,
                                     AreaExporter& exporter, foundation::RectModel& cameraBounds,
                                     world::LightRegistry* lights) {
  _editor = &editor;
  _catalog = &catalog;
  _level = &level;
  _screen = &screen;
  _spawner = &spawner;
  _exporter = &exporter;
  _cameraBounds = &cameraBounds;
  if (lights) lights->SetDark(Color::FromHex(0xd0d4e6));  // light enough to build, dark enough to see lamps
  // Last, because the handlers use the pointers set above.
  BindLevel();
  BindCommands();
}

void AreaEditorController::OnDestroy() {
  // This covers all looks loaded here, not only that of the open level.
  for (const auto& look : _looks) look->Clear();
}

void AreaEditorController::BindLevel() {
  const auto created = _screen->NewArea.Select([](const AreaRecord& record) { return CreateArea(record); });
  Merge(_screen->ShowArea, created).Subscribe(*this, [this](const Area& area) { OpenArea(area, false); });
  _level->Size.Subscribe(*this, [this](Vec2Int size) {
    if (_empty) _empty->SetActive(size == Vec2Int());
  });
  _level->CellTapped.Subscribe(*this, [this](Vec2Int cell) {
    if (_editor->State.Value() == EditorState::Painting && _level->IsInside(cell)) Paint(cell);
  });
}

void AreaEditorController::BindCommands() {
  _editor->ShowLabels.Changes().Subscribe(*this, [this](bool isShown) { ShowCellLabels(isShown); });
  _editor->Brush.Changes().Subscribe(*this, [] { HapticFeedback::PlaySuccess(); });
  _editor->CopyAreaCommand.Subscribe(*this, [this] { Run(TryAsync()); });
  _editor->ShareCommand.Subscribe(*this, [this] {
    RequestArea({}, [this](const Area& area) {
      if (area->Record.Name.empty()) area->Record.Name = Localization::Get("editor.new");  // not saved yet
      _exporter->ExportArea(area);
    });
  });
  _editor->ResetAreaCommand.Subscribe(
      *this, [this] { RequestArea({}, [this](const Area& area) { _screen->Reset.Execute(area); }); });
  _editor->ResizeCommand.Subscribe(*this, [this](Vec2Int first, Vec2Int second) {
    // The resized level is opened like any other, which also records it as a step. With first (1,
    // 0) and second (0, 1), 10 by 10 becomes 11 by 11 and its things move by one in x.
    RequestArea({GetAreaSize(), first, second}, [this](const Area& area) { _screen->ShowArea.Execute(area); });
  });
}

void AreaEditorController::RequestArea(const AreaResizeRequest& request, std::function<void(const Area&)> use) {
  if (HasObjectInHand()) ConfirmPlacement();  // it belongs to the level, too
  _level->ResizeRequests.Add(request).Subscribe(*this, std::move(use));
}

void AreaEditorController::Paint(Vec2Int cell) {
  constexpr int Variants = 64;
  const auto variant = static_cast<std::uint8_t>(Random::Range(0, Variants));
  _level->Paint.Execute({cell, CellBlockRecord{_editor->Brush.Value(), variant}});
  // After the painting, since it records the level as it is now.
  OnChanged();
  HapticFeedback::PlaySelection();
}

std::shared_ptr<CellArea> AreaEditorController::CreateArea(const AreaRecord& record) {
  auto area = std::make_shared<CellArea>();
  area->Record = record;
  // One seed per cell, so 10 by 10 gives 100. The factors are widened before they are multiplied.
  area->Cells->Seeds.resize(static_cast<std::size_t>(record.Size.x) * static_cast<std::size_t>(record.Size.y));
  std::ranges::generate(area->Cells->Seeds, &CellBlockRecord::Create);
  return area;
}

void AreaEditorController::OpenArea(const Area& area, bool isUndo) {
  // Ends an opening that is still waiting, so that it cannot act on the level that replaces it.
  _opening.Clear();
  Run(OpenAreaAsync(_opening, area, isUndo));
}

// Loads the look, hands the level to the board and waits until it is built. The area is taken by
// value because it is still needed after the first wait.
Task<> AreaEditorController::OpenAreaAsync(Scope& /*opening*/, Area area, bool isUndo) {
  const auto look = area->GetConfig();
  try {
    co_await look->LoadAsync();
  } catch (const CancelledError&) {
    // Being replaced or left is no failure, so neither the message nor the restart below applies.
    throw;
  } catch (...) {
    Log::Exception(std::current_exception(), "opening the level " + area->GetLabel());
    Say("editor.cannotOpen");
    History().GiveUp();  // so that the next level opened does not continue it
    _screen->Restart.Execute();
    co_return;
  }
  if (std::ranges::find(_looks, look) == _looks.end()) _looks.push_back(look);
  // After an undo, the catalog stays where the player was choosing.
  if (!(std::exchange(_look, look) == look)) _catalog->Categories.Set(CategoriesOf(*look));
  // ShowAgain takes the name and state from here, as the history holds no names.
  _open = area->Record;
  _editor->Title.Set(TitleOf(area->Record) + "  " + FormatSize(area->GetSize()));
  _level->Load.Execute({area});
  if (!isUndo) {  // at once: the player may go on while the level is still being built
    _editor->State.Set(EditorState::Painting);
    PointAt(Vec2(GetAreaSize()) / 2);
    // The level as opened is what the last undo returns to. An undo must not get here: it would
    // record the restored level as a new step.
    OnChanged();
  }

  // Labels are made from the board's cells, so they have to wait until these are built.
  co_await _level->Built.Take(1);
  ShowPlaced();
  ShowCellLabels(_editor->ShowLabels.Value());
}

void AreaEditorController::Leave() {
  // First, so that an unfinished opening does not carry on after the player has left.
  _opening.Clear();
  _editor->State.Set(EditorState::Inactive);
  _cameraBounds->Value.Set({});  // the next level is shown from its middle
  _screen->Restart.Execute();
}

// --- Test play

Task<> AreaEditorController::TryAsync() {
  const std::string missing = FindMissing();
  if (!missing.empty()) {
    const int answer = co_await Prompts().Enqueue(PromptRequest::CreateTwoChoice(
        missing, Localization::Get("editor.tryAnyway"), Localization::Get("editor.buildOn")));
    if (answer != PromptRequest::Confirmed) co_return;
  }
  // Putting an object back moves it to the end of the list: the history must end with the level that is played.
  if (History().HasChanged()) OnChanged();
  // Asked for after the prompt, so that a thing picked up while it was open is included.
  RequestArea({}, [this](const Area& area) {
    area->IsPending = true;
    _screen->Copy.Execute(area);
  });
}

std::string AreaEditorController::FindMissing() const {
  using app::WorldObjectDefinition;
  int found = 0;
  for (const Entity& object : Placed()) found |= object->GetDefinition()->Flags;
  const bool hasEntrance = found & WorldObjectDefinition::Entrance, hasExit = found & WorldObjectDefinition::Exit;
  if (hasEntrance && hasExit) return {};
  // With only an entrance, the text is about the exit; with neither, one text covers both.
  return Localization::Get(hasEntrance ? "editor.noExit" : hasExit ? "editor.noEntrance" : "editor.noWays");
}

// --- History

void AreaEditorController::OnChanged() {
  RequestArea({}, [this](const Area& area) {
    area->Record.CreatedAt = {};  // saving or naming a level is not a step
    area->Record.Name.clear();
    // With a time or a name in it, the text would differ although the cells and things had not
    // changed.
    Remember(area->GetId(), flow::AreaSwitchStep::Draft, ToJson(*area));
  });
}

void AreaEditorController::ShowAgain(const std::string& state) {
  const Area area = CellArea::Parse(state);
  // An undo brings back cells and things, but keeps the state and name of the open level.
  area->Record.State = _open.State;
  area->Record.Name = _open.Name;
  OpenArea(area, true);
}

void AreaEditorController::ShowCellLabels(bool isShown) {
  for (const auto& label : _labels) {
    if (label) label->Despawn();
  }
  _labels.clear();
  if (!isShown) return;
  const auto pool = _labelPools->GetRunner().GetPool<CellStateLabel>();
  for (const auto& [cell, state] : _level->CellInfos) {
    // The board also lists the rock around the level, which gets no label.
    if (!_level->IsInside(cell)) continue;
    CellStateLabel& label = pool.SpawnUnder(*_labelParent);
    // The label follows its cell from here on, so painting needs no new labels.
    label.Bind(cell, _level->CellInfos);
    _labels.push_back(label);
  }
}

// Makes the thing in hand, which joins the level's objects only with PutDown. It uses the look of
// the open level, so one must have been opened.
PlacementEditor::Entity AreaEditorController::Spawn(const app::PlacedObjectRecord& record) {
  return _spawner->Spawn(record, {.Library = *_look, .Parent = _handParent.Get()}).Entity;
}

}  // namespace ui
