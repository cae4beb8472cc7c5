// The windows of the map, each as in the game.
#include <nlohmann/json.hpp>

#include "app/debug_switches.h"
#include "app/saved/player_settings.h"
#include "engine/assets/object_file.h"
#include "flow/requests/selection_holder.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/time_scale_stack.h"
#include "foundation/ticks/time_shortcut.h"
#include "screens/map/area_preview_window.h"
#include "screens/map/boost_unlock_window.h"
#include "screens/map/link_notice_window.h"
#include "screens/map/offer_window.h"
#include "screens/map/screens_for_test.h"
#include "screens/map/timed_offer_window.h"
#include "screens/map/timed_record_window.h"
#include "services/offer_service.h"
#include "services/shortfall_offer.h"

namespace ui {
namespace {

using namespace engine;
using app::RechargeState;
using app::TimedRecord;
using board::ObjectStateRecord;
using foundation::AmountKind;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Adds a count of the views of one type under the window that was made last; the tests use it to
// see how many cards or offers are shown.
struct MapWindowsTest : ScreensTest {
  template <class T>
  int CountShown() {
    return static_cast<int>(made->FindAllInChildren<T>().size());
  }
};

// --- Boosts

TEST_F(MapWindowsTest, ABoostIsUnlockedForAllItsCosts) {
  run.container.Bind<flow::SelectionHolder>();
  auto& model = run.Get<flow::SelectionHolder>();
  auto& wallet = run.Get<app::Wallet>();
  // The boost needs an icon here, because the test tells an owned card from an unowned one by its
  // sprite.
  rocket.Icon = Assets::Find<Sprite>("pictures/boosts/rocket");
  Make<BoostUnlockWindow>("windows/boost_workshop");
  model.ShowRequests.Execute();
  Wait(0.5f);
  EXPECT_EQ(CountShown<BoostSlotView>(), 2);
  // The 2 templates stay among the children, next to 9 cells: 2 cards and 7 empty places.
  EXPECT_EQ(Part("cards").GetTransform().ChildCount(), 2 + 9) << "patterns, cards and empty places";
  // The second card belongs to the boost of kind 3. While it is not owned, the card shows a pale
  // copy, which is another sprite than the icon.
  const auto isColored = [&] {
    return made->FindAllInChildren<BoostSlotView>()[1]->GetObject().FindInChildren<Image>()->GetSprite() == rocket.Icon;
  };
  EXPECT_FALSE(isColored());

  model.SelectedKind.Set(3);
  // One coin short of the sum, which is 60: with 70 coins the purchase goes through and leaves 10.
  run.SetAmount(AmountKind::Coins, 59);
  EXPECT_FALSE(CanPress("buy")) << "each cost alone is covered";
  run.SetAmount(AmountKind::Coins, 70);
  EXPECT_TRUE(CanPress("buy"));
  Press("buy");
  EXPECT_EQ(run.Amount(AmountKind::Coins), 10);
  // A boost that was just bought starts at its first level with full charges.
  EXPECT_EQ(wallet.GetBoost(3).Value(), RechargeState::Init(3, 0, RechargeState::Full));
  EXPECT_TRUE(isColored());
  EXPECT_FALSE(Part("offer").IsActive());

  EXPECT_FALSE(Part("free").IsActive());
  // The switch is shared by the whole program, so it is turned off again right after the press.
  app::DebugSwitches::HasGifts().Set(true);
  model.SelectedKind.Set(0);
  Press("free");
  app::DebugSwitches::HasGifts().Set(false);
  EXPECT_TRUE(wallet.GetBoost(0).Value().HasLevel());
}

TEST_F(MapWindowsTest, ACardShowsChargesAndTheTimeUntilTheNext) {
  auto& boost = run.Get<app::Wallet>().GetBoost(0);
  struct Case {
    int charges;
    bool hasBadge, isEmpty, isWaiting;
  };
  // Reads the prefab without constructing its window, since the test needs just the panel of
  // boosts inside it.
  made = ReadObject(ParseJson(R"({"prefab": "windows/area_preview"})"), "preview");
  // The boost must be owned before the panel is filled, as a timer card logs an error for one that
  // is not.
  boost.Set(RechargeState::Init(0, 0, RechargeState::Full));
  Part("boosts").Get<BoostPanel>().Populate({&boost});
  // 3 charges are the full number, so nothing is awaited. With 1 the badge and the timer show
  // together, and with 0 the empty mark takes the place of the badge.
  for (const Case& c : {Case{3, true, false, false}, {1, true, false, true}, {0, false, true, true}}) {
    SCOPED_TRACE(c.charges);
    boost.Set(RechargeState::Init(0, 0, c.charges, foundation::TimeShortcut::Now()));
    Wait(0.1f);
    EXPECT_EQ(Part("charges badge").IsActive(), c.hasBadge);
    EXPECT_EQ(Part("none").IsActive(), c.isEmpty);
    EXPECT_EQ(Part("wait panel").IsActive(), c.isWaiting);
  }
  // The last case began its wait just now. A charge takes ten minutes here, so ten seconds later
  // 9:50 are left.
  Wait(10);
  EXPECT_EQ(Text("wait"), "9:50");
}

// --- The trader

struct TraderTest : MapWindowsTest {
  // The window is made before Changed is sent, so that it is there to hear it.
  TraderTest() {
    Make<TimedOfferWindow>("windows/timed_offers");
    offers.Changed.Execute();
    Wait(0.5f);
  }
  // Gives the position of the first offer with this way of paying, or -1. BuyButton uses the same
  // position among the views, which therefore have to stand in the order of the model.
  int Find(services::OfferPrice paidWith) {
    const auto& all = offers.GetModel().Offers.Values();
    const auto found = std::ranges::find_if(all, [&](const auto& o) { return o.Definition->PaidWith == paidWith; });
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
  }
  Button& BuyButton(int offer) {
    return *made->FindAllInChildren<TimedOfferEntryView>()[static_cast<std::size_t>(offer)]
                ->GetObject()
                .FindInChildren<Button>(true);
  }

  services::OfferService& offers = run.Get<services::OfferService>();
};

TEST_F(TraderTest, ShowsTheOffersOfTheDayAndMarksSoldOnes) {
  EXPECT_EQ(CountShown<TimedOfferEntryView>(), 5);
  // The cut-off text matches 23:59:50 to 23:59:59, so the seconds that pass in the setup do not
  // matter.
  EXPECT_THAT(Text("time"), HasSubstr("23:59:5"));
  const int bag = Find(services::OfferPrice::Money);
  BuyButton(bag).Click();
  run.outside.questions.Answer("paid");
  Wait(1);
  EXPECT_GT(run.Amount(AmountKind::Gems), 0);
  EXPECT_FALSE(BuyButton(bag).IsInteractable());
  EXPECT_EQ(CountShown<TimedOfferEntryView>(), 5);

  // Moves the clock on by a whole day, so that the sold offer is replaced and one for money can be
  // bought again.
  Clock::Advance(TimeSpan::FromSeconds(86400));
  Wait(61);
  EXPECT_EQ(CountShown<TimedOfferEntryView>(), 5) << "others have arrived";
  EXPECT_TRUE(BuyButton(Find(services::OfferPrice::Money)).IsInteractable());

  Press("close");
  Wait(1);
  EXPECT_EQ(CountShown<TimedOfferEntryView>(), 0);
}

TEST_F(TraderTest, LocksOffersThatCannotBePaidNow) {
  const int video = Find(services::OfferPrice::Video), money = Find(services::OfferPrice::Money);
  ASSERT_TRUE(BuyButton(video).IsInteractable() && BuyButton(money).IsInteractable());
  // The open purchase locks its own offer, while the one for a video stays free.
  BuyButton(money).Click();  // and the store does not answer
  Wait(1);
  EXPECT_FALSE(BuyButton(money).IsInteractable());
  EXPECT_TRUE(BuyButton(video).IsInteractable());

  // Without a video the offer locks after the failed try. Once there are videos again, it is free
  // within 31 seconds.
  run.outside.ads.hasAds = false;
  BuyButton(video).Click();
  run.outside.questions.Answer("closed");
  Wait(4);
  EXPECT_FALSE(BuyButton(video).IsInteractable());
  run.outside.ads.hasAds = true;
  Wait(31);
  EXPECT_TRUE(BuyButton(video).IsInteractable());
}

TEST_F(TraderTest, SaysWhenThePlayerHasTooLittle) {
  // Not every day has an offer for coins, so the test goes through up to 20 days to find one.
  for (int day = 0; day < 20 && Find(services::OfferPrice::Coins) < 0; ++day) {
    Clock::Advance(TimeSpan::FromSeconds(86400));
    Wait(61);
  }
  const int lunch = Find(services::OfferPrice::Coins);
  // Stops here if none turned up, as -1 is no position to click.
  ASSERT_GE(lunch, 0);
  // Without enough coins the click leads to one message, and the purchase is still left. With 1000
  // coins the same click uses it up.
  BuyButton(lunch).Click();
  EXPECT_THAT(said, SizeIs(1));
  EXPECT_EQ(offers.GetModel().Offers[lunch].PurchasesLeft, 1);
  run.SetAmount(AmountKind::Coins, 1000);
  BuyButton(lunch).Click();
  EXPECT_EQ(offers.GetModel().Offers[lunch].PurchasesLeft, 0);
}

// --- Timed things

struct ChestWindowTest : MapWindowsTest {
  // A level is restored first, because Show writes to the timers of the current one.
  ChestWindowTest() {
    levels.Restore({});
    Make<TimedRecordWindow>("windows/timed_record");
  }

  // Stores the record in the level before asking for the panel, so that the request and the level
  // agree.
  void Show(const TimedRecord& record) {
    levels.Current().Value()->Timers.Set(record.Id, record);
    signals.TimedPanelRequested.Publish({{}, record, &chest});
    Wait(0.5f);
  }

  // Runs for 120 seconds, costs 50 coins to start, and holds 90 coins and a gem.
  app::TimedContent chest{"chest", 120, {AmountKind::Coins, 50}, {{AmountKind::Coins, 90}, {AmountKind::Gems, 1}}};
  BoardObjectSignals& signals = run.Get<BoardObjectSignals>();
  app::LevelStateHolder& levels = run.Get<app::LevelStateHolder>();
};

TEST_F(ChestWindowTest, OffersToStartIfThePlayerCanPay) {
  std::vector<std::string> started;
  signals.StartTimedCommand.Subscribe(run.player, [&](const app::TimedContent& c) { started.push_back(c.Key); });
  Show(TimedRecord::Create("chest"));
  EXPECT_FALSE(CanPress("start"));
  const std::string tooMuch = Text("price");
  run.SetAmount(AmountKind::Coins, 50);
  Show(TimedRecord::Create("chest"));
  // The amount is the same both times. The texts differ because the color is part of the text.
  EXPECT_NE(Text("price"), tooMuch) << "another color";
  EXPECT_TRUE(Part("contents").IsActive());
  EXPECT_FALSE(Part("timer").IsActive());
  Press("start");
  EXPECT_THAT(started, ElementsAre("chest"));
  Wait(0.5f);
  EXPECT_FALSE(IsOpen());
}

TEST_F(ChestWindowTest, FollowsCorrectionsOfTheClock) {
  Show(TimedRecord::Start("chest", 120));
  // The correction takes a minute off the 120 seconds, and a second of waiting leaves 0:59. The
  // same correction again uses up the rest, so the window closes.
  levels.Current().Value()->SetRight({{}, TimeSpan::FromSeconds(-60)});
  Wait(1);
  EXPECT_EQ(Text("left"), "0:59");
  levels.Current().Value()->SetRight({{}, TimeSpan::FromSeconds(-60)});
  Wait(2);
  EXPECT_FALSE(IsOpen());
}

TEST_F(ChestWindowTest, CountsDownEvenInAPauseAndClosesAtTheEnd) {
  // 30 of 120 seconds are over, so 1:30 is left. That is a minute and a half, priced as 2 gems,
  // and the bar is at a quarter of its 598 units.
  TimedRecord record = TimedRecord::Start("chest", 120).SkipAhead(30);
  Show(record);
  EXPECT_FALSE(Part("contents").IsActive());
  EXPECT_EQ(Text("left"), "1:30");
  EXPECT_THAT(Text("price"), HasSubstr("2")) << "a gem a minute";
  EXPECT_NEAR(Part("bar").Get<RectTransform>().Size().x, 598 / 4.f, 1);

  // With game time stopped, 80 seconds are still short of the 90 that are left, and 11 more go
  // past them.
  Clock::SetTimeScale(0);
  Wait(80);
  EXPECT_TRUE(IsOpen());
  Wait(11);
  EXPECT_FALSE(IsOpen());
  Clock::SetTimeScale(1);

  Show(TimedRecord::Start("chest", 120));
  EXPECT_TRUE(IsOpen());
  // A finished record closes the window that the line before found open.
  Show(TimedRecord::Complete("chest", 120));
  EXPECT_FALSE(IsOpen());
}

// --- Before a level

TEST_F(MapWindowsTest, CollectedTreasureIsShownInTheMiddle) {
  // The records below `missing` are not collected, the others are. With 3 of 6 missing, 3, 4 and 5
  // end up in the middle as 354, with 1 before them and 2 and 0 after.
  for (const auto& [missing, all, expected] :
       {std::tuple{3, 6, "135420"}, {2, 5, "13420"}, {0, 1, "0"}, {1, 2, "10"}}) {
    std::vector<ObjectStateRecord> records;
    for (int i = all - 1; i >= 0; --i)
      records.push_back({.Id = std::to_string(i), .Content = {}, .WasCollected = i >= missing});
    // The records were made in falling order. Sorting by Id puts them in rising order, which works
    // as text because the numbers have one digit.
    std::ranges::sort(records, {}, &ObjectStateRecord::Id);
    std::string order;
    for (const auto& record : AreaPreviewWindow::Arrange(records)) order += record.Id;
    EXPECT_EQ(order, expected);
  }
}

TEST_F(MapWindowsTest, ALevelShowsItsCoinsTreasuresAndPrice) {
  auto& signals = run.Get<BoardObjectSignals>();
  Make<AreaPreviewWindow>("windows/area_preview");
  auto area = std::make_shared<app::CellArea>();
  area->Record.Id = "0123456789";
  area->Record.Name = "The lake";
  // The registry is empty, so there are no treasures to show and none to miss, which is why the
  // stars below are on.
  signals.AreaOpened.Publish({{}, area, {}, std::make_shared<board::ObjectStateRegistry>(), {{AmountKind::Energy, 4}}});
  std::vector<std::string> opened;
  signals.OpenAreaCommand.Subscribe(run.player, [&](const auto& a) { opened.push_back(a->GetId()); });
  // A press during the opening must not start the level. The same press after the wait does.
  Press("pay");
  EXPECT_THAT(opened, IsEmpty()) << "it still opens";
  Wait(1.5f);
  EXPECT_EQ(Text("title"), "The lake");
  EXPECT_THAT(Text("price"), HasSubstr("4"));
  EXPECT_FALSE(Part("objects").IsActive());
  EXPECT_FALSE(Part("boosts").IsActive());
  for (auto* star : made->FindAllInChildren<TwoStateToggleView>()) EXPECT_TRUE(star->IsOn()) << "nothing is missing";
  Press("pay");
  EXPECT_THAT(opened, ElementsAre(area->GetId()));
}

// --- Energy, terms

TEST_F(MapWindowsTest, TheOfferOfEnergyAnswersHoweverItCloses) {
  auto& offer = run.Get<services::ShortfallOffer>();
  std::vector<bool> answers;
  const auto ask = [&] {
    // Without energy the request for 4 falls short, so the offer has to come up.
    run.SetAmount(AmountKind::Energy, 0);
    offer.Request({AmountKind::Energy, 4}).Subscribe(run.player, [&](bool isPaid) { answers.push_back(isPaid); });
    Wait(0.5f);
  };
  auto& window = Make<OfferWindow>("windows/shortfall");
  ask();
  EXPECT_TRUE(IsOpen());
  EXPECT_THAT(Text("price"), HasSubstr("10"));
  Press("close");
  Wait(0.5f);
  ask();
  window.State().BackCommand.Execute();
  Wait(0.5f);
  ask();
  Press("watch");
  run.outside.questions.Answer("watched");
  Wait(0.5f);
  EXPECT_FALSE(IsOpen());
  // The close button and the back command both answer no; the watched video answers yes. A way of
  // closing that gave no answer would leave the list shorter.
  EXPECT_THAT(answers, ElementsAre(false, false, true));

  ask();
  // Destroys the window while its offer is still open, as a change of scene would.
  made->Destroy();
  run.stage.Step();
  EXPECT_FALSE(offer.IsOpen.Value()) << "the next scene starts without it";
  EXPECT_EQ(log.Count(LogLevel::Exception), 0);
}

TEST_F(MapWindowsTest, TheGameWaitsUntilThePlayerAgreesToTheTerms) {
  run.container.Bind<app::PlayerSettings>();
  run.container.Bind<flow::SceneLoadState>();
  run.container.Bind<flow::TimeScaleStack>();
  Make<LinkNoticeWindow>("windows/link_notice");
  Wait(1);
  EXPECT_TRUE(IsOpen());
  // Game time stands still while the terms are shown, and runs again after the player agrees.
  EXPECT_EQ(Clock::TimeScale(), 0);
  Press("read");
  EXPECT_THAT(run.outside.calls.back(), HasSubstr("outside/terms"));
  Press("agree");
  Wait(1);
  EXPECT_FALSE(IsOpen());
  EXPECT_EQ(Clock::TimeScale(), 1);

  // The consent is in the settings now, so a second window stays closed.
  Make<LinkNoticeWindow>("windows/link_notice");
  Wait(1);
  EXPECT_FALSE(IsOpen());
}

}  // namespace
}  // namespace ui
