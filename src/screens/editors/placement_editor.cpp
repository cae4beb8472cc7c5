/*
 * Lets the user add, pick up, move and put down things in an editor. At most one thing is in hand:
 * Place spawns it and selects it, moves and turns change it, and ConfirmPlacement or
 * CancelPlacement ends with Drop, which empties the hand and returns to Arranging. Picking up a
 * placed thing means spawning a copy from its record and then taking the original away. Derived
 * editors supply what is placed and how it is stored, and OnChanged is called when that has
 * changed.
 */
#include "screens/editors/placement_editor.h"

#include <algorithm>
#include <utility>

#include "app/texts/localization.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/crypto/crypto.h"
#include "engine/streams/timer.h"
#include "foundation/cells/grid_coords.h"
#include "ui/gestures/camera_gesture_control.h"

namespace ui {

using namespace engine;
using app::Localization;
using app::PlacedObjectRecord;
using app::PromptRequest;
using foundation::GridCoords;

void PlacementEditor::Construct(ObjectChoiceModel& editor, LevelEditorModel& hand, CatalogModel& catalog,
                                ObjectPointerEvents& pointer, app::MessageService& messages, CameraRig& cameras,
                                app::EditHistory& history, flow::PromptQueue& prompts) {
  _editor = &editor;
  _hand = &hand;
  _messages = &messages;
  _cameras = &cameras;
  _history = &history;
  _prompts = &prompts;

  // A new press ends the carrying that began with a long press, so later drags move the view
  // again.
  pointer.PointerDown.Subscribe(*this, [this](const PointerSample& touch) {
    PointAt(touch.position);
    Carry(false);
  });
  pointer.Dragged.Subscribe(*this, [this](const DragRecord& drag) {
    if (_isCarried && HasObjectInHand()) MoveSelected(drag.to + _grip);
  });
  pointer.Tapped.Subscribe(*this, [this](const PointerSample& tap) {
    // Taps move things, too: a small one is hidden by a dragging finger. While a shape is edited, a tap has only missed
    // a handle.
    if (HasObjectInHand() && _hand->Mode.Value() == SelectionMode::Arrange) MoveSelected(tap.position);
  });
  catalog.ChooseCommand.Subscribe(*this, [this](const std::string& key) { AddObject(key); });
  editor.EditObjectCommand.Subscribe(*this, [this](const Entity& object) { EditObject(object); });
  // Answered at once and completed even when nothing was found, as the long press waits for it.
  editor.ObjectQueries.Subscribe(*this, [this](const auto& query) {
    Entities found;
    std::ranges::copy_if(Placed(), std::back_inserter(found),
                         [&](const Entity& object) { return IsAt(*object, query.GetRequest()); });
    query.Publish(found);
    query.Complete();
  });
  editor.CanStepBack.Follow(*this, history.CanStepBack);
  editor.StepBackCommand.Subscribe(*this, [this] {
    if (const auto before = _history->StepBack()) ShowAgain(*before);
  });
  editor.LeaveCommand.Subscribe(*this, [this] { Run(LeaveAsync()); });
  // These commands can only run with something in hand, so their handlers use the selection
  // without a check for null.
  hand.ConfirmCommand.Subscribe(*this, [this] { ConfirmPlacement(); });
  hand.CancelCommand.Subscribe(*this, [this] { CancelPlacement(); });
  hand.MoveCommand.Subscribe(*this, [this](Vec2 point) { MoveSelected(point); });
  hand.OrientCommand.Subscribe(*this, [this](const foundation::TileOrientation& orientation) {
    _hand->Selection.Value()->Orientation.Set(orientation);
  });
}

bool PlacementEditor::IsAt(const world::WorldEntity& object, Vec2 point) const {
  return object.OccupiesCell(GridCoords::ToCell(ToCells(point)));
}

// Selects the same thing again to rebuild the list around it. This also sets its mode back to
// Arrange.
void PlacementEditor::ShowPlaced() { _hand->Select(_hand->Selection.Value(), Placed()); }

void PlacementEditor::Say(const char* key) const { _messages->Show.Execute(Localization::Get(key)); }

// The first state for a given name begins a history from the draft, and later ones are added to
// it. Leaving clears the name, so opening the same thing again begins anew.
void PlacementEditor::Remember(const std::string& what, const std::string& draft, std::string state) {
  if (std::exchange(_remembered, what) == what) return _history->Add(std::move(state));
  _history->Begin(draft, std::move(state));
  if (!_history->HasChanged()) return;
  constexpr float Arrival = 1.2f;  // until the scene is visible
  Timer(Arrival).Subscribe(*this, [this] { Say("editor.restored"); });
}

// Asks only if there are changes. Any answer but the confirming one leaves everything as it was.
Task<> PlacementEditor::LeaveAsync() {
  if (_history->HasChanged()) {
    const int answer = co_await _prompts->Enqueue(PromptRequest::CreateWarning(
        Localization::Get("editor.leave"), Localization::Get("editor.leaveYes"), Localization::Get("editor.leaveNo")));
    if (answer != PromptRequest::Confirmed) co_return;
  }
  if (HasObjectInHand()) Drop();  // picked up after the question had appeared
  _history->GiveUp();
  _remembered.clear();
  Leave();
}

// The place last touched may be behind the bars by now, or out of sight.
Vec2 PlacementEditor::FindPlace() const {
  if (!_cameras->WorldCamera.Value()) return _pointed;
  const Rect view = _cameras->VisibleWorldRect();
  // Of a view from y 0 to 10, the part from 2 to 9 counts as free.
  const Rect free{view.x, view.y + view.height * 0.2f, view.width, view.height * 0.7f};
  return free.Contains(_pointed) ? _pointed : free.Centre();
}

void PlacementEditor::AddObject(const std::string& key) {
  constexpr int Row = 5;  // still in view
  const Vec2Int size = GetAreaSize();
  Vec2Int cell = GridCoords::ClampCell(GridCoords::ToCell(ToCells(FindPlace())), size);
  // Things added in a row are spread over five columns instead of lying on each other. From column
  // 3, after 7 put down, the next goes to 3 + 2 = 5, which in a level 5 wide wraps to 0.
  cell.x = (cell.x + _putDown % Row) % size.x;
  Place({.Version = 1, .Id = NewGuid(), .DefinitionId = key, .Position = Vec2(cell), .Scale = 1});
}

// The thing itself stays until its copy exists, so that nothing is lost if that fails.
void PlacementEditor::EditObject(const Entity& object) {
  if (!object) {
    _editor->State.Set(EditorState::Arranging);
  } else if (Place(object->ToRecord())) {
    // Kept to tell later whether the thing in hand is new and whether it was changed at all.
    _takenUp = object->ToRecord();
    // Place has just listed the original among the placed things, so it must go from the list
    // before it is taken away.
    _hand->Objects.Remove(object);
    TakeUp(object);
    Carry(true);
  }
}

// Until the next press, drags move the thing and not the view.
void PlacementEditor::Carry(bool isCarried) {
  _isCarried = isCarried;
  // Keeps the thing from jumping to the finger. Held at (2.5, 2), a thing at (3, 2) has a grip of
  // (0.5, 0), and a drag to (4, 2) aims at (4.5, 2).
  if (isCarried) _grip = _hand->Selection.Value()->WorldPosition().Value().XY() - _pointed;
  const auto& camera = _cameras->WorldCamera.Value();
  if (auto* view = camera ? camera->GetObject().Find<CameraGestureControl>() : nullptr) view->Locked.Set(isCarried);
}

// False if the hand is full or nothing could be spawned; a thing already in hand is then left
// alone.
bool PlacementEditor::Place(const PlacedObjectRecord& record) {
  if (HasObjectInHand()) {
    Say("editor.handIsFull");
    return false;
  }
  Entity object;
  try {
    object = Spawn(record);
  } catch (...) {
    // An exception is logged and then treated like a null result, so the user gets the same
    // message for both.
    Log::Exception(std::current_exception(), "placing \"" + record.DefinitionId + "\"");
  }
  if (!object) {
    Say("editor.cannotPlace");
    _editor->State.Set(EditorState::Arranging);
    return false;
  }
  // The hand is filled before the state changes, so whoever reacts to Placing finds the thing
  // there.
  _hand->Select(object, Placed());
  _editor->State.Set(EditorState::Placing);
  return true;
}

// A file with more could not be opened again.
bool PlacementEditor::HasRoomFor(const PlacedObjectRecord& record) const {
  // The thing in hand is not among the placed ones and is counted in addition.
  std::vector<PlacedObjectRecord> all{record};
  for (const Entity& thing : Placed()) all.push_back(thing->ToRecord());
  try {
    app::CheckPlaces(all);
    return true;
  } catch (const FormatError&) {
    return false;
  }
}

void PlacementEditor::ConfirmPlacement() {
  const PlacedObjectRecord record = _hand->Selection.Value()->ToRecord();
  // Without room the thing stays in hand.
  if (!HasRoomFor(record)) return Say("editor.cannotPlace");
  PutDown(record);
  ++_putDown;
  Drop();
  // Putting a thing back exactly as it was is no change. A new one has an id of its own and so
  // always differs.
  if (record != _takenUp) OnChanged();
}

void PlacementEditor::CancelPlacement() {
  // Compared before Drop, which empties the hand. A new thing just disappears, while one that was
  // picked up is already gone from the level, so cancelling removes it and counts as a change.
  const bool isNew = _hand->Selection.Value()->GetId() != _takenUp.Id;
  Drop();
  if (!isNew) OnChanged();
}

void PlacementEditor::Drop() {
  const Entity object = _hand->Selection.Value();
  // The selection is emptied first, so that its subscribers let go of the thing before it
  // despawns.
  _hand->Select(nullptr, Placed());
  _editor->State.Set(EditorState::Arranging);
  object->Despawn();
}

void PlacementEditor::MoveSelected(Vec2 point) {
  const Entity object = _hand->Selection.Value();
  // The place is first brought inside the area and then snapped to the divisions of the thing.
  const Vec2 place = GridCoords::ClampPosition(ToCells(point), GetAreaSize());
  object->Position.Set(foundation::GridSnap::Snap(object->GetDefinition()->Divisions, place));
}

}  // namespace ui
