// A level from the request to show it until the result is saved, with the real view; the test plays the character.
#include <gmock/gmock.h>

#include "app/saved/player_flags.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "board/level_for_test.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/device/outside.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/screen_signals.h"
#include "flow/shutters/shutter_for_test.h"
#include "flow/shutters/window_stack.h"
#include "flow/steps/level_progression.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/models/three_value_model.h"
#include "gameplay/level/level_result_controller.h"
#include "gameplay/level/level_start.h"
#include "gameplay/level/result_actions.h"
#include "services/ads_manager.h"

namespace gameplay {
namespace {

using namespace engine;
using app::AreaLoader;
using foundation::AmountKind;
using foundation::SceneId;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

// Wires the real services, the view and both level controllers in one container. The container is
// declared last and so destroyed first, while the stage, the loader and the content that its
// objects use still exist.
struct LevelScene {
  LevelScene() {
    container.Bind<ui::ObjectPointerEvents>();
    container.Bind<foundation::RectModel>();
    container.Bind<ui::CameraRig>();
    container.Bind<world::EntitySpawner>();
    container.Bind<board::LevelObjectStates>();
    container.Bind<world::FactoryHolder>();
    // Both arguments are the Reset of the same level states, so one signal serves for both.
    container.Bind<world::BehaviourResets>().From([](board::LevelObjectStates& level) {
      return std::make_unique<world::BehaviourResets>(level.Reset, level.Reset);
    });
    container.Bind<world::UpdateDispatcher>();
    // NonLazy because no test asks for it, yet it has to exist; the same goes for LevelStart
    // below.
    container.Bind<board::ObjectCollectionTracker>().NonLazy();
    container.Bind<foundation::ReactiveStateModel>();
    container.Bind<CharacterContext>();

    container.Bind<app::Wallet>();
    container.Bind<app::ProgressDataStore>();
    container.Bind<app::LevelStateHolder>();
    container.Bind<app::ProgressService>();
    container.Bind<foundation::AmountDefaults>().From(*foundation::AmountDefaults::Instance());
    container.Bind<app::PlayerFlags>();
    container.Bind<foundation::ThreeValueModel>();
    // One loader answers to all three names, so it does not matter which of them a service asks
    // for.
    for (const char* name : {"Local", "Tutorial", "Production"}) container.Bind<AreaLoader>().Named(name).From(loader);
    container.Bind<flow::SceneLoadState>();
    container.Bind<flow::WindowStack>();
    container.Bind<flow::AreaContext>();
    container.Bind<flow::LevelProgression>();
    container.Bind<flow::TimeScaleStack>();
    container.Bind<flow::AreaScreenSignals>();
    container.Bind<flow::ResultWindowModel>();

    // The view is made by hand from its prefab and then bound as a finished object, together with
    // its signals, because the controllers below take both from the container.
    auto& view = MakeFromPrefab<board::TileWorldView>(container, *Assets::Find<GameObject>("level_parts/view"));
    container.Bind<board::TileWorldView>().From(view);
    container.Bind<board::TileWorldSignals>().From(view.Signals());
    container.Bind<LevelResultHolder>();
    container.Bind<LevelStart>().NonLazy();
    container.Bind<LevelResultController>().NonLazy();
    // Comes after the last binding. The fixtures below fetch their references once this
    // constructor is done.
    container.Start();
  }
  // Runs before any member is destroyed, so the look is emptied while the stage it was loaded for
  // is still there.
  ~LevelScene() { look.Clear(); }

  TemporaryFolder folder;
  board::LevelContentForTest content;
  LogCapture log;
  Stage stage;
  app::TileContentLibrary& look = content.LoadLook(stage);
  flow::TestAreas loader{"Local"};
  Owner test;
  Container container;
};

// Adds the moves of a player to the scene. Its references can be fetched from the container in
// their initializers because the LevelScene base is built first.
struct LevelTest : testing::Test, LevelScene {
  LevelTest() {
    // LevelStart places the character once in each start, so a value in placedAt shows that a
    // level has begun.
    character.PlaceCommand.Subscribe(test, [this](Vec2 place) { placedAt = place; });
  }

  // Three coins, the special thing of the level, and ground with a hole in it.
  std::shared_ptr<app::CellArea> MakeLevel() {
    // Each call makes a new area with the same record name "level". What the wallet has stored
    // under that name therefore still applies, while LevelStart sees another area and not a retry.
    auto area = std::make_shared<app::CellArea>();
    area->Record = app::AreaRecord("level", {3, 3}, look);
    // Nine seeds for 3 by 3 cells. The fifth, for the middle cell (1, 1), is 0 and leaves it free.
    for (const int kind : {1, 1, 1, 2, 0, 2, 2, 0, 2}) area->Cells->Seeds.push_back({.Kind = kind});
    // The coins have ids of one letter so that Take can be given several in one string; the gem
    // has a longer id and must be marked directly.
    for (const auto& [id, key] : {std::pair("a", "coin"), {"b", "coin"}, {"c", "coin"}, {"gem", "gem"}}) {
      area->Cells->Items.push_back({.Version = 1, .Id = id, .DefinitionId = key, .Position = {1, 1}, .Scale = 1});
    }
    return area;
  }
  // Loading and building go on over several frames, so the steps are needed before the level can
  // be played.
  void Show(const std::shared_ptr<app::CellArea>& area) {
    screen.ShowArea.Execute(area);
    stage.Steps(20);
  }
  // Reads each letter as the id of one object: "ab" collects a and b. It goes straight to the
  // registry, without moving the character there.
  void Take(const std::string& ids) {
    for (const char id : ids) states.Registry.MarkCollectedNow(std::string(1, id));
  }
  // The loss is not recorded at once, hence the steps while the character is halted. It is set
  // back to Idle so that the next attempt does not begin with a beaten character.
  void Lose() {
    character.Kind.Set(MotionKind::Halted);
    stage.Steps(30);
    character.Kind.Set(MotionKind::Idle);
  }
  int Has(AmountKind kind) { return wallet.Get(kind).Value().Amount; }
  const LevelResult& Result() const { return results.Result.Value(); }

  std::optional<Vec2> placedAt;
  CharacterContext& character = container.Get<CharacterContext>();
  flow::AreaScreenSignals& screen = container.Get<flow::AreaScreenSignals>();
  board::LevelObjectStates& states = container.Get<board::LevelObjectStates>();
  LevelResultHolder& results = container.Get<LevelResultHolder>();
  app::Wallet& wallet = container.Get<app::Wallet>();
};

TEST_F(LevelTest, StartsInAFreeCellOnceItIsBuilt) {
  // Set beforehand, so that the check two lines below proves that ShowArea takes it back.
  screen.IsReady.Set(true);
  screen.ShowArea.Execute(MakeLevel());
  EXPECT_FALSE(screen.IsReady.Value());
  stage.Steps(20);
  EXPECT_TRUE(screen.IsReady.Value());
  // The level has no entry, so the place comes from FindFreePlace: column 0 and cell (1, 0) are
  // ground, and (1, 1) is the first free cell.
  EXPECT_EQ(placedAt, Vec2(1, 1));
}

TEST_F(LevelTest, ReturnsIfThereIsNoLevel) {
  bool isOver = false;
  screen.Restart.Subscribe(test, [&] { isOver = true; });
  // A null area must neither crash nor leave the screen waiting: it asks to leave and still
  // reports ready.
  Show(nullptr);
  EXPECT_TRUE(isOver);
  EXPECT_TRUE(screen.IsReady.Value()) << "otherwise the shutter would stay closed";
  EXPECT_THAT(log.Texts(), testing::Contains(HasSubstr("no level was chosen")));
}

// One star for each of the three coins. With a and b kept from before, a win with c gives 2 saved
// and 3 in all. In the lost row, b and c are dropped again and the 1 from before remains.
TEST_F(LevelTest, StarsAreForAllCoinsThePlayerHasKept) {
  const struct {
    std::string before, now;
    bool isWon;
    int starsSaved, stars;
  } plays[] = {{"", "", true, 0, 0},
               {"", "ab", true, 0, 2},
               {"ab", "c", true, 2, 3},
               {"a", "bc", false, 1, 1},
               {"", "abc", true, 0, 3}};
  for (const auto& [before, now, isWon, starsSaved, stars] : plays) {
    // The rows share one wallet, so the coins of the previous row have to go first.
    wallet.ResetCollected();
    // Marked before Show, so that these coins count as kept from an earlier play.
    for (const char id : before) wallet.MarkCollected("level", std::string(1, id), "coin");
    Show(MakeLevel());
    Take(now);
    // Lose returns void, and both branches of the conditional need the same type, hence the cast.
    isWon ? static_cast<void>(character.SignalCommand.Execute()) : Lose();
    EXPECT_EQ(Result().Kind, isWon ? LevelOutcome::Won : LevelOutcome::Lost);
    EXPECT_EQ(Result().StarsSaved, starsSaved) << before << " " << now;
    EXPECT_EQ(Result().Stars, stars) << before << " " << now;
  }
}

TEST_F(LevelTest, PaysForCollectedTreasureOnce) {
  Show(MakeLevel());
  Take("ab");
  states.Registry.MarkCollectedNow("gem");
  character.SignalCommand.Execute();
  // The first end of an attempt counts: neither a second win nor a later loss may change the
  // result or pay again.
  character.SignalCommand.Execute();
  Lose();
  EXPECT_EQ(Result().Kind, LevelOutcome::Won);
  // Two coins bring 10. The gem adds nothing to this kind: the video test takes the same two
  // without it and doubles 10 to 20.
  EXPECT_EQ(Has(AmountKind::Coins), 10);
  EXPECT_THAT(wallet.GetCollected("level"), ElementsAre(Pair("a", "coin"), Pair("b", "coin"), Pair("gem", "gem")));

  // The new area has the same record name, so a and b are known as collected. The second win pays
  // nothing and reports them as 2 saved stars.
  Show(MakeLevel());
  EXPECT_FALSE(Result().HasEnded());
  character.SignalCommand.Execute();
  EXPECT_EQ(Has(AmountKind::Coins), 10);
  EXPECT_EQ(Result().StarsSaved, 2);
}

TEST_F(LevelTest, LostAttemptsAndTestPlaysPayNothing) {
  Show(MakeLevel());
  Take("abc");
  Lose();
  auto tried = MakeLevel();
  // A test play still counts its stars, but neither pays, nor marks anything as collected, nor
  // offers a video.
  tried->IgnoresSavedProgress = true;
  Show(tried);
  Take("abc");
  character.SignalCommand.Execute();
  EXPECT_EQ(Result().Stars, 3);
  EXPECT_EQ(Has(AmountKind::Coins), 0);
  EXPECT_TRUE(wallet.GetCollected("level").empty());
  EXPECT_FALSE(container.Get<LevelResultController>().CanDoubleReward().Value());
}

TEST_F(LevelTest, TheMapReceivesTheResult) {
  app::ContentLoader map;
  map.Key = "map_00";
  // A map has to be started first, since results are recorded on it.
  container.Get<app::LevelStateHolder>().Start(map, "Local");
  auto& progress = container.Get<app::ProgressService>();
  // Plays the level with one coin taken and returns its record. The result is still pending after
  // the end, so it is committed before it is read.
  const auto play = [&](bool isWon) {
    Show(MakeLevel());
    Take("a");
    isWon ? static_cast<void>(character.SignalCommand.Execute()) : Lose();
    progress.CommitPendingStat();
    return progress.GetStat("level");
  };
  EXPECT_FALSE(play(false).IsCompleted());
  const app::StatRecord won = play(true);
  EXPECT_TRUE(won.IsCompleted());
  EXPECT_EQ(won.Value, 1);
  EXPECT_FALSE(won.Option) << "the special thing is still there";

  // The level was completed when it had fewer objects.
  wallet.CurrentKind = AmountKind::Gems;
  // A better record than one coin can give: 3 stars and the special thing. Neither the loss nor
  // the win that follows may lower it or pay for it.
  progress.MergeStat(app::StatRecord::CreateCompleted("level", 3, true));
  for (const bool isWon : {false, true}) {
    // Read anew in each round, so that the check is about this round's payment alone.
    const int paid = Has(AmountKind::Gems);
    const app::StatRecord now = play(isWon);
    EXPECT_EQ(now.Value, 3);
    EXPECT_TRUE(now.Option);
    EXPECT_EQ(Has(AmountKind::Gems), paid) << "they were paid then";
  }
}

TEST_F(LevelTest, AVideoDoublesTheCoins) {
  services::AdsManager::Instance().Initialize();
  Show(MakeLevel());
  Take("ab");
  character.SignalCommand.Execute();
  auto& level = container.Get<LevelResultController>();
  EXPECT_TRUE(level.CanDoubleReward().Value());
  level.OfferDoubleReward();
  // Answers the request for the video as if it had been watched to the end; the step lets the
  // waiting code go on and pay.
  Outside::Get().questions.Answer("watched");
  stage.Step();
  // 10 for the two coins and 10 more for the video. The offer is then closed, so it cannot be used
  // twice.
  EXPECT_EQ(Has(AmountKind::Coins), 20);
  EXPECT_FALSE(level.CanDoubleReward().Value());
}

// What the result windows offer.
struct ResultActionsTest : LevelTest {
  // Sets the scene and the area before it creates the actions, because their constructor derives
  // the price and CanLeave from them once.
  void Begin(SceneId from, bool isTrial = false) {
    container.Get<foundation::ThreeValueModel>().StartFlow();
    areas.Code = from;
    areas.PendingArea = MakeLevel();
    areas.PendingArea->IgnoresSavedProgress = isTrial;
    // Areas that the progression puts on the stream reach the screen through this, which is how a
    // retry loads its level.
    screen.ShowArea.Follow(test, areas.AreaStream);
    container.Get<flow::WindowStack>().Register(shutter, 1);
    actions.emplace(model, results, container.Get<LevelResultController>(), screen, areas,
                    container.Get<flow::LevelProgression>(), container.Get<flow::TimeScaleStack>(), wallet,
                    container.Get<foundation::AmountDefaults>());
    screen.Restart.Subscribe(test, [this] { hasLeft = true; });
    Show(areas.PendingArea);
    // Forgets the first start, so that HasBegunAnew reports later ones.
    placedAt.reset();
  }
  // Reports the shutter as moved, which a replacement waits for, and gives it time to load. The
  // exchange empties placedAt, so each call tells about starts since the last one.
  bool HasBegunAnew() {
    shutter.isMoved.Publish();
    stage.Steps(30);
    return std::exchange(placedAt, std::nullopt).has_value();
  }

  flow::TestShutter shutter;
  flow::AreaContext& areas = container.Get<flow::AreaContext>();
  flow::ResultWindowModel& model = container.Get<flow::ResultWindowModel>();
  std::optional<ResultActions> actions;
  bool hasLeft = false;
};

TEST_F(ResultActionsTest, ARetryCostsEnergyAndLeavingIsFree) {
  Begin(SceneId::Map);
  const int price = model.Price.Value().Amount;
  // With a price of 0 the refused payment below would prove nothing.
  ASSERT_GT(price, 0);
  Lose();
  model.PayCommand.Execute();
  EXPECT_FALSE(HasBegunAnew()) << "nothing to pay with";
  // One more than the price, so that the 1 left over shows that it was paid exactly once.
  wallet.SetAmount({AmountKind::Energy, price + 1});
  model.PayCommand.Execute();
  EXPECT_TRUE(HasBegunAnew());
  EXPECT_EQ(Has(AmountKind::Energy), 1);
  EXPECT_FALSE(hasLeft);
  model.ContinueCommand.Execute();
  EXPECT_TRUE(hasLeft);
}

TEST_F(ResultActionsTest, RetriesInATestPlayAreFree) {
  // The wallet is empty, so the retry can succeed only because a trial sets the price to 0.
  Begin(SceneId::LevelEditor, true);
  Lose();
  model.PayCommand.Execute();
  EXPECT_TRUE(HasBegunAnew());
  EXPECT_TRUE(model.CanLeave.Value());
}

TEST_F(ResultActionsTest, TheFirstLevelsFollowEachOther) {
  Begin(SceneId::Tutorial);
  EXPECT_FALSE(model.CanLeave.Value());
  Lose();
  // After a loss in the first levels, continuing means trying the same level again, without
  // paying.
  model.ContinueCommand.Execute();
  EXPECT_TRUE(HasBegunAnew());
  character.SignalCommand.Execute();
  auto& player = container.Get<app::PlayerFlags>();
  // Read after the win, so that the increase is due to the Continue below.
  const int level = player.LevelIndex.Value();
  model.ContinueCommand.Execute();
  EXPECT_EQ(player.LevelIndex.Value(), level + 1);
  EXPECT_FALSE(hasLeft);
}

TEST_F(ResultActionsTest, TimeStandsStillBehindTheShutterAfterARetryInAPause) {
  Begin(SceneId::Map);
  wallet.SetAmount({AmountKind::Energy, 20});
  // The pause stops time first. Closing it lifts that stop, but paying adds another at once, which
  // holds until the new attempt replaces the result.
  model.IsOpen.Set(true);
  stage.Steps(60);
  model.IsOpen.Set(false);
  model.PayCommand.Execute();
  stage.Steps(60);
  // The shutter has not reported its movement yet, so the old level is still there and must not go
  // on.
  EXPECT_EQ(Clock::TimeScale(), 0);
  EXPECT_TRUE(HasBegunAnew());
  stage.Steps(60);
  EXPECT_EQ(Clock::TimeScale(), 1);
}

TEST_F(ResultActionsTest, ThePauseClosesWhenTheLevelEnds) {
  Begin(SceneId::Map);
  model.IsOpen.Set(true);
  // The win arrives while the pause is open; the result must close it, or time would stay stopped.
  character.SignalCommand.Execute();
  EXPECT_FALSE(model.IsOpen.Value());
}

TEST_F(ResultActionsTest, TheGameStandsStillDuringAPause) {
  Begin(SceneId::Map);
  model.IsOpen.Set(true);
  stage.Steps(60);
  EXPECT_EQ(Clock::TimeScale(), 0);
  model.IsOpen.Set(false);
  stage.Steps(60);
  EXPECT_EQ(Clock::TimeScale(), 1);
}

}  // namespace
}  // namespace gameplay
