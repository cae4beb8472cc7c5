/*
 * Plays the first map on a simulated stage and checks what taps and commands do to the wallet, the
 * progress and the signals. The fixture binds loaders and board into a container, injects a scene
 * that holds both controllers, loads the start area and enters the map, so a test begins with a
 * board at rest. Tests act through Tap or through the commands of BoardObjectSignals, let time
 * pass with Wait, Clock or single steps, and read back amounts, records and the requests gathered
 * in entered and panels. Amounts are often set just before the step that spends them, so a price
 * can be read from what is left.
 */
#include "screens/map/board_interaction_controller.h"

#include <nlohmann/json.hpp>

#include "app/saved/area_file_store.h"
#include "app/saved/built_in_area_catalog.h"
#include "board/grid_board.h"
#include "engine/assets/object_file.h"
#include "engine/graphics/sprite_renderer.h"
#include "engine/streams/worker.h"
#include "flow/area_context.h"
#include "flow/screen_signals.h"
#include "foundation/cells/grid_coords.h"
#include "screens/map/screens_for_test.h"
#include "services/shortfall_offer.h"

namespace ui {
namespace {

using namespace engine;
using app::StatRecord;
using app::TimedRecord;
using foundation::AmountKind;
using foundation::CellState;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// The tests rely on a flag, a door and a chest in these cells, so moving one of them in the map's
// data breaks them.
constexpr Vec2Int FlagCell{3, 1}, DoorCell{2, 5}, ChestCell{5, 3};
constexpr const char* OldStore = "9e7a2d10-41c3-4f6b-8a0d-77b0c5e20201";
constexpr const char* Chest = "oldChest";  // 10 energy, ten minutes; holds 120 coins and 2 gems

// The game's first map.
struct BoardInteractionTest : ScreensTest {
  // The order counts. Bindings come first, since the board and the scene are filled from the
  // container, and the start area has to be loaded before Enter hands the AreaContext to the map.
  BoardInteractionTest() {
    Container& container = run.container;
    auto& areas = *Assets::Find<app::BuiltInAreaCatalog>("levels/Production");
    container.Bind<app::AreaLoader>().Named("Local").From(areas);
    container.Bind<app::AreaLoader>().Named("Tutorial").From(*Assets::Find<app::BuiltInAreaCatalog>("levels/Tutorial"));
    container.Bind<flow::AreaContext>();
    container.Bind<flow::AreaSetupSignals>();
    container.Bind<foundation::RectModel>();
    container.Bind<ObjectPointerEvents>();
    container.Bind<world::EntitySpawner>();
    board = MakeFromPrefab<board::GridBoard>(container, *Assets::Find<GameObject>("map_parts/view"));
    container.Bind<board::BoardSignals>().From(board->Signals());
    {
      // Spans both reading and injecting, so the components have been given their services when
      // the hold ends.
      const HoldWaking hold;
      scene = ReadObject(ParseJson(R"({"children": [
        {"prefab": "map_parts/reward_fan"}, {"BoardInteractionController": {"effects": "#rewards"}, "TimedObjectController": {"effects": "#rewards"}}]})"),
                         "scene");
      Inject(*scene, container);
    }
    // Subscribed before the map is entered, so that nothing published on entry is missed.
    Map().Enter.Subscribe(run.player, [this](const std::string& id) { entered.push_back(id); });
    Signals().TimedPanelRequested.Subscribe(run.player,
                                            [this](const TimedPanelRequest& request) { panels.push_back(request); });
    engine::Run(run.Get<flow::AreaContext>().LoadStartAreaAsync(areas));
    Wait(1);
    Enter();
  }

  void Enter() {  // as the step of the scene does
    Map().Opened.Execute(&run.Get<flow::AreaContext>());
    // At most 500 steps of 0.02 s, ten seconds on the stage; a board that does not come to rest
    // fails the check below instead of hanging the run.
    for (int i = 0; i < 500 && !board->IsAtRest(); ++i) run.stage.Step(0.02f);
    ASSERT_TRUE(board->IsAtRest());
  }
  // Writes the cells straight into the progress, so opening them costs no energy here; the long
  // wait lets the board catch up.
  void OpenAll() {
    for (int x = 0; x < 10; ++x) {
      for (int y = 0; y < 10; ++y) Progress().AddCell({x, y});
    }
    Wait(60);
  }
  // Goes the way of a touch: the cell becomes a point in the world and is published as a pointer
  // event, so the cell has to be found again from that point.
  void Tap(Vec2Int cell) {
    run.Get<ObjectPointerEvents>().Tapped.Publish({.position = foundation::GridCoords::ToIsoWorld(cell).XY()});
    Wait(1);
  }

  flow::AreaSetupSignals& Map() { return run.Get<flow::AreaSetupSignals>(); }
  BoardObjectSignals& Signals() { return run.Get<BoardObjectSignals>(); }
  // Fetched anew at each call, because entering another map can put a different model in its
  // place; a kept reference would go on showing the former one.
  app::ProgressModel& Progress() { return *run.Get<app::LevelStateHolder>().Current().Value(); }
  TimedRecord ChestRecord() { return run.Get<app::ProgressService>().GetTimed(Chest); }

  Ref<board::GridBoard> board;
  Ref<GameObject> scene;
  std::vector<std::string> entered;
  std::vector<TimedPanelRequest> panels;
};

// 3 energy less one price of 2 leaves 1, which shows that the second tap on the same cell took
// nothing.
TEST_F(BoardInteractionTest, ACellOpensForItsPriceOnce) {
  run.SetAmount(AmountKind::Energy, 3);
  Tap({0, 3});
  Tap({0, 3});
  EXPECT_TRUE(Progress().OpenedCells.Contains({0, 3}));
  EXPECT_EQ(run.Amount(AmountKind::Energy), 1);

  // The 1 energy left is short of the price of 2, so this tap opens the offer and the cell stays
  // closed until gems have paid for it.
  Tap({1, 3});
  auto& offer = run.Get<services::ShortfallOffer>();
  EXPECT_TRUE(offer.IsOpen.Value());
  EXPECT_FALSE(Progress().OpenedCells.Contains({1, 3}));
  run.SetAmount(AmountKind::Gems, 50);
  offer.PayCommand.Execute();
  EXPECT_TRUE(Progress().OpenedCells.Contains({1, 3}));

  Wait(1);
  EXPECT_THAT(said, IsEmpty());
  Tap({4, 1});
  EXPECT_THAT(said, SizeIs(1)) << "the flag beside it comes first";
}

TEST_F(BoardInteractionTest, AFlagPaysOnceAndWaitsWhileTheStoreIsFull) {
  auto& stars = run.Get<app::Wallet>().Get(AmountKind::Stars);
  stars.Set({AmountKind::Stars, 10, 10});
  Tap(FlagCell);
  EXPECT_THAT(said, SizeIs(1));
  EXPECT_EQ(stars.Value().Amount, 10);

  // From 7 stars the flag adds 5. The second tap changes nothing and adds no message, so the one
  // from the full store is still the only one.
  stars.Set({AmountKind::Stars, 7, 0});
  Tap(FlagCell);
  Tap(FlagCell);
  EXPECT_EQ(stars.Value().Amount, 7 + 5);
  EXPECT_THAT(said, SizeIs(1));

  // The component stands on the same object as the label it refers to, and has to show the 12
  // stars just reached.
  GameObject& progress =
      ReadObject(ParseJson(R"({"name": "a", "Label": {}, "StarProgressText": {"label": "#a"}})"), "a");
  Inject(progress, run.container);
  EXPECT_THAT(progress.Get<Label>().Text(), testing::StartsWith("12/"));
}

TEST_F(BoardInteractionTest, StarsLeftInTheFirstLevelsDoNotCount) {
  // StarsInLevels is negative until the count has finished, so the loop steps until then, for ten
  // seconds at most.
  for (int i = 0; i < 1000 && Signals().StarsInLevels.Value() < 0; ++i) run.stage.Step(0.01f);
  constexpr int StarsOfADoor = 4;
  EXPECT_EQ(Signals().StarsInLevels.Value(), board->Signals().StatObjects.Count() * StarsOfADoor);
}

// The level was won with 2 of 3 stars, which leaves 1, and the star lying in the level has not
// been picked up, which makes 2.
TEST_F(BoardInteractionTest, StarsOverlookedAreThoseLeftInLevelsThatWereWon) {
  Progress().SetPendingStat(StatRecord::CreateCompleted(OldStore, 2, false));
  for (int i = 0; i < 1000 && Signals().StarsInLevels.Value() < 0; ++i) run.stage.Step(0.01f);
  EXPECT_EQ(Signals().StarsOverlooked.Value(), 1 + 1) << "one for coins, and one that lies there";
}

// Both maps lead to the same level, as when another player has remixed the player's map and sent it back.
TEST_F(BoardInteractionTest, StarsFoundOnAnotherMapCountOnceTheLevelIsWonHere) {
  // The lambda captures nothing: loader and wallet are passed as parameters, which a coroutine
  // keeps in its own frame for as long as it runs.
  engine::Run([](Owner&, app::AreaLoader* levels, app::Wallet* wallet) -> Task<> {
    const auto level = co_await levels->LoadArea(OldStore, true);
    for (const auto& thing : level->Cells->Items) wallet->MarkCollected(OldStore, thing.Id, thing.DefinitionId);
  }(run.player, run.Get<flow::AreaContext>().Loader, &run.Get<app::Wallet>()));
  // The things were marked as collected before the level counts as won here. Winning it then
  // brings 3 stars for the result and 1 for the star found, 4 in total.
  Progress().SetPendingStat(StatRecord::CreateCompleted(OldStore, 3, true));
  for (int i = 0; i < 1000 && Signals().StarsInLevels.Value() < 0; ++i) run.stage.Step(0.01f);
  EXPECT_EQ(run.Amount(AmountKind::Stars), 3 + 1);
}

TEST_F(BoardInteractionTest, AMissingMapOfTheGameLeadsBackAndKeepsTheProgress) {
  app::ContentLoader config;
  config.Key = "gone";
  auto& areas = run.Get<flow::AreaContext>();
  areas.CurrentArea = std::make_shared<app::AreaEntry>();
  areas.CurrentArea->Record = app::AreaEntryRecord(config);
  // Must not be zero, or the comparison at the end would hold even if the progress had been
  // emptied.
  const int levels = Progress().Stats.Count();
  EXPECT_GT(levels, 0);
  int left = 0;
  Map().Return.Subscribe(run.player, [&] { ++left; });
  Map().Opened.Execute(&areas);
  Wait(1);
  EXPECT_EQ(left, 1);
  EXPECT_EQ(Progress().Stats.Count(), levels);
}

TEST_F(BoardInteractionTest, ADoorShowsItsLevelAndLeadsThereForItsPrice) {
  std::vector<AreaOpenRequest> doors;
  Signals().AreaOpened.Subscribe(run.player, [&](const AreaOpenRequest& request) { doors.push_back(request); });
  OpenAll();
  Tap(DoorCell);
  for (int i = 0; i < 1000 && doors.empty(); ++i) run.stage.Step(0.01f);  // the look of the level loads
  ASSERT_THAT(doors, SizeIs(1)) << testing::PrintToString(log.Texts());
  EXPECT_EQ(doors[0].Cells->Record.Name, "The old store");
  EXPECT_GT(doors[0].States->GetRecords().Count(), 0);

  // The level costs 4 energy, so 3 must neither lead there nor be spent.
  run.SetAmount(AmountKind::Energy, 3);
  Signals().OpenAreaCommand.Execute(doors[0].Cells);
  EXPECT_THAT(entered, IsEmpty()) << "there is not enough energy";

  // 9 less 4 leaves 5. The second command comes before any step of the stage, so the first has to
  // block it at once.
  run.SetAmount(AmountKind::Energy, 9);
  Signals().OpenAreaCommand.Execute(doors[0].Cells);
  Signals().OpenAreaCommand.Execute(doors[0].Cells);
  EXPECT_THAT(entered, ElementsAre(OldStore));
  EXPECT_EQ(run.Amount(AmountKind::Energy), 5) << "a double tap pays once";
  EXPECT_EQ(Progress().EnsureStat(OldStore).Status, StatRecord::Started);

  // Completes the level from the map, without playing it; the result is there only after some time
  // on the stage.
  Signals().CompleteAreaCommand.Execute(doors[0].Cells);
  Wait(1);
  EXPECT_TRUE(Progress().EnsureStat(OldStore).IsCompleted());
}

TEST_F(BoardInteractionTest, AChestIsPaidForThenOpenedThenEmptied) {
  OpenAll();
  Tap(ChestCell);
  ASSERT_THAT(panels, SizeIs(1));
  const app::TimedContent& content = *panels[0].Definition;
  // One short of the price of 10: the record has to stay Created, and the same command works once
  // the tenth is there.
  run.SetAmount(AmountKind::Energy, 9);
  Signals().StartTimedCommand.Execute(content);
  EXPECT_EQ(ChestRecord().Kind, TimedRecord::Created);
  run.SetAmount(AmountKind::Energy, 10);
  Signals().StartTimedCommand.Execute(content);
  EXPECT_EQ(ChestRecord().Kind, TimedRecord::Running);
  EXPECT_EQ(run.Amount(AmountKind::Energy), 0);

  Tap(ChestCell);
  EXPECT_THAT(panels, SizeIs(2)) << "it is in progress";
  // Ten minutes are up. The first tap empties the chest without a panel, and the second must not
  // pay again: 120 coins and 2 gems are the contents of one chest.
  Clock::Advance(TimeSpan::FromSeconds(600));
  Tap(ChestCell);
  Tap(ChestCell);
  EXPECT_THAT(panels, SizeIs(2));
  EXPECT_EQ(run.Amount(AmountKind::Coins), 120);
  EXPECT_EQ(run.Amount(AmountKind::Gems), 2);
}

// Each case sets the timer anew and shortens it in its own way; the gems left of 10 tell what that
// cost.
TEST_F(BoardInteractionTest, VideosAndGemsShortenTheWait) {
  struct Case {
    const char* name;
    int running;  // of how many seconds; 0: not begun
    std::function<void(const TimedPanelRequest&)> shorten;
    int gems;  // left of 10
  };
  OpenAll();
  Tap(ChestCell);
  // A copy, whose Record is from the time of the tap; the cases below replace it with the current
  // one before they use the request.
  const TimedPanelRequest request = panels.at(0);
  int shops = 0;
  run.Get<app::ShopRequest>().Open.Subscribe(run.player, [&] { ++shops; });
  const auto skip = [&](const TimedPanelRequest& now) {
    Signals().SkipTimerCommand.Execute(now);
    Signals().SkipTimerCommand.Execute(now);  // a double tap pays once
  };
  for (const Case& c : {
           // 46 seconds are less than a minute and cost one gem, even though the command is given
           // twice.
           Case{"a gem a minute at first", 46, skip, 9},
           Case{"a video takes half an hour", 1700,
                [&](const TimedPanelRequest& now) {
                  Signals().WatchAdCommand.Execute(now);
                  run.outside.questions.Answer("watched");
                  run.stage.Steps(2);
                },
                10},
           Case{"a gift", 0,
                [&](const TimedPanelRequest& now) { Signals().FinishTimedCommand.Execute(*now.Definition); }, 10},
       }) {
    SCOPED_TRACE(c.name);
    run.SetAmount(AmountKind::Gems, 10);
    // Sets the record directly, so the chest is neither paid for nor waited for; 0 leaves it not
    // begun.
    Progress().Timers.Set(Chest, c.running ? TimedRecord::Start(Chest, c.running) : TimedRecord::Create(Chest));
    TimedPanelRequest now = request;
    now.Record = ChestRecord();
    c.shorten(now);
    Clock::Advance(TimeSpan::FromSeconds(0.1));
    EXPECT_TRUE(ChestRecord().IsTimerDone());
    EXPECT_EQ(run.Amount(AmountKind::Gems), c.gems);
  }

  // The gift has left 10 gems, too few for 80000 seconds, which is over 22 hours. Nothing is
  // shortened, and both commands of the double tap open the shop, as nothing was paid that could
  // block the second.
  Progress().Timers.Set(Chest, TimedRecord::Start(Chest, 80000));
  TimedPanelRequest dear = request;
  dear.Record = ChestRecord();
  skip(dear);
  EXPECT_FALSE(ChestRecord().IsTimerDone());
  EXPECT_EQ(shops, 2) << "each time";
}

TEST_F(BoardInteractionTest, ALateVideoStillShortensTheWait) {
  OpenAll();
  Tap(ChestCell);
  Signals().StartTimedCommand.Execute(*panels.at(0).Definition);
  // The video takes 5 seconds to appear and the scene is gone by then, so the 6 seconds below are
  // waited without the controllers. The reward must still reach the record, which is kept by
  // ProgressService.
  run.outside.ads.secondsToShow = 5;
  Signals().WatchAdCommand.Execute(panels[0]);
  Signals().WatchAdCommand.Execute(panels[0]);  // nothing seems to happen
  scene->Destroy();                             // the player goes elsewhere
  Wait(6);
  run.outside.questions.Answer("watched");
  Wait(1);
  EXPECT_TRUE(ChestRecord().IsTimerDone());
}

TEST_F(BoardInteractionTest, ObjectsWithoutATargetSaySo) {
  // Puts an object on the board and activates it directly, past the pointer and the state of its
  // cell. The newest object is the last in the list, so nothing else may be placed in between.
  const auto place = [&](const char* id, Vec2 cell, std::map<std::string, std::optional<std::string>> params) {
    board->Signals().PlaceRequests.Execute({.Id = id, .DefinitionId = id, .Position = cell, .Params = params});
    Signals().ObjectActivated.Publish(dynamic_cast<board::BoardObjectBase&>(*board->Signals().Objects.Values().back()));
    Wait(1);
  };
  place("chest", {8, 8}, {});
  EXPECT_THAT(said, SizeIs(1));
  // The object names a level, but one that cannot be found, which has to be reported like a
  // missing name.
  place("level", {9, 8}, {{"level", "filled up"}});
  EXPECT_THAT(said, SizeIs(2));
}

TEST_F(BoardInteractionTest, AMapBuiltByThePlayerPaysOnlyIntoItself) {
  app::AreaFileStore own;
  // Gives 30 stars to the wallet before the player's own map is entered; they must be untouched at
  // the end.
  run.Get<app::Wallet>().PayCurrent(30);
  run.Get<flow::AreaContext>().Loader = &own;
  Map().Opened.Execute(&run.Get<flow::AreaContext>());
  // The former map stays current until the new one has loaded. Waiting for the worker jobs in each
  // round keeps the result from depending on how fast the threads are.
  for (int i = 0; i < 100 && !Progress().IsOfPlayer(); ++i) {
    WorkerJob::WaitForAll();
    run.stage.Step(0.02f);
  }
  Wait(2);
  run.SetAmount(AmountKind::Energy, 100);
  Tap(FlagCell);
  OpenAll();
  Tap(ChestCell);
  Signals().StartTimedCommand.Execute(*panels.at(0).Definition);
  Clock::Advance(TimeSpan::FromSeconds(601));
  Tap(ChestCell);
  // The flag and the chest pay 5 each into the amount of this map, while the stars, coins and gems
  // of the game stay as they were.
  EXPECT_EQ(run.Get<app::Wallet>().GetCurrent().Value().Amount, 5 + 5);
  EXPECT_EQ(run.Amount(AmountKind::Stars), 30);
  EXPECT_EQ(run.Amount(AmountKind::Coins) + run.Amount(AmountKind::Gems), 0);
}

TEST_F(BoardInteractionTest, AMapOfAnotherPlayerHasItsOwnProgress) {
  const auto& map = run.Get<flow::AreaContext>().CurrentArea;
  // Set before entering, since that is when the progress is chosen; the key keeps it apart from
  // the player's own progress on the same map.
  map->IsShared = true;
  Enter();
  EXPECT_EQ(Progress().ProfileKey, "Shared " + map->GetId());
}

TEST_F(BoardInteractionTest, AnEmptyMapCostsNoEnergy) {
  const auto config = run.Get<flow::AreaContext>().CurrentArea->GetConfig();
  // Built from the same config but without cells, so the tap finds nothing to open and only a
  // message may follow.
  board->Signals().BuildRequests.Execute(std::make_shared<app::AreaEntry>(app::AreaEntryRecord(config)));
  Wait(3);
  Tap({0, 3});
  EXPECT_THAT(said, SizeIs(1));
  EXPECT_EQ(run.Amount(AmountKind::Energy), app::Wallet::StartEnergy);
}

// The player has no coins left whenever there is a chest, and no network. Energy comes back, so every cell can still be
// opened.
TEST_F(BoardInteractionTest, APlayerWithoutCoinsCanStillOpenTheWholeMap) {
  const auto& tiles = board->Signals().Tiles;
  const auto isOpen = [](const auto& tile) {
    return tile->CellState.Value() >= CellState::Open && tile->CellState.Value() != CellState::Blocked;
  };
  // Does the one thing a player could do with this tile and tells whether its state changed, which
  // is what keeps the loop below going.
  const auto use = [&](const board::TileModel& tile) {
    const CellState before = tile.CellState.Value();
    if (before != CellState::Marked && before != CellState::Blocked) return false;
    const auto* const door =
        tile.Occupants.Count() > 0 ? dynamic_cast<board::StatBoardObject*>(tile.Occupants[0].Get()) : nullptr;
    // Stands in for playing the level: its price is paid, and it is won with 0 stars, the poorest
    // result that still opens the way.
    if (before == CellState::Blocked && door) {
      if (!run.Get<app::Wallet>().AddAmount(-run.prices.StartArea)) return false;
      Progress().MergeStat(StatRecord::CreateCompleted(door->GetStatKey(), 0, false));
    } else if (run.Get<app::Wallet>().CanAfford(run.prices.OpenCell)) {
      Tap(tile.CellPosition.Value());
      // A tap on a chest only asks for the panel, so the chest is started here as the player would
      // do there.
      if (!panels.empty()) Signals().StartTimedCommand.Execute(*panels.back().Definition);
      panels.clear();
    }
    Wait(2);
    return tile.CellState.Value() != before;
  };
  int sittings = 0;
  for (; sittings < 30 && !std::ranges::all_of(tiles, isOpen); ++sittings) {
    // Goes over the tiles until a whole round changes nothing, because an opened cell can make one
    // usable that was passed earlier in the round.
    for (bool hasActed = true; hasActed;) {
      hasActed = false;
      // A copy of the list, so that the loop does not depend on what happens to the board's list
      // while cells open.
      for (const auto& tile : std::vector(tiles.Values())) {
        // Emptied before each tile, or the contents of a chest could pay for what energy should.
        for (const AmountKind kind : {AmountKind::Coins, AmountKind::Gems}) run.SetAmount(kind, 0);
        hasActed |= use(*tile);
      }
    }
    Clock::Advance(TimeSpan::FromMinutes(20));  // until all energy is back
    Wait(1);
  }
  EXPECT_TRUE(std::ranges::all_of(tiles, isOpen));
  // A lower bound as well, so that prices which let the map be opened in a few sittings fail too.
  EXPECT_GE(sittings, 6) << "enough for several sittings";
}

TEST_F(BoardInteractionTest, ShowsTheResultOfTheLastLevelOnceTheMapIsVisible) {
  auto& progress = run.Get<app::ProgressService>();
  progress.SetPendingStat(StatRecord::CreateCompleted(OldStore, 3, true));
  // The pending result is not merged at once; it has to wait until the board can show the change.
  EXPECT_FALSE(progress.GetStat(OldStore).IsCompleted());
  Wait(1.1f);
  EXPECT_TRUE(progress.GetStat(OldStore).IsCompleted());

  progress.SetPendingStat(StatRecord::CreateCompleted("cave", 3, true));
  Enter();
  Wait(2);
  EXPECT_FALSE(progress.GetStat("cave").IsCompleted()) << "only after the first build";
}

}  // namespace
}  // namespace ui
