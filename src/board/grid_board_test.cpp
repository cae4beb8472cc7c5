/*
 * Checks how a board turns a list of placed objects and a player's progress into cell states. The
 * fixture loads the content, binds the models the board needs and makes the board from its prefab.
 * A test then calls Build, taps or changes the progress, and steps the stage until the cells have
 * caught up. Progress belongs to the fixture and not to the map, so within a test it carries over
 * from one Build to the next. The later tests play a map of the game itself until nothing on it is
 * left to open.
 */
#include "board/grid_board.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "app/content/content_loader.h"
#include "app/saved/built_in_area_catalog.h"
#include "app/saved/progress_data_store.h"
#include "engine/assets/assets.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/objects/stage.h"
#include "foundation/cells/grid_coords.h"

namespace board {
namespace {

using namespace engine;
using app::AreaEntry;
using app::FlagRecord;
using app::PlacedObjectRecord;
using app::ProgressModel;
using app::StatRecord;
using app::TimedRecord;
using foundation::CellState;
using foundation::GridCoords;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// The id is made from the level's name, so two doors to one level share an id unless the test
// changes it.
PlacedObjectRecord Level(Vec2 place, std::string level = "cave") {
  return {.Id = "door to " + level, .DefinitionId = "level", .Position = place, .Params = {{"level", level}}};
}
PlacedObjectRecord Flag(Vec2 place) {
  return {.Id = "flag", .DefinitionId = "flag", .Position = place, .Params = {{"amount", "15"}}};
}
// Progress knows a chest by the name of its timer, "oldChest", and not by its id. A flag is known
// by its id.
PlacedObjectRecord Chest(Vec2 place) {
  return {.Id = "chest", .DefinitionId = "chest", .Position = place, .Params = {{"timer", "oldChest"}}};
}

// The game's own board and objects, on maps made here.
struct GridBoardTest : testing::Test {
  GridBoardTest() {
    // Loading moves on as the stage steps. The limit of 100 steps keeps a load that does not
    // finish from hanging the run.
    const Task<> load = config.LoadAsync();
    for (int i = 0; i < 100 && !load.IsDone(); ++i) stage.Step();
    // These come before MakeFromPrefab, because the board gets its models from the container while
    // it is being made.
    container.Bind<foundation::AmountDefaults>().From(prices);
    container.Bind<BoardChangeLog>().From(log);
    container.Bind<foundation::RectModel>().From(bounds);
    container.Bind<app::LevelStateHolder>().From(levels);
    container.Bind<ui::ObjectPointerEvents>().From(pointer);
    container.Bind<world::EntitySpawner>();
    board = &MakeFromPrefab<GridBoard>(container, *Assets::Find<GameObject>("map_parts/view"));
    board->Signals().Built.Subscribe(owner, [this] { ++built; });
    levels.Start(config, "Test");
  }
  // The content is a catalog item that the fixture merely refers to, so what was loaded into it
  // has to be cleared for the next test.
  ~GridBoardTest() override { config.Clear(); }

  // Looked up on each call, since a test can start another level and must then not hold on to the
  // earlier model. Needs a level that has been started.
  ProgressModel& Progress() { return *levels.Current().Value(); }
  BoardSignals& Signals() { return board->Signals(); }

  // Replaces the map but keeps the progress, so building the same objects twice shows what a
  // returning player would see. The single step lets the board take up the request; changes that
  // take longer need Settle.
  void Build(std::vector<PlacedObjectRecord> objects) {
    auto map = std::make_shared<AreaEntry>();
    map->Record = app::AreaEntryRecord(config);
    map->Content.Objects = std::move(objects);
    Signals().BuildRequests.Execute(map);
    stage.Step();
  }
  // 40 steps of 0.05 make 2 seconds.
  void Settle() { stage.Steps(40, 0.05f); }  // until no cell is changing
  // Goes through the pointer events the board listens to, aimed at the middle of the cell, so the
  // board itself must find the cell from a position.
  void Tap(Vec2Int cell) { pointer.Tapped.Publish({.position = GridCoords::ToIsoWorld(cell).XY()}); }
  // The cell must be on the built map: GetTile gives null outside it, and that is not checked
  // here.
  CellState StateAt(Vec2Int cell) { return board->GetTile(cell)->CellState.Value(); }
  // The states of the first rows and columns, with the first row at the bottom.
  std::vector<std::string> States(int size = 5) {
    // Rows are added from the highest y down, so the text looks like the map. In a size of 5, the
    // cell {3, 1} is the fourth digit of the fourth string.
    std::vector<std::string> rows;
    for (int y = size - 1; y >= 0; --y) {
      rows.emplace_back();
      for (int x = 0; x < size; ++x) rows.back() += std::to_string(static_cast<int>(StateAt({x, y})));
    }
    return rows;
  }
  std::vector<std::string> IdsOf(const std::vector<PlacedObjectRecord>& records) {
    std::vector<std::string> ids;
    for (const auto& record : records) ids.push_back(record.Id);
    return ids;
  }

  // Declared before the store, so it exists first and is removed last. Saved games that a test
  // copies into it are what the store reads.
  TemporaryFolder folder;
  Stage stage;
  Owner owner;
  app::ContentLoader& config = *app::MapCatalog::FirstItem();
  app::ProgressDataStore store;
  app::LevelStateHolder levels{store};
  foundation::AmountDefaults prices;
  BoardChangeLog log{prices};
  foundation::RectModel bounds;
  ui::ObjectPointerEvents pointer;
  Container container;
  GridBoard* board = nullptr;
  int built = 0;
};

TEST_F(GridBoardTest, StartsWithAFewOpenCellsWhoseNeighboursCanBeOpened) {
  Build({});
  // 0 is hidden, 1 marked and 3 open. The nine cells from {0, 0} to {2, 2} are open, and the six
  // that share a side with them are marked. {3, 3} touches them at a corner alone and stays
  // hidden.
  EXPECT_THAT(States(), ElementsAre("00000", "11100", "33310", "33310", "33310"));
  EXPECT_EQ(Signals().Tiles.Count(), 100);
  EXPECT_EQ(built, 1);
  // Open and marked cells reach from 0 to 3, which is four cells; one more on either side makes 6,
  // starting at -1.
  EXPECT_EQ(bounds.Value.Value(), Rect(-1, -1, 6, 6));
  EXPECT_EQ(log.MarkedCells.Count(), 6);
  EXPECT_EQ(log.MarkedCells[0].Stamp, prices.OpenCell);
  // The 100 tiles are 10 by 10, so x ends at 9.
  EXPECT_FALSE(board->GetTile({10, 0}));
  EXPECT_FALSE(board->GetTile({0, -1}));
}

TEST_F(GridBoardTest, AnOpenedCellMarksItsNeighboursOneAfterAnother) {
  std::vector<Vec2Int> tapped;
  // The board reports the tap and leaves the decision to the listener. Adding the cell to the
  // progress is what opens it.
  Signals().TileTapped.Subscribe(owner, [&](const BoardSignals::Tile& tile) {
    tapped.push_back(tile->CellPosition.Value());
    Progress().AddCell(tapped.back());
  });
  Tap({3, 1});
  EXPECT_THAT(tapped, IsEmpty()) << "there is no map";
  Build({});
  Tap({3, 1});
  // {1, 3} is marked as well and could be opened, but the change begun by the first tap is still
  // running, so this tap is dropped and not kept for later.
  Tap({1, 3});
  EXPECT_THAT(tapped, ElementsAre(Vec2Int{3, 1})) << "one thing at a time";

  // The opened cell changes in the first step and its neighbour in the second, so the two are
  // checked apart before Settle.
  stage.Step(0.05f);
  EXPECT_EQ(StateAt({3, 1}), CellState::Open);
  EXPECT_EQ(StateAt({4, 1}), CellState::Hidden);
  stage.Step(0.05f);
  EXPECT_EQ(StateAt({4, 1}), CellState::Marked);
  Settle();
  EXPECT_THAT(States(), ElementsAre("00000", "11100", "33310", "33331", "33310"));
  // The marked cell {4, 1} makes the map one wider, 7 instead of 6, while the height stays.
  EXPECT_EQ(bounds.Value.Value(), Rect(-1, -1, 7, 6));
  // {3, 1} is no longer marked and {4, 1} now is, so the count is 6 again.
  EXPECT_EQ(log.MarkedCells.Count(), 6);
}

TEST_F(GridBoardTest, ATapSelectsTheCellThatIsVisibleThere) {
  std::vector<Vec2Int> tapped;
  Signals().TileTapped.Subscribe(owner, [&](const auto& tile) { tapped.push_back(tile->CellPosition.Value()); });
  Build({Level({3, 1}), Level({8, 8}, "hidden")});
  for (const Vec2Int cell : {Vec2Int{3, 1}, Vec2Int{8, 8}}) {
    // Half a unit above the middle of a cell lies the next cell on the diagonal, so {8, 8} gives
    // {9, 9} while it is hidden. {3, 1} is revealed and takes the tap itself, though the flat grid
    // would say {4, 2}.
    pointer.Tapped.Publish({.position = GridCoords::ToIsoWorld(cell).XY() + Vec2{0, 0.5f}});
  }
  EXPECT_THAT(tapped, ElementsAre(Vec2Int{3, 1}, Vec2Int{9, 9}));
}

TEST_F(GridBoardTest, UnfinishedObjectsBlockTheCellsAroundThem) {
  struct Case {
    PlacedObjectRecord object;
    std::function<void()> finish;
  };
  // One object of each kind on the same cell, with the change in progress that finishes it. The
  // keys differ, so finishing one leaves the next unfinished.
  const Case cases[] = {
      {Level({3, 1}), [this] { Progress().MergeStat(StatRecord::CreateCompleted("cave", 3, false)); }},
      {Flag({3, 1}), [this] { Progress().MergeFlag(FlagRecord::CreateSet("flag")); }},
      {Chest({3, 1}), [this] { Progress().MergeTimed(TimedRecord::Complete("oldChest", 5)); }},
  };
  for (const Case& c : cases) {
    Build({c.object});
    // The object's own cell is 4 and the five around it that were not open yet are 2. The same
    // picture must come back for the second and third object, so cells freed by an earlier one may
    // not linger.
    const std::vector<std::string> held{"00000", "11100", "33322", "33342", "33322"};
    // Cells that were open stay open; those behind it open by themselves.
    const std::vector<std::string> free{"00000", "11111", "33333", "33353", "33333"};
    EXPECT_EQ(States(), held) << c.object.Id;
    c.finish();
    Settle();
    EXPECT_EQ(States(), free) << c.object.Id;
    // No change is played here: the states must follow from the progress alone, right after
    // building.
    Build({c.object});
    EXPECT_EQ(States(), free) << c.object.Id << ", the next time";
  }
}

TEST_F(GridBoardTest, ReportsObjectsThatBecomeVisible) {
  std::vector<Vec2> focus;
  Signals().Focus.Subscribe(owner, [&](Vec2 cell) { focus.push_back(cell); });
  Build({Flag({6, 6}), Level({3, 1})});
  EXPECT_THAT(log.StatCells.Values(), ElementsAre(StatCellEntry{{3, 1}, false, false, 0}));
  EXPECT_THAT(log.FlagCells.Values(), IsEmpty()) << "nobody has seen it yet";
  // Becoming visible is enough to start the level's record; the test itself has not touched it.
  EXPECT_EQ(Progress().Stats["cave"].Status, StatRecord::Started);
  EXPECT_EQ(focus.back(), Vec2(3, 1));

  Progress().MergeStat(StatRecord::CreateCompleted("cave", 2, true));
  Settle();
  // The entry for the cell is replaced, not joined by a second one.
  EXPECT_THAT(log.StatCells.Values(), ElementsAre(StatCellEntry{{3, 1}, true, true, 2}));
}

// It is next to another object that is not done.
TEST_F(GridBoardTest, ARunningChestStaysVisible) {
  Build({Level({3, 2}), Chest({3, 1})});
  ASSERT_EQ(StateAt({3, 1}), CellState::Blocked);
  // Starting the timer is not finishing it, so the cell has to stay blocked, both now and after
  // the map is built again.
  Progress().MergeTimed(TimedRecord::Start("oldChest", 60));
  Settle();
  EXPECT_EQ(StateAt({3, 1}), CellState::Blocked);
  EXPECT_EQ(log.TimedCells[0].Kind, TimedRecord::Running);
  Build({Level({3, 2}), Chest({3, 1})});
  EXPECT_EQ(StateAt({3, 1}), CellState::Blocked);
}

TEST_F(GridBoardTest, AnotherMapReplacesTheFirst) {
  Build({Flag({3, 1}), Level({5, 5})});
  Progress().AddCell({1, 3});  // a change that is still in progress
  // The first map goes while its cell is still opening. What is left of that change must not reach
  // the new tiles.
  Build({Chest({4, 4})});
  Settle();
  EXPECT_EQ(built, 2);
  EXPECT_EQ(Signals().Tiles.Count(), 100);
  EXPECT_THAT(IdsOf(board->CreateSnapshot()->Content.Objects), ElementsAre("chest"));
  EXPECT_EQ(Signals().FlagObjects.Count() + Signals().StatObjects.Count(), 0);
  EXPECT_THAT(board->GetObject().FindAllInChildren<BoardObjectBase>(true), SizeIs(1));
  EXPECT_THAT(board->GetObject().FindAllInChildren<FlagBoardObject>(true), IsEmpty());
}

TEST_F(GridBoardTest, SavingAMapLosesNothing) {
  EXPECT_THROW(board->CreateSnapshot(), InvalidOperationError);
  // Has to exist before Build, which is when the unknown definition is reported.
  LogCapture lines;
  PlacedObjectRecord unknown = Level({4, 4}, "mine");
  unknown.DefinitionId = "gate of another version";
  Progress().MergeStat(StatRecord::CreateCompleted("mine", 3, true));
  Progress().MergeStat(StatRecord::CreateCompleted("filled up long ago", 3, true));
  // Three things that are easily lost: a definition the game does not know, a position between
  // cells, and one outside the 10 by 10 cells.
  Build({unknown, Flag({2.5f, 6}), Level({15.5f, 3})});
  EXPECT_THAT(lines.Texts(), Contains(HasSubstr("gate of another version")));

  std::shared_ptr<AreaEntry> saved;
  // The answer arrives during Subscribe, so no step is needed before it is checked.
  Signals().SnapshotRequests.Add().Subscribe(owner, [&](const auto& map) { saved = map; });
  ASSERT_TRUE(saved);
  // The unknown object comes back after the known ones, although it was first in the list.
  EXPECT_THAT(IdsOf(saved->Content.Objects), ElementsAre("flag", "door to cave", "door to mine"));
  EXPECT_EQ(saved->Content.Objects[0].Position, Vec2(2.5f, 6));
  EXPECT_EQ(saved->Content.Objects[0].Params.at("amount"), "15");
  // The unknown object still names "mine", so that record stays. No object names the other level,
  // so its record is dropped.
  EXPECT_TRUE(Progress().Stats.Contains("mine"));
  EXPECT_FALSE(Progress().Stats.Contains("filled up long ago"));
}

TEST_F(GridBoardTest, ObjectsComeAndGo) {
  Build({Flag({3, 1})});
  LogCapture lines;
  Signals().PlaceRequests.Execute(Level({5, 5}));
  PlacedObjectRecord second = Level({6, 6});
  second.Id = "side door";
  Signals().PlaceRequests.Execute(second);
  // Exactly one message: the second door claims a key that the first already holds.
  EXPECT_THAT(lines.Texts(), ElementsAre(HasSubstr("share \"cave\"")));
  ASSERT_EQ(Signals().Objects.Count(), 3);
  const auto first = Signals().Objects[1], last = Signals().Objects[2];
  board->RegisterObject(*last);  // already registered
  EXPECT_EQ(Signals().Objects.Count(), 3);

  first->Despawn();
  stage.Step();
  // By now the key leads to the second door, so removing the first must not take the entry with
  // it.
  EXPECT_EQ(Signals().StatObjects["cave"], last) << "the key is the newer one's";
  EXPECT_THAT(board->GetTile({5, 5})->Occupants.Values(), IsEmpty());

  Signals().ReleaseRequests.Execute(Signals().Objects[0]);
  // A released object is missing from a snapshot at once, while its cell needs a step to change.
  EXPECT_THAT(IdsOf(board->CreateSnapshot()->Content.Objects), ElementsAre("side door"));
  stage.Step();
  EXPECT_EQ(StateAt({3, 1}), CellState::Marked);
}

struct OfTheGame {
  std::vector<app::AreaRecord> Levels;
  std::shared_ptr<AreaEntry> Map;
};
// The name is taken by value, because a coroutine keeps its own copy across co_await but would
// keep just a reference otherwise.
Task<> Read(Owner&, std::string map, OfTheGame* game) {
  auto& areas = *Assets::Find<app::BuiltInAreaCatalog>("levels/Production");
  game->Levels = co_await areas.ListAreas();
  game->Map = co_await areas.LoadEntry(map);
}

struct FirstMapTest : GridBoardTest {
  FirstMapTest() { engine::Run(Read(owner, config.Key, &game)); }

  // Opens and finishes everything that is revealed, until nothing is left.
  void PlayToTheEnd() {
    // Each pass acts on the states it finds and then waits 10 seconds for what follows from them.
    // It ends with a pass that finds no marked or blocked cell.
    for (bool hasChanged = true; hasChanged;) {
      hasChanged = false;
      for (const auto& tile : Signals().Tiles) {
        const CellState state = tile->CellState.Value();
        if (state == CellState::Marked) Progress().AddCell(tile->CellPosition.Value());
        if (state == CellState::Blocked) Finish(*tile);
        hasChanged |= state == CellState::Marked || state == CellState::Blocked;
      }
      stage.Steps(200, 0.05f);
    }
    // A cell that is still hidden now could not be reached by playing.
    for (const auto& tile : Signals().Tiles) {
      EXPECT_GE(tile->CellState.Value(), CellState::Open) << ToText(foundation::CellCoord(tile->CellPosition.Value()));
    }
  }
  void Finish(const TileModel& tile) {
    for (const auto& object : tile.Occupants) {
      if (const auto* level = dynamic_cast<StatBoardObject*>(object.Get())) {
        // The object's key must also exist in the game's data, or a player could not finish it.
        EXPECT_THAT(game.Levels, Contains(testing::Field(&app::AreaRecord::Id, level->GetStatKey())));
        Progress().MergeStat(StatRecord::CreateCompleted(level->GetStatKey(), 0, false));
      } else if (const auto* chest = dynamic_cast<TimedBoardObject*>(object.Get())) {
        EXPECT_TRUE(config.FindByKey(chest->GetTimedKey())) << chest->GetTimedKey();
        Progress().MergeTimed(TimedRecord::Complete(chest->GetTimedKey(), 0));
      } else {
        Progress().MergeFlag(FlagRecord::CreateSet(object->GetId()));
      }
    }
  }

  OfTheGame game;
};

TEST_F(FirstMapTest, CanBeOpenedToItsLastCell) {
  Build(game.Map->Content.Objects);
  EXPECT_EQ(Signals().Objects.Count(), static_cast<int>(game.Map->Content.Objects.size()));
  PlayToTheEnd();
}

// When this player started, the objects on the map were in other places.
TEST_F(FirstMapTest, APlayerOfAnEarlierVersionContinuesWhereTheyWere) {
  std::filesystem::copy("tests/saved_game", folder.Path(), std::filesystem::copy_options::recursive);
  levels.Start(config, "Production");
  // A copy made before Build, since building can change the progress.
  const app::ProgressData before = Progress().ToRecord();
  Build(game.Map->Content.Objects);
  int won = 0;
  for (const StatRecord& level : before.Stats) {
    if (!level.IsCompleted()) continue;
    ++won;
    EXPECT_TRUE(Progress().Stats[level.Id].IsCompleted());
    EXPECT_EQ(StateAt(Signals().StatObjects[level.Id]->OccupiedCells().Value()[0].ToVector2Int()), CellState::Done);
  }
  // Keeps the test from passing with a save in which nothing was won.
  EXPECT_GE(won, 2);
  for (const Vec2Int cell : before.OpenedCells) EXPECT_GE(StateAt(cell), CellState::Open);
  PlayToTheEnd();
}

TEST(GridBoard, ListsNeighboursClockwise) {
  const auto from = [](Vec2Int first) { return GridBoard::GetNeighbours({5, 5}, first); };
  EXPECT_THAT(GridBoard::GetNeighbours({5, 5}),
              ElementsAre(Vec2Int{5, 6}, Vec2Int{6, 6}, Vec2Int{6, 5}, Vec2Int{6, 4}, Vec2Int{5, 4}, Vec2Int{4, 4},
                          Vec2Int{4, 5}, Vec2Int{4, 6}));
  EXPECT_EQ(from({-1, 0})[0], Vec2Int(4, 5));
  EXPECT_EQ(from({-1, 0})[1], Vec2Int(4, 6));
  // {3, 0} does not lead to a neighbour, so the list starts above, as it does by default.
  EXPECT_EQ(from({3, 0}), from({0, 1}));
}

}  // namespace
}  // namespace board
