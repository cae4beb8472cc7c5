/*
 * Checks when timers and the operators built on time emit. Record turns a stream into text, with a
 * bar before each frame, the values as digits and a dot for completion, so an expected string
 * reads as a timeline; other tests subscribe and step by hand.
 */
#include "engine/streams/timer.h"

#include <gmock/gmock.h>

#include <string>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/frames_for_test.h"
#include "engine/streams/property.h"

namespace engine {
namespace {

struct Timers : FramesTest {
  // What `stream` emits, with a mark for each of the frames.
  static std::string Record(const Stream<int>& stream, std::initializer_list<double> frames) {
    std::string heard;
    Owner owner;
    stream.Subscribe(owner, [&](int n) { heard += std::to_string(n); }, [](const auto&) {}, [&] { heard += "."; });
    for (const double seconds : frames) {
      heard += "|";
      Step(seconds);
    }
    return heard;
  }
};

TEST_F(Timers, FireOnceAFrameAndNeverInsideSubscribe) {
  EXPECT_EQ(Record(Timer(0), {0.1, 0.1}), "|0.|");
  EXPECT_EQ(Record(Timer(0.3f), {0.1, 0.1, 0.1}), "|||0.");
  // The frame of 1 s spans several periods but yields a single 1; the 2 follows 0.2 s later, two
  // frames on.
  EXPECT_EQ(Record(Interval(0.2f), {0.1, 0.1, 1, 0.1, 0.1}), "||0|1||2") << "missed periods are not made up";
  // The period runs from the due time 0, so 1 is due at 0.2, in the second frame.
  EXPECT_EQ(Record(Timer(0, 0.2f), {0.1, 0.1, 0.1}), "|0|1|");
  EXPECT_EQ(Record(NextFrame().Select([] { return 7; }), {0.1, 0.1}), "|7.|");
}

TEST_F(Timers, FireInOrderOfDueTimeThenAge) {
  std::string heard;
  Owner owner;
  for (const int tenths : {3, 2, 2}) {
    // `mark` copies the text as it is after adding a space, so its size is 1, 2 or 3 by age. Only
    // the older of the two equal timers has size 2 and adds an "a".
    Timer(static_cast<float>(tenths) / 10).Subscribe(owner, [&heard, tenths, mark = heard += ' '] {
      heard += std::to_string(tenths) + (mark.size() == 2 ? "a" : "");
    });
  }
  Step(1);
  EXPECT_EQ(heard, "   2a23");
}

TEST_F(Timers, StartedInATimerWaitForTheNextStep) {
  Owner owner;
  int heard = 0;
  // The inner timer is due at once, yet must not fire in the step that started it.
  Timer(0).Subscribe(owner, [&] { Timer(0).Subscribe(owner, [&] { ++heard; }); });
  Step();
  EXPECT_EQ(heard, 0);
  Step();
  EXPECT_EQ(heard, 1);
}

TEST_F(Timers, PauseWithTheGameUnlessTheyUseRealTime) {
  Clock::SetTimeScale(0);
  EXPECT_EQ(Record(Timer(0.1f), {1, 1}), "||");
  EXPECT_EQ(Record(Timer(RealSeconds(0.1f)), {1, 1}), "|0.|");
}

TEST_F(Timers, FailWithoutStoppingOthers) {
  LogCapture log;
  Owner owner;
  int heard = 0;
  Timer(0).Subscribe(owner, [] { throw Error("broken"); });
  Timer(0).Subscribe(owner, [&] { ++heard; });
  Step();
  EXPECT_EQ(heard, 1);
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("broken")));
}

TEST_F(Timers, DelayTheRetriesOfAStreamThatFailsAtOnce) {
  const LogCapture log;
  Owner owner;
  int tries = 0, heard = 0;
  const auto failsTwice = [&](int) {
    if (++tries < 3) throw Error("not yet");
  };
  // Return emits inside Subscribe, so the first try fails there. Each retry waits for a step: the
  // second try fails in the first Step, the third succeeds in the next.
  Return(1).Do(failsTwice).Retry().Subscribe(owner, [&] { ++heard; });
  EXPECT_EQ(tries, 1);
  Step();
  EXPECT_EQ(heard, 0);
  Step();
  EXPECT_EQ(heard, 1);
}

struct TimedOperators : Timers {
  // A source that emits 1, 2, 3 in the first three frames of 0.1 s, then completes after `frames` more.
  static std::string Record(Stream<int> (*shape)(const Stream<int>&)) {
    // Emits 1, 2 and 3 at 0.1, 0.2 and 0.3 s, and completes together with the 3.
    const Stream<int> source = Interval(0.1f).Select([](int n) { return n + 1; }).Take(3);
    return Timers::Record(shape(source), {0.1, 0.1, 0.1, 0.1, 0.1, 0.1});
  }
};

TEST_F(TimedOperators, DelayValues) {
  EXPECT_EQ(Record([](const Stream<int>& s) { return s.Delay(0.2f); }), "|||1|2|3.|");
  // Even a delay of no frames moves each value to the next frame.
  EXPECT_EQ(Record([](const Stream<int>& s) { return s.Delay(Frames(0)); }), "||1|2|3.||");
  // Values come 0.1 s apart, so the silence of 0.2 s is never reached before the end.
  EXPECT_EQ(Record([](const Stream<int>& s) { return s.Throttle(0.2f); }), "|||3.|||") << "completion releases it";
  // The sample at 0.2 s still finds 1, as 2 arrives later in that frame. The 3 and the completion
  // wait for the sample at 0.4 s.
  EXPECT_EQ(Record([](const Stream<int>& s) { return s.Sample(0.2f); }), "||1||3.||");
}

TEST_F(TimedOperators, ThrottleWaitsForSilence) {
  Subject<int> changes;
  Owner owner;
  std::string heard;
  changes.Throttle(0.2f).Subscribe(owner, [&](int n) { heard += std::to_string(n); });
  // A 0 stands for a frame without a change. The 2 replaces the 1 and restarts the wait, so it
  // comes out in the third frame, two steps after it was published.
  for (const int n : {1, 2, 0, 0, 0, 3, 0, 0}) {
    if (n != 0) changes.Publish(n);
    heard += "|";
    Step();
  }
  EXPECT_EQ(heard, "|||2||||3|");
}

}  // namespace
}  // namespace engine
