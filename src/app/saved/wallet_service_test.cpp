/*
 * Runs the real service on a temporary folder with a frozen clock, so that each test decides how
 * much time passes. Stepping the stage drives the ticks and the delayed saves, while moving the
 * clock alone stands for time in which nothing ran. Opening the service again plays a restart of
 * the program: the wallet then comes from its file, but the levels, settings and catalogs of the
 * fixture live on. Only the reminders are mocked.
 */
#include "app/saved/wallet_service.h"

#include <gmock/gmock.h>

#include "app/content/content_loader.h"
#include "app/requests.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/recharge_definition.h"
#include "app/saved/reminders.h"
#include "app/saved/save_settings.h"
#include "app/saved/save_warning.h"
#include "app/time/network_clock.h"
#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/data/property_type.h"
#include "engine/device/device.h"
#include "engine/objects/stage.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {
namespace {

using engine::Clock;
using engine::Files;
using engine::TimeSpan;
using foundation::AmountKind;
using foundation::AmountTriple;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

struct RemindersMock : Reminders {
  MOCK_METHOD(void, Schedule, (int kind, int delaySeconds), (override));
  MOCK_METHOD(void, Cancel, (int kind), (override));
};

// The order of the fields matters. The service comes last and is thus destroyed first, while the
// settings, levels and reminders it refers to still exist, and its final save still finds the
// folder.
struct WalletTest : testing::Test {
  WalletTest() {
    Clock::Freeze();
    settings.RefillSeconds = 60;
    settings.EnergyLimit = 20;
    blast.Kind = 1;
    light.Kind = 2;
    map.Key = "map_01";
    map.FlagReward = AmountKind::Stars;
    Open();
  }
  void Open() {
    // The old service must be gone before the new one loads, since it saves pending changes when
    // it ends. A plain assignment would create the new one first.
    service.reset();
    service = std::make_unique<WalletService>(settings, levels, reminders);
  }
  Wallet& Get() { return service->GetWallet(); }
  AmountTriple Energy() { return Get().Get(AmountKind::Energy).Value(); }
  void SetEnergy(int amount) { Get().SetAmount({AmountKind::Energy, amount}); }
  bool HasFile() const { return Files::Exists(folder.Path() + "/wallet.sav"); }

  engine::TemporaryFolder folder;
  engine::Stage stage;
  SaveSettings phrases;
  foundation::AmountDefaults settings;
  RechargeDefinition blast, light;
  RechargeCatalog boosts{{blast, light}};
  ContentLoader map;
  MapCatalog maps{{map}};
  ProgressDataStore store;
  LevelStateHolder levels{store};
  testing::NiceMock<RemindersMock> reminders;
  std::unique_ptr<WalletService> service;
};

TEST_F(WalletTest, ANewPlayerHasOnlyEnergy) {
  // The start amount lies above the limit of 20, so no refill runs until energy is spent.
  EXPECT_EQ(Energy(), (AmountTriple{AmountKind::Energy, 40, 20}));
  EXPECT_EQ(Get().Get(AmountKind::Coins).Value(), (AmountTriple{AmountKind::Coins, 0, 0}));
  EXPECT_FALSE(Get().GetBoost(2).Value().HasLevel());
  EXPECT_THROW(Get().Get(AmountKind(77)), engine::KeyMissingError);
}

// Starts with 40 of 20. After 40 are taken, adding 50 stops at 20; ignoring the capacity leads to
// 30. The last addition succeeds but changes nothing: the capacity stops growth and does not cut
// down what is already there.
TEST_F(WalletTest, CannotBeOverdrawn) {
  EXPECT_FALSE(Get().AddAmount({AmountKind::Energy, -41}));
  EXPECT_FALSE(Get().CanAfford({AmountKind::Energy, 41}));
  EXPECT_TRUE(Get().AddAmount({AmountKind::Energy, -40}));
  EXPECT_TRUE(Get().AddAmount({AmountKind::Energy, 50}));
  EXPECT_EQ(Energy().Amount, 20);
  EXPECT_TRUE(Get().AddAmount({AmountKind::Energy, 10}, true));
  EXPECT_TRUE(Get().AddAmount({AmountKind::Energy, 10}));
  EXPECT_EQ(Energy().Amount, 30);
}

TEST_F(WalletTest, EnergyGrowsByWholeUnitsAndKeepsTheRest) {
  const auto since = foundation::TimeShortcut::Now();
  // This tick sees full energy and remembers it. Only the next one, at second 2, finds some
  // missing and starts the refill, so the next unit is due at 62.
  stage.Step(1);
  SetEnergy(5);
  stage.Step(1);  // it was full until now, so the refill starts here
  EXPECT_EQ(Get().LastEnergy.Value(), since + TimeSpan::FromSeconds(2));
  EXPECT_EQ(Get().NextEnergy().Value(), since + TimeSpan::FromSeconds(62));

  // 149 seconds and the step make 150 since the start of the refill: two units of 60, and a rest
  // of 30. So 5 becomes 7, and the start moves from 2 to 122, not to 152.
  Clock::Advance(TimeSpan::FromSeconds(149));
  stage.Step(1);
  EXPECT_EQ(Energy().Amount, 7);
  EXPECT_EQ(Get().LastEnergy.Value(), since + TimeSpan::FromSeconds(122));

  // Far more units are due than fit, and the capacity stops them at 20. No step follows, which
  // shows that the end of a pause adds energy without waiting for the next second.
  Clock::Advance(TimeSpan::FromDays(9));
  engine::Device::Get().isPaused.Set(true);
  engine::Device::Get().isPaused.Set(false);
  EXPECT_EQ(Energy().Amount, 20);
}

// Everything is started while the clock is 300 days ahead, then the clock returns. If the start
// times stayed, energy and chest would wait for those 300 days.
TEST_F(WalletTest, NothingWaitsForADateInTheFuture) {
  Clock::JumpWallClock(TimeSpan::FromDays(300));
  Open();
  levels.Start(map, "Local");
  SetEnergy(5);
  Get().GetBoost(1).Set({1, 0, 0, foundation::TimeShortcut::Now()});
  ProgressModel& progress = *levels.Current().Value();
  progress.MergeTimed(TimedRecord::Start("chest", 60));
  // Lets a tick start the refill, so that LastEnergy lies in the future, too.
  stage.Step(1);

  Clock::JumpWallClock(TimeSpan::FromDays(-300));
  Open();
  stage.Step(1);
  const auto now = foundation::TimeShortcut::Now();
  EXPECT_LE(Get().GetBoost(1).Value().StartedAt, now);
  EXPECT_LE(progress.Timers["chest"].StartedAt, now);
  // Enough for one unit of 60 seconds, counted from the corrected start, so 5 becomes 6.
  Clock::Advance(TimeSpan::FromSeconds(61));
  stage.Step(1);
  EXPECT_EQ(Energy().Amount, 6);
  EXPECT_TRUE(progress.Timers["chest"].IsTimerDone());
}

TEST_F(WalletTest, RemindsWhenEnergyWillBeFull) {
  // 15 units are missing from 20, each of which takes 60 seconds. The reminder follows the change
  // itself, so no step is needed.
  EXPECT_CALL(reminders, Schedule(Reminders::EnergyFull, 15 * 60));
  SetEnergy(5);
  EXPECT_CALL(reminders, Cancel(Reminders::EnergyFull));
  SetEnergy(20);
}

TEST_F(WalletTest, SavesTwoSecondsAfterTheLastChangeEvenInAPause) {
  // Stops the time of the game, which must not stop the delay of a save.
  Clock::SetTimeScale(0);
  stage.Step(1.5f);
  EXPECT_FALSE(HasFile());
  Get().Get(AmountKind::Coins).Set({AmountKind::Coins, 1, 0});
  stage.Step(1.5f);
  // Comes 1.5 seconds after the first change and starts the delay anew. After another 1.5 seconds
  // there is still no file, though the first change is 3 seconds old; one more second completes
  // the delay.
  Get().AddAmount({AmountKind::Coins, 1});
  stage.Step(1.5f);
  EXPECT_FALSE(HasFile());
  stage.Step(1);
  EXPECT_TRUE(HasFile());
}

TEST_F(WalletTest, SavesWhenTheProgramPausesOrEnds) {
  const auto pause = [] { engine::Device::Get().isPaused.Set(true); };
  const auto quit = [&] { stage.Quit(); };
  const auto end = [&] { service.reset(); };
  for (const std::function<void()>& stop : {std::function<void()>(pause), {end}, {quit}}) {
    // Without this, the file of the previous round would satisfy the check. The coin below gives
    // each round a change to save.
    Files::Delete(folder.Path() + "/wallet.sav");
    if (!service) Open();
    Get().AddAmount({AmountKind::Coins, 1});
    stop();
    EXPECT_TRUE(HasFile());
  }
}

TEST_F(WalletTest, AFailedSaveIsReportedAndRetried) {
  const engine::LogCapture log;
  MessageService messages;
  int told = 0;
  messages.Show.Subscribe(Get(), [&](const std::string&) { ++told; });
  const SaveWarning warning(messages);
  Get().AddAmount({AmountKind::Coins, 1});
  {
    // Writing fails as long as this object lives. The 3 seconds cover the delay of 2, and the
    // player must be told just once.
    const engine::FileFault fault("write");
    stage.Step(3);
    EXPECT_EQ(told, 1);
  }
  EXPECT_FALSE(HasFile());
  // Nothing has changed since the failure, so a file can appear only if the failed save is still
  // pending.
  engine::Device::Get().isPaused.Set(true);
  EXPECT_TRUE(HasFile());
}

TEST_F(WalletTest, LoadsSavedAmountsAndAddsNewOnes) {
  Get().GetBoost(1).Set({1, 2, 0, foundation::TimeShortcut::Now()});
  Get().GetBoost(2).Set({2, 3, 0, {}});
  // The bonus of a reward is paid in this kind, hence the 2 gems below beside the 7 coins.
  Get().CurrentKind = AmountKind::Gems;
  std::vector<std::string> collected;
  Get().Collected().Subscribe(Get(), [&](const CollectedObject& object) { collected.push_back(object.Id); });
  Get().Grant("area", {{{AmountKind::Coins, 7}}, {{"gem 1", "gem"}}}, 2);
  EXPECT_THAT(collected, ElementsAre("gem 1"));
  const std::string text = engine::ToJson(Get());
  EXPECT_THAT(text, testing::StartsWith(R"({"Currencies":{"-1":)"));
  EXPECT_THAT(text, testing::HasSubstr(R"("1":{"kind":1,"amount":7,"capacity":0})"));
  EXPECT_THAT(text, testing::HasSubstr(R"("Boosts":{"1":{"kind":1,"charges":2,"level":0,"startedAt":"2026)"));
  EXPECT_THAT(text, testing::HasSubstr(R"("CollectedObjects":{"area":{"gem 1":"gem"}})"));

  Open();
  // Comparing the whole text shows that loading loses nothing. It can be equal only because the
  // clock stands still and energy is above its limit, so that no refill changes the wallet in
  // between.
  EXPECT_EQ(engine::ToJson(Get()), text);
  EXPECT_EQ(Get().Get(AmountKind::Coins).Value().Amount, 7);
  EXPECT_EQ(Get().Get(AmountKind::Gems).Value().Amount, 2);
  EXPECT_TRUE(Get().IsCollected("area", "gem 1"));
  EXPECT_FALSE(Get().IsCollected("elsewhere", "gem 1"));
  EXPECT_EQ(Get().GetBoost(1).Value().Charges, 2);

  // The catalog refers to this definition, so it now knows the kinds 1 and 3. Opening removes
  // boost 2 along with its 3 charges and adds boost 3 without a level.
  light.Kind = 3;  // as if one boost had been removed and another added
  settings.EnergyLimit = 30;
  Open();
  EXPECT_THROW(Get().GetBoost(2), engine::KeyMissingError);
  EXPECT_FALSE(Get().GetBoost(3).Value().HasLevel());
  EXPECT_EQ(Energy().Capacity, 30);

  service->ResetProgress();
  EXPECT_EQ(Energy().Amount, 40);
  EXPECT_EQ(Get().Get(AmountKind::Coins).Value().Amount, 0);
  EXPECT_FALSE(Get().IsCollected("area", "gem 1"));
  // Boosts outlast the reset of progress, unlike amounts and collected objects.
  EXPECT_EQ(Get().GetBoost(1).Value().Charges, 2);
}

TEST_F(WalletTest, ABoostWithABrokenFileIsHiddenButKept) {
  Get().GetBoost(2).Set({2, 3, 0, {}});
  // Boost 2 loses its definition while the wallet is in use. As the service is not opened again,
  // Ensure does not run and the entry stays with its charges; only the list of usable boosts
  // leaves it out.
  light.Kind = 3;
  EXPECT_THAT(Get().GetBoostValues(), ElementsAre(&Get().GetBoost(1)));
  EXPECT_EQ(Get().GetBoost(2).Value().Charges, 3);
}

TEST_F(WalletTest, CorrectingTheClockNeitherGivesNorTakesAnything) {
  levels.Start(map, "Production");
  ProgressModel& progress = *levels.Current().Value();
  const auto now = foundation::TimeShortcut::Now();
  progress.MergeTimed(TimedRecord::Start("chest", 600));
  SetEnergy(5);
  Get().LastEnergy.Set(now);
  Get().GetBoost(1).Set({1, 0, 0, now.AddSeconds(-100)});  // from an earlier run
  // The clock is set two hours ahead, then two and a half hours back. Times since the start of the
  // correction must move along, so the chest still needs 600 seconds. The boost began before that
  // and must keep its time.
  for (const double jump : {7200., -9000.}) {
    const TimeCorrection correction{now.AddSeconds(-1), TimeSpan::FromSeconds(jump)};
    Clock::JumpWallClock(correction.by);
    Get().SetRight(correction);
    progress.SetRight(correction);
    EXPECT_EQ(Get().LastEnergy.Value(), now + correction.by);
    EXPECT_EQ(progress.Timers["chest"].GetRemaining(), TimeSpan::FromSeconds(600));
    EXPECT_EQ(Get().GetBoost(1).Value().StartedAt, now.AddSeconds(-100));
    // Undoes the jump and sets the start times again, so that the second round begins like the
    // first.
    Clock::JumpWallClock(-correction.by);
    Get().LastEnergy.Set(now);
    progress.Timers.Set("chest", TimedRecord::Start("chest", 600));
  }
}

TEST_F(WalletTest, StarsAreAtLeastTheFlagsOfTheMap) {
  levels.Start(map, "Production");
  levels.Current().Value()->MergeFlag(FlagRecord::CreateSet("a"));
  levels.Current().Value()->MergeFlag(FlagRecord::CreateSet("b"));
  levels.Current().Value()->MergeFlag(FlagRecord::Create("c"));
  // The flags were set after the map had started, so they are counted only when the new service
  // starts it again. Two are set, the third merely exists: 2 stars.
  Open();
  EXPECT_EQ(Get().CurrentKind, AmountKind::Stars);
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 2);
  Get().PayCurrent(5);
  // Counting gives 2 again, but the wallet holds 2 + 5 = 7, and the larger number stays.
  Open();
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 7);
}

TEST_F(WalletTest, MapsBuiltByPlayersPayOnlyIntoThemselves) {
  const Reward found{{{AmountKind::Coins, 9}, {AmountKind::Gems, 9}, {AmountKind::Stars, 1}}, {{"gem 1", "gem"}}};
  levels.Start(map, "Production");
  Get().PayCurrent(7);
  levels.Start(map, "Local");
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 0);
  Get().PayCurrent(300);
  // Of this reward, only the star and the bonus reach the map: 300 + 1 + 3 = 304. Coins and gems
  // are dropped, yet the object is recorded.
  Get().GrantOwn("my cave", found, 3);
  EXPECT_TRUE(Get().IsCollected("my cave", "gem 1"));

  levels.Start(map, "Production");
  // The wallet's own stars are untouched by what the player's map was paid.
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 7);
  EXPECT_EQ(Get().Get(AmountKind::Coins).Value().Amount + Get().Get(AmountKind::Gems).Value().Amount, 0);
  levels.Start(map, "Local");
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 304);
  // This map has an amount of its own as well, so neither the 304 nor the 7 show up here.
  levels.Start(map, "Shared 1");  // built by another player
  EXPECT_EQ(Get().GetCurrent().Value().Amount, 0);
}

}  // namespace
}  // namespace app
