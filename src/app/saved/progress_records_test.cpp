/*
 * Checks how progress records merge, run out and survive JSON, and how RechargeState spends and
 * regains charges. Each test starts with the clock frozen at 12:00 UTC on a fixed day, so times
 * can be compared exactly, and moves it by hand where time must pass. The recharge tests build on
 * the same fixture and add a kind with two levels.
 */
#include "app/saved/progress_records.h"

#include <gmock/gmock.h>

#include "app/saved/recharge_definition.h"
#include "app/saved/recharge_state.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "engine/objects/stage.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {
namespace {

using engine::Clock;
using engine::DateKind;
using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;

DateTime At(int hour, int minute = 0, int second = 0) {
  return DateTime(2026, 1, 1, hour, minute, second, DateKind::Utc);
}

// The test framework builds a new fixture for each test, so time advanced in one does not carry
// over to the next.
struct RecordsTest : testing::Test {
  RecordsTest() { Clock::Freeze(At(12)); }
  engine::Stage stage;
};

TEST_F(RecordsTest, FlagsStaySet) {
  // The ids differ on purpose: the result must carry the first one, whichever side is set.
  EXPECT_EQ(FlagRecord::Merge(FlagRecord::Create("x"), FlagRecord::CreateSet("y")), FlagRecord::CreateSet("x"));
  EXPECT_EQ(FlagRecord::Merge(FlagRecord::CreateSet("x"), FlagRecord::Create("x")), FlagRecord::CreateSet("x"));
}

TEST_F(RecordsTest, MergedStatsKeepTheBestAndTheNewestValue) {
  const StatRecord a{"a", 5, 3, false, At(10), {}, At(11), false};
  StatRecord b{"b", 10, 7, true, At(9), At(12), At(10, 30), true};
  // Opened at 9:00 comes from b as the earlier, finished at 12:00 from b because a has none, and
  // last at 11:00 from a as the later.
  EXPECT_EQ(StatRecord::Merge(a, b), (StatRecord{"a", 10, 7, true, At(9), At(12), At(11), false}));
  b.HasValue = false;
  // The 3 of a stays, although b has the higher status.
  EXPECT_EQ(StatRecord::Merge(a, b).Value, 3);
  EXPECT_EQ(StatRecord::Merge(b, a).FinishedAt, At(12));
}

TEST_F(RecordsTest, MergedTimersKeepTheEarlierStart) {
  const TimedRecord first{"a", 1, At(10), 60}, second{"b", 1, At(10, 5), 90}, done{"c", 2, At(10, 5), 30};
  EXPECT_EQ(TimedRecord::Merge(first, second), (TimedRecord{"a", 1, At(10), 90}));
  EXPECT_EQ(TimedRecord::Merge(second, first), (TimedRecord{"b", 1, At(10), 90}));
  // Only one of the two is running, so the later start, 10:05, counts, together with the longer 60
  // seconds.
  EXPECT_EQ(TimedRecord::Merge(first, done), (TimedRecord{"a", 2, At(10, 5), 60}));
}

TEST_F(RecordsTest, ATimerIsDoneAfterItsEnd) {
  const TimedRecord timer = TimedRecord::Start("a", 60);
  Clock::Advance(TimeSpan::FromSeconds(60));
  // Now is exactly the end, 12:01:00, which does not count as done.
  EXPECT_FALSE(timer.IsDone());
  EXPECT_EQ(timer.GetRemaining(), TimeSpan());
  Clock::Advance(TimeSpan::FromSeconds(1));
  EXPECT_TRUE(timer.IsTimerDone());
  EXPECT_EQ(timer.GetRemaining(), TimeSpan());
  // It is 12:01:01 by now, so the start lies at 11:59:31 and the end falls on the current time.
  EXPECT_EQ(TimedRecord::StartElapsed("a", 90).GetEndTime(), foundation::TimeShortcut::Now());
  EXPECT_FALSE(TimedRecord::Complete("a", 0).IsTimerDone());
}

TEST_F(RecordsTest, ProgressReadsBackAsItWas) {
  EXPECT_EQ(ProgressData().OpenedCells.size(), 9u);
  const ProgressData data{"map_01",
                          "Local",
                          1,
                          {{0, 0}, {4, 2}},
                          {StatRecord::CreateCompleted("s", 3, true)},
                          {{"f", true}},
                          {TimedRecord::Start("t", 60)},
                          StatRecord::CreateStarted("p"),
                          7};
  const std::string text = engine::ToJson(data);
  EXPECT_EQ(text, R"({"i":"map_01","s":"Local","u":1,"oc":[{"x":0,"y":0},{"x":4,"y":2}],)"
                  R"("lv":[{"i":"s","s":10,"st":3,"ic":true,"o":"2026-01-01T12:00:00Z","f":"2026-01-01T12:00:00Z",)"
                  R"("l":"2026-01-01T12:00:00Z"}],"gw":[{"i":"f","s":true}],)"
                  R"("ri":[{"i":"t","s":1,"st":"2026-01-01T12:00:00Z","mt":60}],)"
                  R"("pp":{"i":"p","s":5,"st":0,"ic":false,"o":"2026-01-01T12:00:00Z","f":"2026-01-01T12:00:00Z",)"
                  R"("l":"2026-01-01T12:00:00Z"},"p":7})");
  // Compares the texts, since ProgressData has no equality operator. HasValue is in neither,
  // because its field is marked as not saved.
  EXPECT_EQ(engine::ToJson(engine::FromJson<ProgressData>(text)), text);
}

struct RechargeTest : RecordsTest {
  static constexpr std::uint8_t Kind = 4;

  RechargeTest() {
    definition.Kind = Kind;
    // The first level holds 3 charges that return every 60 seconds; the second is single, which
    // the tests expect to outweigh its 5.
    definition.Levels = {{.MaxCharges = 3, .Period = 60}, {.MaxCharges = 5, .IsSingle = true}};
  }
  RechargeDefinition definition;
  RechargeCatalog catalog{{definition}};
};

TEST_F(RechargeTest, ChargesAreLimitedByTheLevel) {
  EXPECT_EQ(RechargeState::Init(Kind, 0, 5).Charges, 3);
  EXPECT_EQ(RechargeState::Init(Kind, 0, RechargeState::Full).Charges, 3);
  EXPECT_EQ(RechargeState::Init(Kind, 1, 5).Charges, 1);
  EXPECT_EQ(RechargeState::Init(Kind, -1, 5).Charges, 0);
  const engine::LogCapture log;
  // No definition has kind 9: the 5 charges stay unlimited, and exactly one log text must name the
  // kind.
  EXPECT_EQ(RechargeState::Init(9, 0, 5).Charges, 5);
  EXPECT_THAT(log.Texts(), ElementsAre(testing::HasSubstr("9")));
}

TEST_F(RechargeTest, ChargesComeBackOneByOneForAllTheTimePassed) {
  const auto full = RechargeState::Init(Kind, 0, RechargeState::Full);
  EXPECT_EQ(full.GetTimeToNextCharge(), TimeSpan::Max());
  RechargeState state = full.UseCharge();
  Clock::Advance(TimeSpan::FromSeconds(30));
  state = state.UseCharge();
  // The second use leaves the start at 12:00, so the 30 seconds already waited are not lost.
  EXPECT_EQ(state, (RechargeState{Kind, 1, 0, At(12)}));

  Clock::Advance(TimeSpan::FromSeconds(100));
  // It is 12:02:10, and the charge was due at 12:01:00. Each refresh adds one charge and moves the
  // start on by one period, to 12:01 and then 12:02, where the limit of 3 ends it.
  EXPECT_EQ(state.GetTimeToNextCharge(), TimeSpan::FromSeconds(-70));
  state = state.Refresh();
  EXPECT_EQ(state, (RechargeState{Kind, 2, 0, At(12, 1)}));
  EXPECT_TRUE(state.IsChargeDue());
  state = state.Refresh();
  EXPECT_EQ(state, (RechargeState{Kind, 3, 0, At(12, 2)}));
  EXPECT_FALSE(state.IsChargeDue());
  EXPECT_EQ(state.Refresh(), state);
}

TEST_F(RechargeTest, ARefreshBeforeItsTimeStillAddsACharge) {
  // This charge is due at 12:00:20, 20 seconds from now. The refresh still adds it, and the next
  // period starts now, at 12:00, not at the due time.
  const RechargeState state{Kind, 1, 0, At(11, 59, 20)};
  EXPECT_EQ(state.Refresh(), (RechargeState{Kind, 2, 0, At(12)}));
}

TEST_F(RechargeTest, LevelsRiseUntilTheLast) {
  const RechargeState none = RechargeState::Init(Kind, RechargeState::NoLevel, 0, At(10));
  EXPECT_EQ(none.LevelUp(), none);
  EXPECT_EQ(none.UseCharge(), none);
  EXPECT_FALSE(none.IsChargeDue());
  const RechargeState first = none.EnsureLevel();
  // Gaining the first level fills the charges to 3 and drops the time of 10:00 given above.
  EXPECT_EQ(first, (RechargeState{Kind, 3, 0, {}}));
  EXPECT_EQ(first.LevelUp(), (RechargeState{Kind, 1, 1, {}}));
  // There is no third level, so a second rise changes nothing.
  EXPECT_EQ(first.LevelUp().LevelUp(), first.LevelUp());
}

}  // namespace
}  // namespace app
