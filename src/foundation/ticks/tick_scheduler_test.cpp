/*
 * Checks the order of work within a tick, the delays, and what happens when owners end, callbacks
 * throw or the scheduler is disposed. Callbacks write to a diary, and the fixture's Tick runs one
 * tick and returns what was written. Time stands still unless a test advances the clock.
 */
#include "foundation/ticks/tick_scheduler.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/subject.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

struct TickSchedulerTest : testing::Test {
  TickSchedulerTest() { Clock::Freeze(); }
  ~TickSchedulerTest() override { Clock::Unfreeze(); }

  std::function<void()> Note(const std::string& text) {
    return [this, text] { diary.push_back(text); };
  }
  std::vector<std::string> Tick() {
    scheduler.Tick();
    // Empties the diary as well, so each expectation sees only the entries since the last tick.
    return std::exchange(diary, {});
  }

  std::vector<std::string> diary;
  Owner owner;
  // Declared last and so destroyed first: its pending actions end while the owner that holds them
  // still exists.
  TickScheduler scheduler;
};

TEST_F(TickSchedulerTest, RunsSubscribersThenActionsThenValues) {
  Subject<int> values;
  values.ObserveOn(scheduler).Subscribe(owner, [this](int v) { diary.push_back(std::to_string(v)); });
  values.Publish(1);
  scheduler.Schedule(owner, Note("action"));
  scheduler.Subscribe(owner, [&] {
    diary.push_back("subscriber");
    values.Publish(2);
  });
  EXPECT_THAT(diary, IsEmpty());
  // The subscriber publishes 2 during the tick, yet it arrives in the same one, because the queues
  // are drained last. The 1 was queued earlier and comes before it.
  EXPECT_THAT(Tick(), ElementsAre("subscriber", "action", "1", "2"));
  // The action and the 1 are used up; the subscriber runs again and publishes another 2.
  EXPECT_THAT(Tick(), ElementsAre("subscriber", "2"));
}

TEST_F(TickSchedulerTest, DueActionsRunOnceInTheOrderOfScheduling) {
  scheduler.ScheduleAfter(owner, TimeSpan::FromSeconds(2), Note("two"));
  scheduler.ScheduleAfter(owner, TimeSpan::FromSeconds(1), Note("one"));
  scheduler.ScheduleAfter(owner, TimeSpan::FromSeconds(-1), Note("at once"));
  EXPECT_THAT(Tick(), ElementsAre("at once"));
  Clock::Advance(TimeSpan::FromSeconds(2));
  // Both are due after two seconds. "two" was scheduled first, so it runs first although its time
  // came later.
  EXPECT_THAT(Tick(), ElementsAre("two", "one"));
  EXPECT_THAT(Tick(), IsEmpty());
}

TEST_F(TickSchedulerTest, AnActionCanScheduleMoreForTheSameTick) {
  scheduler.Schedule(owner, [this] {
    diary.push_back("first");
    // This goes to the end of the list, behind "second", and the running loop still reaches it.
    scheduler.Schedule(owner, Note("third"));
  });
  scheduler.Schedule(owner, Note("second"));
  EXPECT_THAT(Tick(), ElementsAre("first", "second", "third"));
}

TEST_F(TickSchedulerTest, AnActionThatReschedulesItselfForeverDoesNotHangTheFrame) {
  LogCapture log;
  int count = 0;
  std::function<void()> again = [&] {
    ++count;
    scheduler.Schedule(owner, again);
  };
  scheduler.Schedule(owner, again);
  scheduler.Tick();
  const int inFirstTick = count;
  scheduler.Tick();
  // Each tick stops at the same limit and leaves one action waiting, with which the next tick
  // starts. Each also logs one warning.
  EXPECT_EQ(count, 2 * inFirstTick);
  EXPECT_EQ(log.Count(LogLevel::Warning), 2);
}

TEST_F(TickSchedulerTest, TypesKeepTheirOrder) {
  const Cancellation none;
  const auto note = [this](const auto& value) { diary.push_back(fmt::format("{}", value)); };
  // The first value of a type creates its queue, so here bool comes before float.
  scheduler.Enqueue<bool>(none, true, note);
  scheduler.Enqueue<float>(none, 0.5f, note);
  EXPECT_THAT(Tick(), ElementsAre("true", "0.5"));
  scheduler.Enqueue<float>(none, 1.5f, note);
  scheduler.Enqueue<bool>(none, false, note);
  // The emptied queues keep their places, so bool is still delivered first although the float was
  // queued before it.
  EXPECT_THAT(Tick(), ElementsAre("false", "1.5"));
}

TEST_F(TickSchedulerTest, DropsValuesWithoutASubscriber) {
  Owner gone;
  Subject<int> values;
  values.ObserveOn(scheduler).Subscribe(gone, Note("value"));
  values.Publish(1);
  scheduler.Schedule(gone, Note("action"));
  scheduler.Schedule(owner, Note("stays"));
  // Ending the owner before the tick cancels the value already queued and removes its action; the
  // action of the other owner is untouched.
  gone.End();
  EXPECT_THAT(Tick(), ElementsAre("stays"));
}

TEST_F(TickSchedulerTest, FailingActionsAndValuesAreLogged) {
  LogCapture log;
  const auto fail = [] { throw Error("broken"); };
  scheduler.Schedule(owner, fail);
  scheduler.Schedule(owner, Note("action"));
  scheduler.Enqueue<int>({}, 1, [&](int) { fail(); });
  scheduler.Enqueue<int>({}, 2, [this](int) { diary.push_back("value"); });
  EXPECT_THAT(Tick(), ElementsAre("action", "value"));
  // One entry for the action and one for the value. Neither failure keeps the work behind it from
  // running.
  EXPECT_EQ(log.Count(LogLevel::Exception), 2);
  EXPECT_THAT(Tick(), IsEmpty());
}

TEST_F(TickSchedulerTest, AThrowingPlainSubscriberEndsTheTicksButAGuardedOneDoesNot) {
  LogCapture log;
  // Receives the error that ends the stream, so that it does not leave Tick.
  const auto hear = [](const std::exception_ptr&) {};
  scheduler.SubscribeGuarded(owner, [] { throw Error("guarded"); });
  scheduler.Subscribe(owner, Note("before"), hear);
  EXPECT_THAT(Tick(), ElementsAre("before"));

  scheduler.Subscribe(owner, [] { throw Error("plain"); }, hear);
  scheduler.Schedule(owner, Note("action"));
  // "before" was subscribed earlier and hears this tick before the plain subscriber throws. The
  // action still runs, because the error is dealt with before the actions' turn.
  EXPECT_THAT(Tick(), ElementsAre("before", "action"));
  EXPECT_THAT(Tick(), IsEmpty());
  // The stream has already ended with an error, and this subscriber brings no handler for it.
  EXPECT_THROW(scheduler.Subscribe(owner, Note("late")), Error);
}

TEST_F(TickSchedulerTest, IsEmptyAfterDisposal) {
  scheduler.Subscribe(owner, Note("subscriber"));
  scheduler.Schedule(owner, [this] {
    diary.push_back("action");
    scheduler.Dispose();
  });
  scheduler.Schedule(owner, Note("behind it"));
  scheduler.Enqueue<int>({}, 1, [this](int) { diary.push_back("value"); });
  // Disposal from inside an action lets that action finish but drops the action behind it and the
  // queued value.
  EXPECT_THAT(Tick(), ElementsAre("subscriber", "action"));
  EXPECT_THAT(Tick(), IsEmpty());
  EXPECT_FALSE(scheduler.IsActive());
  // Tick does nothing after disposal, but new work is refused with an exception.
  EXPECT_THROW(scheduler.Schedule(owner, Note("late")), ObjectDisposedError);
  EXPECT_THROW(scheduler.Subscribe(owner, Note("late")), ObjectDisposedError);
}

}  // namespace
}  // namespace foundation
