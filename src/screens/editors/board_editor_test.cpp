/*
 * Drives the map editor through commands and pointer events, and checks the board, the saved
 * record and the shared files that result. The fixture gathers its models in one container and
 * opens a map with two levels, cave and store. A test usually puts a thing in hand with Add, then
 * confirms or cancels it before it takes the next. Work that is spread over frames, such as
 * opening or rebuilding the map, needs the stage to be stepped before its result can be checked.
 */
#include "screens/editors/board_editor.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "app/content/tile_content_library.h"
#include "app/saved/progress_data_store.h"
#include "engine/assets/assets.h"
#include "engine/assets/object_file.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/data/json.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/requests/prompt_queue.h"
#include "foundation/cells/grid_coords.h"

namespace ui {
namespace {

using namespace engine;
using app::AreaLoader;
using testing::Contains;
using testing::ElementsAre;
using testing::SizeIs;

// The editor on the game's own board.
struct BoardEditorTest : testing::Test {
  // The order matters: the models are bound first, the board is made from them, its signals are
  // bound, and only then is the editor made, since its Construct asks for those signals. The map
  // is opened last, when the editor is there to hear of it.
  BoardEditorTest() {
    container.Bind<board::BoardChangeLog>().From(changes);
    container.Bind<foundation::RectModel>();
    container.Bind<CameraRig>();
    container.Bind<app::LevelStateHolder>().From(levels);
    container.Bind<ObjectPointerEvents>().From(pointer);
    container.Bind<world::EntitySpawner>();
    container.Bind<BoardModeModel>().As<ObjectChoiceModel>().From(editor);
    container.Bind<LevelEditorModel>().From(hand);
    container.Bind<CatalogModel>().From(catalog);
    container.Bind<flow::AreaSetupSignals>().From(map);
    container.Bind<app::DialogService>();
    container.Bind<flow::PromptQueue>();
    container.Bind<AreaExporter>().From(exporter);
    container.Bind<app::MessageService>().From(messages);
    container.Bind<app::EditHistory>().From(history);
    board = &MakeFromPrefab<board::GridBoard>(container, *Assets::Find<GameObject>("map_parts/view")).Signals();
    container.Bind<board::BoardSignals>().From(*board);
    MakeEditor();

    for (const char* level : {"cave", "store"}) {
      own.Add(level);
      own.areas[level]->Record.Config = app::LevelLookCatalog::FirstItem();
    }
    own.listed = {"cave", "store"};
    areas.EnsureCurrentArea();
    map.Opened.Execute(&areas);
    // Opening takes several frames. The limit of 100 lets a test fail on its own checks instead of
    // hanging if the editor does not reach Arranging.
    for (int i = 0; i < 100 && editor.State.Value() != EditorState::Arranging; ++i) stage.Step();
  }
  ~BoardEditorTest() override { areas.CurrentArea->GetConfig()->Clear(); }

  void MakeEditor() {
    const HoldWaking hold;
    // The parent of the labels is the child in this same text. Its canvas is placed in the world,
    // as CellGroupLabel requires.
    const auto text = R"({
      "name": "editor", "BoardEditor": {"labels": "windows/editor/labels", "labelParent": "#labels"},
      "children": [{"name": "labels", "RectTransform": {}, "Canvas": {"place": "world"}}]})";
    scene = ReadObject(ParseJson(text), "scene");
    Inject(*scene, container);
  }
  // Presses on the cell first, because the editor places a newly chosen thing where the pointer
  // last went down. The thing is then in hand but not yet confirmed, so the caller must confirm or
  // cancel it. The key must be one the catalog offers, or there is no selection to return.
  world::WorldEntity& Add(const char* key, Vec2Int cell) {
    pointer.PointerDown.Publish({.position = foundation::GridCoords::ToIsoWorld(cell).XY()});
    catalog.ChooseCommand.Execute(key);
    return *hand.Selection.Value();
  }
  // What it leads to, and what else it could lead to.
  static std::vector<std::string> Links(const world::WorldEntity& object, const char* key) {
    const auto& param = *object.FindParamDefinition(key);
    // The current value comes first, or an empty string if there is none, then the stored value of
    // each entry. A door that leads to cave and could also lead to store gives cave, cave, store.
    std::vector<std::string> links{param.Text.Value().value_or("")};
    for (const auto& [shown, stored] : *param.Spec->Entries) links.push_back(stored);
    return links;
  }

  // Members are destroyed from the bottom up, so the scene goes first, then the container, and
  // only then the models bound in it. A member that takes another in its constructor, as the
  // exporter takes files and messages, must stay below it.
  LogCapture log;
  TemporaryFolder folder;
  Stage stage;
  flow::TestAreas own{"Local"};
  flow::AreaContext areas{Named<AreaLoader, "Local">(own)};
  app::ProgressDataStore store;
  app::LevelStateHolder levels{store};
  foundation::AmountDefaults prices;
  board::BoardChangeLog changes{prices};
  ObjectPointerEvents pointer;
  BoardModeModel editor;
  app::EditHistory history;
  app::MessageService messages;
  app::AreaFileStore files;
  AreaExporter exporter{Outside::Get().sharing, files, messages};
  LevelEditorModel hand{EditorProjection::Isometric};
  CatalogModel catalog;
  flow::AreaSetupSignals map;
  Container container;
  board::BoardSignals* board = nullptr;
  Ref<GameObject> scene;
};

TEST_F(BoardEditorTest, OffersEachTargetOnlyOnce) {
  EXPECT_THAT(Links(Add("level", {2, 2}), "level"), ElementsAre("cave", "cave", "store"));
  hand.ConfirmCommand.Execute();
  // The first door holds cave, so store is the only target left and becomes the default.
  EXPECT_THAT(Links(Add("level", {4, 2}), "level"), ElementsAre("store", "store"));
  hand.ConfirmCommand.Execute();
  std::vector<std::string> said;
  messages.Show.Subscribe(*scene, [&](const std::string& text) { said.push_back(text); });
  EXPECT_THAT(Links(Add("level", {6, 2}), "level"), ElementsAre("")) << "there are no more";
  EXPECT_THAT(said, SizeIs(1)) << "and the player hears what to do";
  hand.CancelCommand.Execute();

  // Cancelling left two doors on the board. The first is picked up again: its own cave is offered,
  // while store is still held by the second.
  editor.EditObjectCommand.Execute(board->Objects[0]);
  EXPECT_THAT(Links(*hand.Selection.Value(), "level"), ElementsAre("cave", "cave")) << "its own stays";
  hand.ConfirmCommand.Execute();
  EXPECT_THAT(Links(Add("chest", {2, 4}), "timer"), ElementsAre("oldChest", "oldChest", "deepChest"));
}

TEST_F(BoardEditorTest, SavesTheThingInHand) {
  std::shared_ptr<app::AreaEntry> saved;
  map.Save.Subscribe(*scene, [&](const auto& entry) { saved = entry; });
  Add("barrel", {2, 2});
  hand.ConfirmCommand.Execute();
  Add("crate", {4, 4});
  // The crate is moved but not confirmed, so saving has to include it at its latest place. The
  // command takes a point in the world, while the saved position is in cells.
  hand.MoveCommand.Execute(foundation::GridCoords::ToIsoWorld({5, 1}).XY());
  editor.SaveCommand.Execute();
  ASSERT_TRUE(saved);
  ASSERT_THAT(saved->Content.Objects, SizeIs(2));
  EXPECT_EQ(saved->Content.Objects[1].Position, Vec2(5, 1));
}

TEST_F(BoardEditorTest, TheFingerThatPicksUpAThingCanDragItAway) {
  Add("barrel", {2, 2});
  hand.ConfirmCommand.Execute();
  // Sends one phase of a drag and returns where the thing in hand is afterwards. The press is
  // published before the thing is picked up, so that the same finger can go on to drag it.
  const auto drag = [this](Vec2Int from, Vec2Int to, PointerPhase phase) {
    const auto at = [](Vec2Int cell) { return foundation::GridCoords::ToIsoWorld(cell).XY(); };
    if (phase == PointerPhase::Began) pointer.PointerDown.Publish({.position = at(from)});
    // Only the first call finds the hand empty. Later calls keep the same thing selected, even
    // when the press is elsewhere.
    if (!hand.Selection.Value()) editor.EditObjectCommand.Execute(board->Objects[0]);
    pointer.Dragged.Publish({.phase = phase, .from = at(from), .to = at(to)});
    return hand.Selection.Value()->Position.Value();
  };
  drag({2, 2}, {2, 2}, PointerPhase::Began);
  EXPECT_EQ(drag({2, 2}, {5, 3}, PointerPhase::Moved), Vec2(5, 3));
  drag({5, 3}, {5, 3}, PointerPhase::Ended);
  // This press is on an empty cell away from the thing, so the movement that follows must leave it
  // at 5, 3.
  drag({8, 8}, {8, 8}, PointerPhase::Began);
  EXPECT_EQ(drag({8, 8}, {9, 9}, PointerPhase::Moved), Vec2(5, 3)) << "other drags move the view";
}

TEST_F(BoardEditorTest, AMapIsSharedWithItsLevels) {
  const auto share = [this] {
    editor.ShareCommand.Execute();
    return Files::FilesIn(Files::DataFolder() + "/shared");
  };
  Add("level", {2, 2});
  const auto sent = share();
  ASSERT_THAT(sent, ElementsAre(testing::EndsWith(".map"), "cave (cave).level"));
  const auto read = [](const std::string& name) { return Files::Read(Files::DataFolder() + "/shared/" + name); };
  const std::string cells = ToJson(*FromJson<app::CellArea>(read(sent[1])).Cells);
  // The map records a version for the level, derived from its id and its cells. Reading the cells
  // back from the shared file and deriving it again must give the same value.
  EXPECT_EQ(app::AreaEntry::Parse(read(sent[0]))->Record.Versions["cave"], app::DeriveId("cave", cells));

  own.key = "Production";
  // The former level file is gone from the listing, so a share must not leave the files of the
  // previous one in the folder.
  const auto copies = share();
  EXPECT_THAT(copies, testing::Not(testing::Contains("cave (cave).level"))) << "it is another level now";
  EXPECT_EQ(share(), copies) << "friends who get them again go on where they were";
}

TEST_F(BoardEditorTest, TheFirstThingAppearsInTheMiddle) {
  // No pointer press comes before this choice, unlike in Add, so the editor has to find a place
  // itself.
  catalog.ChooseCommand.Execute("chest");
  EXPECT_EQ(hand.Selection.Value()->Position.Value(), Vec2(4, 4));
}

TEST_F(BoardEditorTest, AMapGrowsWhenAThingIsPutBeyondItsEdge) {
  ASSERT_THAT(board->Tiles.Values(), SizeIs(100));
  Add("barrel", {12, 4});
  hand.ConfirmCommand.Execute();
  stage.Steps(5);
  // The map starts with 10 by 10 cells. A thing in column 12 needs columns 0 to 12, so it becomes
  // 13 by 10, which is 130.
  EXPECT_THAT(board->Tiles.Values(), SizeIs(130));
  EXPECT_THAT(board->Objects.Values(), SizeIs(1));
  // Both coordinates are cut to 49, the last cell of a map with 50 cells on a side.
  EXPECT_EQ(Add("barrel", {80, 80}).Position.Value(), Vec2(49, 49)) << "maps end somewhere";
  hand.CancelCommand.Execute();

  // One step back undoes the barrel and the growth it caused together.
  editor.StepBackCommand.Execute();
  stage.Steps(5);
  EXPECT_THAT(board->Tiles.Values(), SizeIs(100));
  EXPECT_THAT(board->Objects.Values(), SizeIs(0));
}

TEST_F(BoardEditorTest, AThingTakenWhileTheMapIsRebuiltStaysInHand) {
  Add("barrel", {2, 2});
  hand.ConfirmCommand.Execute();
  editor.StepBackCommand.Execute();
  // No frame has passed since the step back, so the crate is taken before the rebuild is over. The
  // steps below let it finish.
  Add("crate", {4, 4});
  stage.Steps(5);
  EXPECT_EQ(editor.State.Value(), EditorState::Placing);
}

TEST_F(BoardEditorTest, LabelsSayWhereThingsLead) {
  Add("level", {2, 2});
  hand.ConfirmCommand.Execute();
  editor.ShowLabels.Set(true);
  const auto labels = scene->FindAllInChildren<CellGroupLabel>();
  EXPECT_THAT(labels, SizeIs(board->Tiles.Count()));
  std::vector<std::string> texts;
  for (const auto* text : scene->FindAllInChildren<Label>()) texts.push_back(text->Text());
  // One thing stands on cell 2, 2: the count comes before the dot, the cell after it.
  EXPECT_THAT(texts, Contains("1 · 2, 2"));
  EXPECT_THAT(texts, Contains("cave"));
}

}  // namespace
}  // namespace ui
