/*
 * Checks the search for a time on plain states, and the scheduler against a fake notification
 * centre with a frozen clock. Start acts as a run of the program: calling it again replaces the
 * scheduler, while the preferences and the centre keep what the earlier run left.
 */
#include "services/notification_scheduler.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"

namespace services {
namespace {

using engine::Clock;
using engine::DateTime;
using engine::TimeSpan;
using testing::IsEmpty;
using testing::SizeIs;

DateTime At(int day, int hour, int minute = 0) { return {2026, 3, day, hour, minute, 0}; }

TEST(NotificationState, FindsATimeThatDoesNotDisturb) {
  struct Case {
    const char* rule;
    DateTime wanted, expected;
    DateTime last = {};
    std::vector<DateTime> others = {};
  };
  // A wish for 21:00 after a last one at 20:30 meets both rules: three hours later is 23:30, which
  // is night, so 9:00 follows. In the case with a second less, 14:59:59 is 10799 seconds after
  // 12:00 and moves on by half an hour.
  const Case cases[] = {
      {"the evening is fine", At(1, 22, 59), At(1, 22, 59)},
      {"late means the next morning", At(1, 23, 30), At(2, 9)},
      {"early means this morning", At(1, 7, 10), At(1, 9)},
      {"three hours after the last one", At(1, 12), At(1, 14), At(1, 11)},
      {"those and the night", At(1, 21), At(2, 9), At(1, 20, 30)},
      {"exactly three hours from another one", At(1, 15), At(1, 15), {}, {At(1, 12)}},
      {"a second less is too near",
       At(1, 15) - TimeSpan(10'000'000),
       At(1, 15, 30) - TimeSpan(10'000'000),
       {},
       {At(1, 12)}},
      {"between two others there is no room", At(1, 12), At(1, 18), {}, {At(1, 12), At(1, 15)}},
  };
  for (const Case& c : cases) {
    NotificationState state{c.last, {}};
    for (const DateTime time : c.others) state.Entries.push_back({"1", 1, time});
    EXPECT_EQ(state.AdjustTime(c.wanted).ToIso(), c.expected.ToIso()) << c.rule;
  }
}

struct NotificationSchedulerTest : testing::Test {
  // Noon in local time, whatever the zone of the machine, so that reminders a few hours ahead stay
  // within the day.
  NotificationSchedulerTest() { Clock::Freeze(DateTime(At(1, 12).Ticks(), engine::DateKind::Local).ToUtc()); }
  ~NotificationSchedulerTest() override { Clock::Unfreeze(); }
  void Start() {
    scheduler = std::make_unique<NotificationScheduler>(centre);
    scheduler->Initialize();
    // Long enough for the 0.1 seconds that StartAsync waits and for the answer about permission.
    stage.Steps(6, 0.1f);
  }

  engine::TemporaryFolder folder;
  // Members are built in this order: the preferences are read again once the temporary folder
  // exists and before a scheduler uses them.
  const bool isFresh = (engine::Preferences::Reload(), true);
  engine::Stage stage;
  engine::FakeNotifications& centre = engine::Outside::Get().notifications;
  // Last, so that it is destroyed before the stage and the folder.
  std::unique_ptr<NotificationScheduler> scheduler;
};

TEST_F(NotificationSchedulerTest, KeepsOneReminderOfEachKind) {
  Start();
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  scheduler->Schedule(app::Reminders::EnergyFull, 7200);
  scheduler->Schedule(77, 60);
  ASSERT_THAT(centre.Waiting(), SizeIs(1));
  const engine::Notification reminder = centre.Waiting().front().notification;
  // The second call has replaced the first, and kind 77 was ignored.
  EXPECT_EQ(reminder.after, TimeSpan::FromHours(2));
  EXPECT_NE(reminder.title, "");
  EXPECT_NE(reminder.title, "reminder.energy.title");
  scheduler->Cancel(app::Reminders::EnergyFull);
  EXPECT_THAT(centre.Waiting(), IsEmpty());
}

TEST_F(NotificationSchedulerTest, SchedulesEarlyRemindersAfterTheStart) {
  scheduler = std::make_unique<NotificationScheduler>(centre);
  scheduler->Initialize();
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  EXPECT_THAT(centre.Waiting(), IsEmpty());
  stage.Steps(6, 0.1f);
  EXPECT_THAT(centre.Waiting(), SizeIs(1));
}

TEST_F(NotificationSchedulerTest, LeavesThreeHoursAfterADeliveredOneEvenInTheNextRun) {
  Start();
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  // The reminder of 13:00 has passed when the next run starts at 13:30.
  Clock::Advance(TimeSpan::FromHours(1.5));
  Start();
  EXPECT_THAT(centre.Delivered(), SizeIs(1));
  engine::Device::Get().isPaused.Set(true);
  engine::Device::Get().isPaused.Set(false);
  EXPECT_THAT(centre.Delivered(), IsEmpty());

  const DateTime now = Clock::Now();
  scheduler->Schedule(app::Reminders::EnergyFull, 60);
  // Three hours after 13:00 is 16:00, which is 2.5 hours from 13:30.
  EXPECT_NEAR((centre.Waiting().at(0).due.ToLocal() - now).TotalHours(), 2.5, 0.01);
}

TEST_F(NotificationSchedulerTest, AClockThatWasAheadSilencesNoReminder) {
  Start();
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  Clock::JumpWallClock(TimeSpan::FromDays(300));
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  Clock::JumpWallClock(TimeSpan::FromDays(-300));
  Start();
  // Start has cut LastTime from 13:00 to the present 12:00 and dropped the entry 300 days ahead,
  // so this one comes at 15:00.
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  ASSERT_THAT(centre.Waiting(), SizeIs(1));
  EXPECT_LE(centre.Waiting()[0].notification.after, TimeSpan::FromHours(4));
}

TEST_F(NotificationSchedulerTest, TheMorningIsCorrectWhenDaylightSavingTimeStarts) {
  const char* const zone = std::getenv("TZ");
  // Copied, because setenv may change the text that getenv points to.
  const std::string before = zone ? zone : "";
  ::setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
  ::tzset();
  Clock::Freeze({2026, 3, 28, 22, 0, 0, engine::DateKind::Utc});  // 23:00 local time; three hours later it will be 3:00
  Start();
  scheduler->Schedule(app::Reminders::EnergyFull, 3 * 3600);
  // Summer time is two hours ahead of UTC; 8 would mean that the change was missed.
  EXPECT_EQ(centre.Waiting().at(0).due.ToUtc().Hour(), 7) << "9 o'clock";
  zone ? ::setenv("TZ", before.c_str(), 1) : ::unsetenv("TZ");
  ::tzset();
}

TEST_F(NotificationSchedulerTest, IgnoresADamagedSchedule) {
  const engine::LogCapture log;
  engine::Preferences::Set("reminders", "{\"entries\": 5");
  Start();
  scheduler->Schedule(app::Reminders::EnergyFull, 3600);
  EXPECT_THAT(centre.Waiting(), SizeIs(1));
  // Just one: ClearAll meets the damaged text and saves a good one, which Schedule then reads.
  EXPECT_EQ(log.Count(engine::LogLevel::Exception), 1);
}

}  // namespace
}  // namespace services
