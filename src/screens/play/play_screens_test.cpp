// The screens of a level, each as in the game.
#include <nlohmann/json.hpp>

#include "app/content/tile_content_library.h"
#include "app/saved/player_flags.h"
#include "app/saved/player_settings.h"
#include "engine/assets/object_file.h"
#include "flow/requests/haptic_requests.h"
#include "flow/requests/result_window_model.h"
#include "foundation/ticks/time_shortcut.h"
#include "gameplay/level/charge_spawner.h"
#include "gameplay/level/level_result.h"
#include "screens/map/screens_for_test.h"
#include "screens/play/area_offer_dialog.h"
#include "screens/play/boost_stack_panel.h"
#include "screens/play/collected_panel.h"
#include "screens/play/result_window.h"
#include "ui/framework/window_model.h"
#include "ui/gestures/camera_rig.h"

namespace ui {
namespace {

using namespace engine;
using foundation::AmountKind;
using foundation::AmountPair;
using gameplay::LevelOutcome;
using gameplay::MotionKind;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// These bindings sit in a base class because it is constructed before the members of
// PlayScreensTest, which fetch their services from the container.
struct PlayServices : ScreensTest {
  PlayServices() {
    run.container.Bind<foundation::ReactiveStateModel>();
    run.container.Bind<app::PlayerFlags>();
    run.container.Bind<gameplay::CharacterContext>();
    run.container.Bind<board::LevelObjectStates>();
    run.container.Bind<CameraRig>();
    run.container.Bind<gameplay::ChargeSpawner>();
    run.container.Bind<gameplay::LevelResultHolder>();
    run.container.Bind<flow::ResultWindowModel>();
    run.container.Bind<flow::HapticRequests>();
  }
};

// A level with three coins and a gem, which the tests collect by marking records in the registry,
// without a character that walks to them.
struct PlayScreensTest : PlayServices {
  PlayScreensTest() {
    keg.Kind = 1;  // a helmet can be used without a character to wear it
    wallet.Ensure(*foundation::AmountDefaults::Instance());
    model.PayCommand.Subscribe(run.player, [this] { chosen.push_back("again"); });
    model.ContinueCommand.Subscribe(run.player, [this] { chosen.push_back("on"); });

    const Task<> load = look.LoadAsync();
    // The library loads in the background, so the stage has to step. The limit of 100 keeps a load
    // that never ends from hanging the test.
    for (int i = 0; i < 100 && !load.IsDone(); ++i) run.stage.Step();
    look.FindFirst("coin")->Reward = {AmountKind::Coins, 5};  // whatever it pays in the game
    area->Record = app::AreaRecord("level", {3, 3}, look);
    area->Record.Name = "The lake";
    // Three coins at 5 each make the 15 that the result window counts to. The coins have ids of
    // one letter, as Take reads each letter as an id; the gem has a longer one and is marked
    // directly.
    for (const auto& [id, key] : {std::pair("a", "coin"), {"b", "coin"}, {"c", "coin"}, {"gem", "gem"}}) {
      area->Cells->Items.push_back({.Version = 1, .Id = id, .DefinitionId = key, .Scale = 1});
    }
    states.Registry.AddPlaced(*area);
  }
  // look refers to an asset that the fixture does not own, so its content is not released with the
  // members.
  ~PlayScreensTest() override { look.Clear(); }

  void Take(const std::string& ids) {
    for (const char id : ids) states.Registry.MarkCollectedNow(std::string(1, id));
  }
  bool IsShown(const std::string& part) { return Part(part).IsActive(); }
  float TopOf(const std::string& part) { return Part(part).Get<RectTransform>().Position().y; }

  app::TileContentLibrary& look = *Assets::Find<app::TileContentLibrary>("level_parts/cellar");
  std::shared_ptr<app::CellArea> area = std::make_shared<app::CellArea>();
  app::Wallet& wallet = run.Get<app::Wallet>();
  flow::ResultWindowModel& model = run.Get<flow::ResultWindowModel>();
  board::LevelObjectStates& states = run.Get<board::LevelObjectStates>();
  gameplay::CharacterContext& character = run.Get<gameplay::CharacterContext>();
  // Shows which commands ran, in order. Leaving a level runs ContinueCommand too and so appears as
  // "on".
  std::vector<std::string> chosen;
};

// --- During play

struct PlayControlsTest : PlayScreensTest {
  // Starts on the ground with two charges and plenty of energy, so that a card can be used unless
  // a test takes one of these away.
  PlayControlsTest() {
    character.Kind.Set(MotionKind::Idle);
    Give(2);
    run.SetAmount(AmountKind::Energy, 100);
    Make<BoostStackPanel>("windows/play_controls");
  }

  void Give(int charges) {
    wallet.GetBoost(1).Set(app::RechargeState::Init(1, 0, charges, foundation::TimeShortcut::Now()));
  }
  int Charges() { return wallet.GetBoost(1).Value().Charges; }
  // The cards come before the template they are copied from.
  Button& Card() { return made->FindAllInChildren<BoostOfferView>().front()->Get<Button>(); }
};

TEST_F(PlayControlsTest, TheStackFoldsUpAfterABoostIsUsed) {
  const auto& shelf = Part("shelf").Get<CanvasGroup>();
  EXPECT_EQ(shelf.Alpha(), 0);
  EXPECT_FALSE(shelf.BlocksHits()) << "invisible controls cannot be used";
  Press("toggle");
  Wait(0.5f);
  EXPECT_EQ(shelf.Alpha(), 1);
  Card().Click();
  Wait(0.5f);
  EXPECT_EQ(Charges(), 1);
  EXPECT_EQ(shelf.Alpha(), 0);
}

// The exact price is enough and one less is not, while a jump forbids the boost even at the full
// price. The card may need a moment to follow, hence the waits. Without charges the whole part
// disappears, not just the use of the card.
TEST_F(PlayControlsTest, ABoostNeedsGroundAChargeAndItsPrice) {
  const int price = foundation::AmountDefaults::Instance()->UseBoost.Amount;
  const struct {
    MotionKind motion;
    int energy;
    bool canUse;
  } cases[] = {{MotionKind::Walk, price, true},
               {MotionKind::Walk, price - 1, false},
               {MotionKind::Jump, price, false},
               {MotionKind::Idle, price, true}};
  for (const auto& [motion, energy, canUse] : cases) {
    character.Kind.Set(motion);
    run.SetAmount(AmountKind::Energy, energy);
    Wait(0.1f);
    EXPECT_EQ(Card().IsInteractable(), canUse) << energy;
  }
  Give(0);
  Wait(0.1f);
  EXPECT_FALSE(IsShown("boosts"));
}

// Arriving hides the controls at once, whereas leaving fades them: after 0.3 seconds the top bar
// is there and the controls no longer react, and after 0.7 they are gone. The bars then take a
// tenth of the height each, from 0.9 up and from 0.1 down.
TEST_F(PlayControlsTest, DarkBarsReplaceThemWhileThereIsNothingToDo) {
  auto& controls = run.Get<foundation::ReactiveStateModel>();
  const auto& safe = Part("safe").Get<CanvasGroup>();
  Wait(1);
  EXPECT_FALSE(IsShown("top bar"));
  EXPECT_TRUE(safe.IsInteractable());

  character.Kind.Set(MotionKind::Arriving);
  EXPECT_EQ(safe.Alpha(), 0) << "the shutter is about to open";
  character.Kind.Set(MotionKind::Idle);
  Wait(0.7f);

  character.Kind.Set(MotionKind::Leaving);
  ASSERT_FALSE(controls.Visible.Value());
  Wait(0.3f);
  EXPECT_TRUE(IsShown("top bar"));
  EXPECT_FALSE(safe.IsInteractable());
  Wait(0.4f);
  EXPECT_EQ(safe.Alpha(), 0);
  EXPECT_FLOAT_EQ(Part("top bar").Get<RectTransform>().AnchorMin().y, 0.9f);
  EXPECT_FLOAT_EQ(Part("bottom bar").Get<RectTransform>().AnchorMax().y, 0.1f);
  character.Kind.Set(MotionKind::Idle);
  Wait(0.7f);
  EXPECT_FALSE(IsShown("top bar"));
  EXPECT_EQ(safe.Alpha(), 1);
}

// Each text joins the active labels of a badge, count before worth: two coins at 5 read "2×5". The
// gem reads just "1", because Setup switches off the worth label unless the worth is above 1.
TEST_F(PlayControlsTest, CountsTheTreasuresOfThisPlay) {
  const auto counts = [this] {
    std::vector<std::string> texts;
    for (auto* badge : made->FindAllInChildren<CollectedBadge>()) {
      texts.emplace_back();
      for (auto* label : badge->GetObject().FindAllInChildren<Label>()) {
        if (label->GetObject().IsActive()) texts.back() += label->Text();
      }
    }
    return texts;
  };
  EXPECT_GT(TopOf("found"), 50) << "above the screen";
  Take("a");
  Take("b");
  EXPECT_THAT(counts(), SizeIs(0)) << "the panel is still on its way";
  Wait(1);
  EXPECT_EQ(TopOf("found"), 0);
  EXPECT_THAT(counts(), ElementsAre("2×5"));
  Take("c");
  states.Registry.MarkCollectedNow("gem");
  Wait(0.5f);
  EXPECT_THAT(counts(), ElementsAre("3×5", "1"));

  // Starts over, with a find before the panel is gone.
  states.Registry.Clear();
  // Shorter than the 0.3 seconds of the way up, so the find has to stop Hide before its end
  // removes the badges.
  Wait(0.1f);
  states.Registry.AddPlaced(*area);
  Take("a");
  Wait(1);
  EXPECT_EQ(TopOf("found"), 0);
  states.Registry.Clear();
  Wait(1);
  EXPECT_GT(TopOf("found"), 50);
  EXPECT_THAT(counts(), SizeIs(0));
}

// --- The pause

struct PauseTest : PlayScreensTest {
  // The energy equals the price of a retry, so it is just enough and a small change of either tips
  // it.
  PauseTest() {
    run.container.Bind<app::PlayerSettings>();
    run.container.Bind<WindowModel>();
    Make<AreaOfferDialog>("windows/level_pause");
    model.Area.Set(area);
    model.Price.Set({AmountKind::Energy, 4});
    run.SetAmount(AmountKind::Energy, 4);
    Open();
  }
  void Open() {
    model.IsOpen.Set(true);
    Wait(0.5f);
  }
};

TEST_F(PauseTest, TheGameContinuesHoweverItCloses) {
  EXPECT_TRUE(IsOpen());
  EXPECT_EQ(Text("title"), "The lake");
  // The empty name chooses the back command. Two of the four ways add to chosen: retry gives
  // "again" and leave gives "on", while the button "on" and going back add nothing.
  for (const char* button : {"on", "retry", "leave", ""}) {
    Open();
    *button ? Press(button) : static_cast<void>(made->Get<UiViewBase>().State().BackCommand.Execute());
    EXPECT_FALSE(model.IsOpen.Value()) << button;
    Wait(0.5f);
    EXPECT_FALSE(IsOpen()) << button;
  }
  EXPECT_THAT(chosen, ElementsAre("again", "on"));
}

TEST_F(PauseTest, SaysThatTreasureIsPaidAtTheDoor) {
  EXPECT_FALSE(IsShown("finds"));
  Take("a");
  for (const bool isTrial : {false, true}) {
    area->IgnoresSavedProgress = isTrial;
    model.IsOpen.Set(false);
    Open();
    EXPECT_EQ(IsShown("finds"), !isTrial);
  }
}

// With 4 energy, a price of 3 can be paid and 5 cannot. A price in coins is checked against the
// coins, which do not suffice until 5 are set. A price of 0 needs no purse, so that part
// disappears.
TEST_F(PauseTest, ARetryHasAPrice) {
  EXPECT_TRUE(CanPress("retry"));
  model.Price.Set({AmountKind::Energy, 3});
  EXPECT_THAT(Text("purse"), HasSubstr("3"));
  model.Price.Set({AmountKind::Energy, 5});
  Wait(0.1f);
  EXPECT_FALSE(CanPress("retry"));
  model.Price.Set({AmountKind::Coins, 5});
  EXPECT_FALSE(CanPress("retry"));
  run.SetAmount(AmountKind::Coins, 5);
  EXPECT_TRUE(CanPress("retry"));
  model.Price.Set({AmountKind::Energy, 0});
  EXPECT_TRUE(CanPress("retry"));
  EXPECT_FALSE(IsShown("purse"));
}

TEST_F(PauseTest, TheFirstLevelsCannotBeLeft) {
  EXPECT_TRUE(IsShown("leave"));
  model.CanLeave.Set(false);
  EXPECT_FALSE(IsShown("leave"));
}

// --- The end

struct ResultWindowTest : PlayScreensTest {
  ResultWindowTest() {
    run.Get<flow::HapticRequests>().Requested.Subscribe(run.player, [this](app::HapticType type) { felt = type; });
    // A result exists before the window is made, and it must not open the window; the tests set
    // another one to end their own play.
    End(LevelOutcome::Won);
    Make<ResultWindow>("windows/result");
    model.Price.Set({AmountKind::Energy, 4});
  }
  void End(LevelOutcome kind) {
    // The summary is built from the registry at this moment, so finds must be taken before End. A
    // defeat gets an empty one.
    results.Result.Set({.Kind = kind,
                        .Summary = kind == LevelOutcome::Won
                                       ? board::ObjectCollectionTracker::BuildSummary(states.Registry)
                                       : board::LevelSummary(),
                        .Registry = &states.Registry});
  }
  std::vector<bool> Stars() {
    std::vector<bool> stars;
    for (auto* star : made->FindAllInChildren<TwoStateToggleView>()) stars.push_back(star->IsOn());
    return stars;
  }

  gameplay::LevelResultHolder& results = run.Get<gameplay::LevelResultHolder>();
  std::optional<app::HapticType> felt;
};

TEST_F(ResultWindowTest, StarsLightUpOneAfterAnother) {
  Wait(1);
  EXPECT_FALSE(IsOpen()) << "that was an earlier play";
  Take("ab");
  End(LevelOutcome::Won);
  EXPECT_EQ(felt, app::HapticType::Success);
  std::vector<std::vector<bool>> seen;
  // Samples 1.5 seconds in steps of 0.1 and keeps each new state, so two stars that light up
  // within the same step would fail the expectation.
  for (int i = 0; i < 15; ++i) {
    Wait(0.1f);
    if (seen.empty() || seen.back() != Stars()) seen.push_back(Stars());
  }
  EXPECT_THAT(seen, ElementsAre(ElementsAre(false, false, false), ElementsAre(true, false, false),
                                ElementsAre(true, true, false)));
  EXPECT_THAT(Text("counter"), HasSubstr("10</color> / 15"));
  EXPECT_EQ(made->FindAllInChildren<RewardCellView>().size(), 1u) << "the gem, which is still there";
  EXPECT_FALSE(IsShown("retry"));
  EXPECT_FALSE(IsShown("bonus")) << "no video is ready";
  Press("on");
  Wait(0.5f);
  EXPECT_FALSE(IsOpen());
  EXPECT_THAT(chosen, ElementsAre("on"));
}

TEST_F(ResultWindowTest, DesignsCanLeaveOutTheBoostsTheGlowAndTheCircleOfRewards) {
  for (const char* design : {R"({"prefab": "windows/play_controls", "BoostStackPanel": {"boosts": null}})",
                             R"({"prefab": "windows/result", "ResultWindow": {"glow": null, "rewardLayout": null}})"}) {
    // hold lasts to the end of the loop body, so the components get their services from Inject
    // before they wake.
    const HoldWaking hold;
    made = ReadObject(ParseJson(design), "design");
    Inject(*made, run.container);
  }
  End(LevelOutcome::Won);
  Wait(0.5f);
  EXPECT_TRUE(IsOpen());
  EXPECT_EQ(log.Count(LogLevel::Exception), 0);
}

TEST_F(ResultWindowTest, AVideoDoublesTheCoinsAndContinues) {
  Take("a");
  model.BonusAvailability.Set(true);
  End(LevelOutcome::Won);
  Wait(0.5f);
  EXPECT_THAT(Text("coins"), HasSubstr("5"));
  // Availability tells whether the video was watched: while it stays true after a press, the
  // window waits. When it turns false, the coins double from 5 to 10 and the window continues by
  // itself.
  Press("bonus");
  Wait(3);
  EXPECT_TRUE(IsOpen()) << "it was not watched to its end";
  Press("bonus");
  model.BonusAvailability.Set(false);
  EXPECT_THAT(Text("coins"), HasSubstr("10"));
  EXPECT_FALSE(IsShown("bonus"));
  Wait(2);
  EXPECT_FALSE(IsOpen());
  EXPECT_THAT(chosen, ElementsAre("on"));
}

// The window opens between 0.4 and 1.1 seconds after a defeat. A coin taken and a ready video
// still bring no coins or bonus. With 3 energy for a price of 4, it offers more and blocks the
// retry, until the fourth arrives.
TEST_F(ResultWindowTest, ADefeatCanBeRetriedOrLeft) {
  Take("a");
  model.BonusAvailability.Set(true);
  for (const char* button : {"retry", "leave"}) {
    run.SetAmount(AmountKind::Energy, 3);
    End(LevelOutcome::Lost);
    Wait(0.4f);
    EXPECT_FALSE(IsOpen()) << "the player should see what hit the character";
    Wait(0.7f);
    EXPECT_EQ(felt, app::HapticType::Error);
    for (const char* part : {"counter", "coins", "bonus", "on"}) EXPECT_FALSE(IsShown(part)) << part;
    EXPECT_FALSE(CanPress("retry"));
    EXPECT_TRUE(IsShown("more")) << "the player can get more";
    run.SetAmount(AmountKind::Energy, 4);
    EXPECT_FALSE(IsShown("more"));
    Press(button);
    Wait(0.5f);
    EXPECT_FALSE(IsOpen());
  }
  EXPECT_THAT(chosen, ElementsAre("again", "on"));
}

}  // namespace
}  // namespace ui
