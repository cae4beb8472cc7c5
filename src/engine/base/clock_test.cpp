/*
 * Checks dates and time spans at their limits, and that the clocks stay independent of each other.
 * The clock test works on frozen time, which is shared by the whole process, so it must unfreeze
 * at its end.
 */
#include "engine/base/clock.h"

#include <gtest/gtest.h>

#include "engine/base/date_util.h"

namespace engine {
namespace {

TEST(DateTime, ReadsBackWhatItWrites) {
  for (const auto* text : {"2026-12-31T14:49:06.1234567Z", "0001-01-01T00:00:00", "2024-02-29T23:59:59.5Z"}) {
    EXPECT_EQ(DateTime::Parse(text).ToIso(), text);
  }
  const auto local = DateTime(2026, 7, 1, 12, 30, 0, DateKind::Utc).ToLocal();
  EXPECT_EQ(DateTime::Parse(local.ToIso()), local);
  // The offset is taken off: 14:30 at +02:00 is 12:30 in UTC.
  EXPECT_EQ(DateTime::Parse("2026-07-01 14:30:00+02:00").ToUtc(), DateTime(2026, 7, 1, 12, 30));
  DateTime ignored;
  for (const auto* text : {"", "2026-02-30", "2026-1", "2026-01-01T25:00", "2026-01-01Q", "31.12.2026"}) {
    EXPECT_FALSE(DateTime::TryParse(text, ignored)) << text;
  }
}

TEST(DateTime, NeverOverflows) {
  EXPECT_LT(DateTime::Min() - Clock::UtcNow(), TimeSpan());
  EXPECT_EQ(Clock::UtcNow() + TimeSpan::Max(), DateTime::Max());
  // Max stands for no limit, so taking 5 s off leaves it as it is.
  EXPECT_EQ(TimeSpan::Max() + TimeSpan::FromSeconds(-5), TimeSpan::Max());
  EXPECT_EQ(TimeSpan::FromSeconds(1e300), TimeSpan::Max());
}

TEST(DateTimeUtil, ReturnsTheEarliestTimeThatIsSet) {
  const DateTime early(2026, 1, 1), late(2026, 1, 2), none;
  EXPECT_EQ(DateTimeUtil::EarliestSet(late, early), early);
  EXPECT_EQ(DateTimeUtil::EarliestSet(none, late), late);
  EXPECT_EQ(DateTimeUtil::EarliestSet(late, none), late);
}

TEST(Clock, TimeScaleAndWallClockJumpsAffectOnlyTheirOwnTime) {
  Clock::Freeze();
  const auto wall = Clock::UtcNow();
  Clock::SetTimeScale(0);
  Clock::BeginFrame(0.5);
  EXPECT_EQ(Clock::GameDelta(), 0);
  EXPECT_EQ(Clock::RealDelta(), 0.5f);
  EXPECT_EQ(Clock::RealTime(), 10.5);

  const auto steady = Clock::SteadySeconds();
  Clock::JumpWallClock(TimeSpan::FromHours(-1));
  // The frame added 0.5 s to the wall clock and the jump took off 3600 s; steady time saw only the
  // frame.
  EXPECT_EQ(Clock::UtcNow() - wall, TimeSpan::FromSeconds(0.5 - 3600));
  EXPECT_EQ(Clock::SteadySeconds(), steady);
  Clock::Unfreeze();
}

}  // namespace
}  // namespace engine
