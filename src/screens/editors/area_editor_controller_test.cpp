/*
 * Drives the editor as a player would, on a real board with a level of 10 by 10 cells that the
 * fixture opens before each test. The tests publish pointer events and execute the commands of the
 * models, which the editor shares with them through the container. Loading, prompts and building
 * go on only as the stage is stepped, so a test that leaves out the steps acts while something is
 * still in progress. Results are read from the board, the history, the messages said and the
 * signals to the screen.
 */
#include "screens/editors/area_editor_controller.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "app/texts/localization.h"
#include "board/level_for_test.h"
#include "board/tile_world_view.h"
#include "engine/assets/object_file.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/data/json.h"
#include "engine/device/outside.h"
#include "engine/streams/loop.h"
#include "flow/requests/prompt_queue.h"

namespace ui {
namespace {

using namespace engine;
using app::CellArea;
using app::PromptRequest;
using foundation::BlockKind;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// The editor on a real view of a level.
struct AreaEditorTest : testing::Test {
  // The order matters: the view is made from the first bindings, its signals are bound next, and
  // the editor comes after everything it needs.
  AreaEditorTest() {
    container.Bind<ObjectPointerEvents>().From(pointer);
    container.Bind<foundation::RectModel>();
    container.Bind<CameraRig>();
    container.Bind<world::EntitySpawner>();
    // One object under two types, so whoever asks for either shares the same state.
    container.Bind<AreaEditorModel>().As<ObjectChoiceModel>().From(editor);
    container.Bind<LevelEditorModel>().From(hand);
    container.Bind<CatalogModel>().From(catalog);
    container.Bind<flow::AreaScreenSignals>().From(screen);
    container.Bind<app::DialogService>().From(dialogs);
    container.Bind<flow::PromptQueue>();
    container.Bind<AreaExporter>().From(exporter);
    container.Bind<app::MessageService>().From(messages);
    container.Bind<app::EditHistory>().From(history);
    auto& view = MakeFromPrefab<board::TileWorldView>(container, *Assets::Find<GameObject>("level_parts/view"));
    level = &view.Signals();
    container.Bind<board::TileWorldSignals>().From(*level);
    MakeEditor();
    messages.Show.Subscribe(owner, [this](const std::string& text) { said.push_back(text); });
    // Only now is the editor subscribed to this signal. The steps let it load the look and the
    // board build the level.
    screen.NewArea.Execute(app::AreaRecord("cave", {10, 10}, look, "Cave"));
    stage.Steps(5);
  }

  void MakeEditor() {
    // Stays in force until the function returns, and so until Inject is done.
    const HoldWaking hold;
    const auto text = R"({
      "name": "editor", "AreaEditorController": {"labels": "windows/editor/labels", "labelParent": "#labels"},
      "children": [{"name": "labels", "RectTransform": {}, "Canvas": {"place": "world"}}]})";
    // The text sets neither "handParent" nor "empty", so the editor runs without them here.
    scene = ReadObject(ParseJson(text), "scene");
    Inject(*scene, container);
  }
  // Gives the same answer to all prompts from now on and notes their texts. To change the answer,
  // clear `answers` first; otherwise both subscriptions would reply.
  void AnswerAll(int answer) {
    dialogs.Requests.Subscribe(answers, [this, answer](const auto& request) {
      asked.push_back(request.GetRequest().Text);
      request.Publish(answer);
      request.Complete();
    });
  }
  void Tap(Vec2 point) { pointer.Tapped.Publish({.position = point}); }
  // The press comes first because it decides where the chosen thing appears. The thing is then in
  // hand, and not in the level until it is confirmed.
  void Add(const char* key, Vec2 point) {
    pointer.PointerDown.Publish({.position = point});
    catalog.ChooseCommand.Execute(key);
  }
  // Lists the things in the level, in its order, without the one in hand.
  std::vector<std::string> Things() const {
    std::vector<std::string> things;
    for (const auto& thing : level->Objects) {
      things.push_back(thing->GetDefinitionId() + " " + ToText(thing->Position.Value()));
    }
    return things;
  }
  // std::to_string writes six decimals, so 3 becomes "3.000000"; expected texts are therefore made
  // with this function, too.
  static std::string ToText(Vec2 place) { return std::to_string(place.x) + " " + std::to_string(place.y); }

  // Members are built in this order, and some need earlier ones: the look needs the content and
  // the stage, the exporter the files and messages, and `answers` the owner.
  LogCapture log;
  TemporaryFolder folder;
  board::LevelContentForTest content;
  Stage stage;
  app::TileContentLibrary& look = content.LoadLook(stage);
  Owner owner;
  ObjectPointerEvents pointer;
  AreaEditorModel editor;
  app::EditHistory history;
  LevelEditorModel hand{EditorProjection::Flat};
  CatalogModel catalog;
  flow::AreaScreenSignals screen;
  app::DialogService dialogs;
  app::MessageService messages;
  app::AreaFileStore files;
  AreaExporter exporter{Outside::Get().sharing, files, messages};
  std::vector<std::string> said, asked;
  Scope answers{owner};
  Container container;
  board::TileWorldSignals* level = nullptr;
  Ref<GameObject> scene;
};

TEST_F(AreaEditorTest, TapsPaintTheLevelWhileNothingIsInHand) {
  const auto kindAt = [this](Vec2Int cell) { return level->CellInfos[cell].Kind; };
  ASSERT_EQ(editor.State.Value(), EditorState::Painting);
  editor.Brush.Set(static_cast<int>(BlockKind::Earth));
  // Cells run from 0 to 9: the second tap is rounded to (9, 9), and the last two lie outside the
  // level.
  for (const Vec2 point : {Vec2{0, 0}, Vec2{9.4f, 9}, Vec2{-1, 0}, Vec2{10, 3}}) Tap(point);
  EXPECT_EQ(kindAt({0, 0}), BlockKind::Earth);
  EXPECT_EQ(kindAt({9, 9}), BlockKind::Earth);
  EXPECT_EQ(kindAt({-1, 0}), BlockKind::Bedrock) << "the rock around the level stays";

  editor.State.Set(EditorState::Arranging);
  // The cell is free and inside the level, so only the state keeps it from being painted.
  Tap({5, 5});
  EXPECT_EQ(kindAt({5, 5}), BlockKind::None);
}

TEST_F(AreaEditorTest, AThingIsMovedWithinTheLevelAndPutDown) {
  Add("barrel", {2, 3});
  const Ref<world::WorldEntity> barrel = hand.Selection.Value();
  ASSERT_TRUE(barrel);
  EXPECT_EQ(editor.State.Value(), EditorState::Placing);
  EXPECT_EQ(barrel->Position.Value(), Vec2(2, 3));
  // A thing in hand is not yet one of the level's objects.
  EXPECT_THAT(Things(), IsEmpty());
  Tap({4, 5});
  EXPECT_EQ(barrel->Position.Value(), Vec2(4, 5));
  hand.Mode.Set(SelectionMode::Parameters);
  Tap({6, 5});
  EXPECT_EQ(barrel->Position.Value(), Vec2(4, 5)) << "this was meant for a handle";

  struct Case {
    Vec2Int divisions;
    Vec2 to, place;
  };
  // With no or one division, places are whole cells from 0 to 9, and halves go to the even number:
  // 2.5 becomes 2 and 3.5 becomes 4. With two divisions, the limits lie half a cell further out,
  // at -0.5 and 9.5.
  for (const auto& [divisions, to, place] :
       {Case{{0, 0}, {-1, -1}, {0, 0}}, Case{{1, 1}, {20, 20}, {9, 9}}, Case{{1, 1}, {2.5f, 3.5f}, {2, 4}},
        Case{{2, 2}, {-1, -1}, {-0.5f, -0.5f}}, Case{{2, 2}, {20, 20}, {9.5f, 9.5f}}}) {
    barrel->GetDefinition()->Divisions = divisions;
    hand.MoveCommand.Execute(to);
    EXPECT_EQ(barrel->Position.Value(), place);
  }
  hand.OrientCommand.Execute({.FlipX = true});
  EXPECT_TRUE(hand.Orientation.Value().FlipX);

  // The barrel is still in hand, so this is refused with a message and the barrel stays selected.
  Add("crate", {1, 1});
  EXPECT_THAT(said, SizeIs(1)) << "one thing at a time";
  hand.ConfirmCommand.Execute();
  stage.Step();
  // The entity that was in hand is gone; the level has its own, at the place of the last case
  // above.
  EXPECT_FALSE(barrel);
  EXPECT_FALSE(hand.ConfirmCommand.CanExecute().Value());
  EXPECT_THAT(Things(), ElementsAre("barrel " + ToText({9.5f, 9.5f})));
  EXPECT_EQ(editor.State.Value(), EditorState::Arranging);

  Add("unknown", {1, 1});
  EXPECT_THAT(said, SizeIs(2));
}

TEST_F(AreaEditorTest, ANewThingIsPlacedInAFreeCell) {
  Add("barrel", {9, 3});
  hand.ConfirmCommand.Execute();
  // Chosen without a new press, so the place is still (9, 3), which is taken. The next cell would
  // be outside the level, so the search goes on at the start of the row.
  catalog.ChooseCommand.Execute("barrel");
  EXPECT_EQ(hand.Selection.Value()->Position.Value(), Vec2(0, 3));
}

TEST_F(AreaEditorTest, AThingPickedUpStaysUntilItsCopyExists) {
  Add("barrel", {2, 3});
  hand.ConfirmCommand.Execute();
  std::vector<ObjectChoiceModel::Entities> found;
  // The first point is close enough to the barrel at (2, 3); the second is two cells away.
  for (const Vec2 point : {Vec2{2.3f, 3}, Vec2{4, 3}}) {
    editor.ObjectQueries.Add(point).Subscribe(owner, [&](const auto& objects) { found.push_back(objects); });
  }
  ASSERT_THAT(found, ElementsAre(SizeIs(1), IsEmpty()));

  // Without its prefab, no copy for the hand can be made. The barrel must then stay in the level,
  // and a message is shown.
  const Ref<GameObject> prefab = std::exchange(look.FindSecond("barrel")->Prefab, nullptr);
  editor.EditObjectCommand.Execute(found[0][0]);
  EXPECT_THAT(Things(), SizeIs(1));
  EXPECT_THAT(said, SizeIs(1));

  look.FindSecond("barrel")->Prefab = prefab;
  editor.EditObjectCommand.Execute(found[0][0]);
  EXPECT_THAT(Things(), IsEmpty());
  // Execute returns false if the command is not available at the moment.
  EXPECT_FALSE(editor.EditObjectCommand.Execute(nullptr)) << "the hand is full";
  hand.CancelCommand.Execute();
  EXPECT_THAT(Things(), IsEmpty()) << "it is removed";
}

TEST_F(AreaEditorTest, ALevelGrowsAndIsPassedOnAsItIs) {
  Add("barrel", {2, 3});
  hand.ConfirmCommand.Execute();
  // The first pair adds a column before the level, which moves the barrel from x = 2 to 3; the
  // second adds a row behind it, which moves nothing.
  editor.ResizeCommand.Execute({{1, 0}, {0, 1}});
  stage.Steps(5);
  EXPECT_EQ(level->Size.Value(), Vec2Int(11, 11));
  EXPECT_THAT(Things(), ElementsAre("barrel " + ToText({3, 3})));

  flow::AreaScreenSignals::Area copy;
  screen.Copy.Subscribe(owner, [&](const auto& area) { copy = area; });
  // The level has neither entrance nor exit, so the editor asks before it passes the level on.
  AnswerAll(PromptRequest::Confirmed);
  editor.CopyAreaCommand.Execute();
  stage.Step();
  ASSERT_TRUE(copy);
  EXPECT_TRUE(copy->IsPending);
  // The steps of the history have no name, but the level passed on keeps it.
  EXPECT_EQ(copy->Record.Name, "Cave");
  EXPECT_THAT(copy->Cells->Items, SizeIs(1));

  editor.ShareCommand.Execute();
  editor.ShareCommand.Execute();
  const auto files = Files::FilesIn(Files::DataFolder() + "/shared");
  ASSERT_THAT(files, SizeIs(1)) << "only what was shared last";
  // Not named again: it is there for Parse, which is given only the text and no look.
  const app::LevelLookCatalog looks({look});
  const auto shared = CellArea::Parse(Files::Read(Files::DataFolder() + "/shared/" + files[0]));
  EXPECT_THAT(shared->Cells->Items, SizeIs(1));
  EXPECT_THAT(Outside::Get().calls.back(), testing::HasSubstr(files[0]));
}

TEST_F(AreaEditorTest, TwoTapsShareTheLevelsOnce) {
  const auto cave = std::make_shared<CellArea>();
  cave->Record = app::AreaRecord("cave", {10, 10}, look, "Cave");
  // One seed for each of the 10 by 10 cells.
  cave->Cells->Seeds.resize(100);
  engine::Run(files.SaveArea(cave));
  // Both exports are started before either is waited for, like two quick taps.
  engine::Run(exporter.ExportAllAsync());
  engine::Run(exporter.ExportAllAsync());
  exporter.ExportArea(cave);  // removes what was shared before
  // The work alternates between worker threads and the loop, so several rounds of both are needed.
  for (int i = 0; i < 10; ++i) {
    Loop::WaitForWorkers();
    stage.Step();
  }
  EXPECT_THAT(said, SizeIs(2));
  // A single archive remains, although three exports were started.
  EXPECT_THAT(Files::FilesIn(Files::DataFolder() + "/shared"), ElementsAre(testing::EndsWith(".zip")));
  EXPECT_EQ(log.Count(LogLevel::Exception), 0);
}

TEST_F(AreaEditorTest, LabelsFollowTheirCells) {
  const auto labels = [this] {
    std::vector<std::string> texts;
    for (const auto* label : scene->FindAllInChildren<CellStateLabel>()) texts.push_back(label->Get<Label>().Text());
    return texts;
  };
  editor.ShowLabels.Set(true);
  // One per cell of the level; the rock around it has none.
  EXPECT_THAT(labels(), SizeIs(100));
  editor.Brush.Set(static_cast<int>(BlockKind::Stone));
  Tap({4, 5});
  // The label has changed with its cell, without being switched off and on.
  EXPECT_THAT(labels(), testing::Contains("Stone\n4, 5"));
  // Takes away the last column, which leaves 9 by 10 cells.
  editor.ResizeCommand.Execute({{0, 0}, {-1, 0}});
  stage.Steps(5);
  EXPECT_THAT(labels(), SizeIs(90));
  editor.ShowLabels.Set(false);
  EXPECT_THAT(labels(), IsEmpty());
}

TEST_F(AreaEditorTest, AsksBeforeUnsavedChangesAreLost) {
  int left = 0;
  screen.Restart.Subscribe(owner, [&] { ++left; });
  editor.Brush.Set(static_cast<int>(BlockKind::Earth));
  Tap({1, 1});
  AnswerAll(PromptRequest::Declined);
  // Painting has changed the level, so leaving asks first, and declining keeps the editor open.
  editor.LeaveCommand.Execute();
  stage.Step();
  EXPECT_EQ(left, 0);
  // The declining subscription has to go before the confirming one is added.
  answers.Clear();
  AnswerAll(PromptRequest::Confirmed);
  editor.LeaveCommand.Execute();
  stage.Step();
  EXPECT_EQ(left, 1);
  EXPECT_EQ(editor.State.Value(), EditorState::Inactive);

  screen.NewArea.Execute(app::AreaRecord("hall", {5, 5}, look, "Hall"));
  stage.Steps(5);
  // No step is needed this time: without a question, the editor leaves at once.
  editor.LeaveCommand.Execute();
  EXPECT_EQ(left, 2);
  EXPECT_THAT(asked, SizeIs(2)) << "nothing has changed";
}

TEST_F(AreaEditorTest, AThingInHandStaysInItsLevel) {
  const app::LevelLookCatalog looks({look});
  // Picks up the barrel while a question is open, both before the test play and before leaving.
  // The barrel is in the level again for the second one, because passing the level on has put it
  // down.
  dialogs.Requests.Subscribe(owner, [this](const auto& request) {
    editor.EditObjectCommand.Execute(level->Objects[0]);  // its press began before the question appeared
    request.Publish(PromptRequest::Confirmed);
    request.Complete();
  });
  Add("barrel", {2, 2});
  hand.ConfirmCommand.Execute();
  std::shared_ptr<CellArea> played;
  screen.Copy.Subscribe(owner, [&](const auto& area) { played = area; });
  editor.CopyAreaCommand.Execute();
  stage.Step();
  // The barrel was in hand when the prompt was confirmed, and is still part of the level played.
  EXPECT_THAT(played->Cells->Items, SizeIs(1));
  editor.LeaveCommand.Execute();
  stage.Step();
  EXPECT_FALSE(hand.Selection.Value());
}

TEST_F(AreaEditorTest, PuttingAThingBackIsNoChange) {
  for (const char* thing : {"barrel", "crate"}) {
    Add(thing, {2, 2});
    hand.ConfirmCommand.Execute();
  }
  // From here on, HasChanged compares with the level that has both things.
  history.MarkSaved("level", history.LastStep());
  // Picked up and put down in the same place.
  editor.EditObjectCommand.Execute(level->Objects[0]);
  hand.ConfirmCommand.Execute();
  // A new thing that is cancelled was never part of the level.
  Add("barrel", {3, 3});
  hand.CancelCommand.Execute();
  EXPECT_FALSE(history.HasChanged());

  editor.EditObjectCommand.Execute(level->Objects[0]);
  // The thing is still in hand here; resizing has to put it down first, or the draft would hold
  // only one.
  editor.ResizeCommand.Execute({{0, 0}, {1, 0}});
  stage.Steps(5);
  const app::LevelLookCatalog looks({look});
  EXPECT_THAT(history.FindDraft("level", &CellArea::Parse)->Cells->Items, SizeIs(2)) << "it is not missing there";
}

TEST_F(AreaEditorTest, StepsAreUndoneOneByOne) {
  const app::LevelLookCatalog looks({look});
  // Subscribed after the level was opened, so only later changes count. An undo keeps the same
  // look and must leave the catalog alone.
  catalog.Categories.Changes().Subscribe(owner, [] { ADD_FAILURE() << "the catalog starts again"; });
  Add("barrel", {9, 2});
  hand.ConfirmCommand.Execute();
  // Leaves the columns 0 to 8, so the barrel at x = 9 has no cell any more.
  editor.ResizeCommand.Execute({{0, 0}, {-1, 0}});
  stage.Steps(5);
  EXPECT_THAT(Things(), IsEmpty()) << "it was where the level has shrunk";
  // Opening a level switches to painting, but an undo must leave this state as it is.
  editor.State.Set(EditorState::Arranging);
  editor.StepBackCommand.Execute();
  stage.Steps(5);
  EXPECT_EQ(level->Size.Value(), Vec2Int(10, 10));
  EXPECT_THAT(Things(), SizeIs(1));
  EXPECT_EQ(editor.State.Value(), EditorState::Arranging);
  // The first step back undid the resizing, this one undoes the barrel. Only the level as it was
  // opened remains, so there is nothing more to undo.
  editor.StepBackCommand.Execute();
  stage.Steps(5);
  EXPECT_THAT(Things(), IsEmpty());
  EXPECT_FALSE(editor.StepBackCommand.CanExecute().Value());

  Add("barrel", {9, 2});
  hand.ConfirmCommand.Execute();
  editor.ResizeCommand.Execute({{0, 0}, {1, 0}});
  editor.StepBackCommand.Execute();  // while the larger level is still being built
  stage.Steps(5);
  EXPECT_EQ(level->Size.Value(), Vec2Int(10, 10));
  EXPECT_THAT(Things(), SizeIs(1));
}

TEST_F(AreaEditorTest, NobodyNeedsToWaitForAnUndo) {
  const app::LevelLookCatalog looks({look});
  Add("barrel", {1, 2});
  hand.ConfirmCommand.Execute();
  editor.StepBackCommand.Execute();
  // The undo is still rebuilding the level, and finishing it must not take the crate out of hand.
  Add("crate", {3, 2});
  stage.Steps(5);
  EXPECT_EQ(editor.State.Value(), EditorState::Placing);
  hand.ConfirmCommand.Execute();
  editor.StepBackCommand.Execute();
  // The undo has brought back the level as opened, so leaving asks nothing. The steps below show
  // that the unfinished rebuilding does not wake the editor again.
  editor.LeaveCommand.Execute();
  stage.Steps(5);
  EXPECT_EQ(editor.State.Value(), EditorState::Inactive);
}

TEST_F(AreaEditorTest, AThingCanBePickedUpRightAfterAnUndo) {
  const app::LevelLookCatalog looks({look});
  // Counts the things in the latest step of the history, which can differ from those on the board.
  const auto inDraft = [this] { return CellArea::Parse(history.LastStep())->Cells->Items.size(); };
  for (const char* thing : {"barrel", "crate", "barrel"}) {
    Add(thing, {2, 2});
    hand.ConfirmCommand.Execute();
  }
  editor.StepBackCommand.Execute();
  editor.EditObjectCommand.Execute(level->Objects[0]);  // while the level is still being rebuilt
  stage.Steps(5);
  EXPECT_EQ(inDraft(), 2) << "it is only in hand";
  hand.CancelCommand.Execute();
  // Cancelling removes the thing picked up, and that is a step: of the two left after the undo,
  // one remains.
  EXPECT_EQ(inDraft(), 1);

  editor.StepBackCommand.Execute();
  // The press comes before the level is rebuilt, the drag after it; the two must still belong
  // together.
  pointer.PointerDown.Publish({.position = {2, 2}});
  stage.Steps(5);
  editor.EditObjectCommand.Execute(level->Objects[0]);
  pointer.Dragged.Publish({.phase = PointerPhase::Moved, .from = {2, 2}, .to = {5, 3}});
  EXPECT_EQ(hand.Selection.Value()->Position.Value(), Vec2(5, 3)) << "it follows the finger";
}

TEST_F(AreaEditorTest, UndoWorksAfterATestPlay) {
  for (const char* thing : {"barrel", "crate"}) {
    Add(thing, {2, 2});
    hand.ConfirmCommand.Execute();
  }
  // Putting the thing back moves it to the end of the list, so the order differs from the last
  // step although nothing else does.
  editor.EditObjectCommand.Execute(level->Objects[0]);
  hand.ConfirmCommand.Execute();  // where it was
  // Stands in for saving and reopening the level. Time and name are cleared as the editor does for
  // its steps, so the text can match the last one and the earlier steps stay available.
  screen.Copy.Subscribe(owner, [this](const auto& played) {
    history.MarkSaved("level", history.LastStep());
    played->Record.CreatedAt = {};
    played->Record.Name.clear();
    history.Begin("level", ToJson(*played));  // what the editor opens after the play
  });
  AnswerAll(PromptRequest::Confirmed);
  editor.CopyAreaCommand.Execute();
  stage.Step();
  EXPECT_THAT(asked, SizeIs(1));
  EXPECT_TRUE(history.CanStepBack.Value());
}

TEST_F(AreaEditorTest, ReportsWhatALevelLacksBeforeATestPlay) {
  int tries = 0;
  screen.Copy.Subscribe(owner, [&] { ++tries; });
  AnswerAll(PromptRequest::Declined);
  // These flags make the barrel the entrance and the crate the exit.
  look.FindSecond("barrel")->Flags = app::WorldObjectDefinition::Entrance;
  look.FindThird("crate")->Flags = app::WorldObjectDefinition::Exit;
  // The first round tries the empty level, the second one with only the barrel; the crate is added
  // after that.
  for (const char* thing : {"barrel", "crate"}) {
    editor.CopyAreaCommand.Execute();
    stage.Step();
    EXPECT_EQ(tries, 0);
    Add(thing, {2, 2});
    hand.ConfirmCommand.Execute();
  }
  // Both are there now, so no question is asked and the level is passed on without a step of the
  // stage.
  editor.CopyAreaCommand.Execute();
  EXPECT_EQ(tries, 1);
  EXPECT_THAT(asked, ElementsAre(app::Localization::Get("editor.noWays"), app::Localization::Get("editor.noExit")));
}

}  // namespace
}  // namespace ui
