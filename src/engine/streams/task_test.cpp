/*
 * Checks how tasks start, wait, fail and end with their owner. Tests start coroutines, often
 * wrapped in Report, and move time on with Step; the text that the coroutines append to then shows
 * which of them ran and in what order. They hold only a pointer to that text, so it has to outlive
 * them.
 */
#include "engine/streams/task.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/frames_for_test.h"
#include "engine/streams/property.h"
#include "engine/streams/waits.h"
#include "engine/streams/worker.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Appends to a text when destroyed: as a local of a task, it shows how the task ended.
struct Farewell {
  ~Farewell() { *text += "bye "; }
  std::string* text;
};

struct Tasks : FramesTest {
  Owner owner;
  std::string heard;
};

// The unnamed Owner& is not unused: the promise's constructor gets the coroutine's arguments and
// finds the owner among them.
Task<int> Twice(Owner&, int n) { co_return 2 * n; }
Task<int> TwiceLater(Owner&, int n) {
  co_await Frames(1);
  co_return 2 * n;
}
// Even when `isLater` is false, the call itself does not throw: the promise stores the exception
// in the outcome, for an awaiter to receive.
Task<int> Fail(Owner&, bool isLater) {
  if (isLater) co_await Frames(1);
  throw IoError("broken");
}

// Awaits a task and records the outcome.
Task<> Report(Owner&, Task<int> task, std::string* heard) {
  try {
    const int result = co_await task;
    *heard += std::to_string(result) + " ";
  } catch (const CancelledError&) {
    *heard += "cancelled ";
  } catch (const Error& error) {
    *heard += std::string(error.what()) + " ";
  }
}

TEST_F(Tasks, StartAtOnceAndRunUntilTheFirstWait) {
  // Qualified, because inside a fixture plain `Run` would find the member of testing::Test. Twice
  // has finished before Report awaits it, so Report never suspends and no Step is needed.
  engine::Run(Report(owner, Twice(owner, 21), &heard));
  EXPECT_EQ(heard, "42 ");
}

TEST_F(Tasks, PassTheirResultOrErrorToEachAwaiter) {
  const Task<int> later = TwiceLater(owner, 1), broken = Fail(owner, true);
  // Two reports share each outcome, so awaiting must copy the value and leave the error in place.
  for (const Task<int>& task : {later, later, broken, broken}) engine::Run(Report(owner, task, &heard));
  EXPECT_EQ(heard, "");
  LogCapture log;
  Step();
  EXPECT_EQ(heard, "2 2 broken broken ");
  EXPECT_TRUE(later.IsDone());
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST_F(Tasks, LogUnobservedErrorsOnce) {
  LogCapture log;
  // This one fails before Run gets it, so its error is logged when Run drops the last handle. The
  // next one fails in Step, where the ending coroutine holds the last reference.
  engine::Run(Fail(owner, false));
  engine::Run(Fail(owner, true));
  Step();
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("broken"), HasSubstr("broken")));
}

TEST_F(Tasks, EndWithTheirOwnerWhileTheyWait) {
  LogCapture log;
  Owner other;
  const auto wait = [](Owner&, std::string* text) -> Task<int> {
    const Farewell farewell{text};
    co_await Seconds(1);
    *text += "never ";
    co_return 1;
  };
  engine::Run(Report(owner, wait(other, &heard), &heard));
  // Destroys the waiting coroutine at once, and with it `farewell`. Report is only moved to the
  // ring of the next step, so it hears of the cancellation there.
  other.Clear();
  EXPECT_EQ(heard, "bye ");
  Step();
  EXPECT_EQ(heard, "bye cancelled ") << "awaiters are resumed in the next step";
  other.End();
  // The body is never entered, so there is no second "bye". Step(2) is longer than the wait of one
  // second, which would be over if the task had started.
  engine::Run(wait(other, &heard));
  Step(2);
  EXPECT_EQ(heard, "bye cancelled ") << "an ended owner starts nothing";
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST_F(Tasks, RunToTheirNextWaitAfterStoppingThemselves) {
  Scope walk(owner);
  // Both an Owner and a Scope are passed; the Scope wins, so clearing `walk` stops this very task.
  engine::Run([](Owner&, Scope& walk, std::string* text) -> Task<> {
    const Farewell farewell{text};
    co_await Frames(1);
    walk.Clear();
    *text += "on ";
    // Twice is already done, but a wait in an ended routine suspends regardless. That hands
    // control back to Resume, which then destroys the frame and so adds "bye".
    co_await Twice(walk, 1);
    *text += "never ";
  }(owner, walk, &heard));
  Step();
  EXPECT_EQ(heard, "on bye ");
}

TEST_F(Tasks, EndWithTheirObject) {
  struct Door : Owner {
    // Ends the tasks while `_sound` still exists; members are destroyed before the base class.
    ~Door() { End(); }
    Task<> Open(std::string* text) {
      _sound = "creak ";
      co_await Frames(1);
      *text += _sound;
    }
    std::string _sound;
  };
  auto door = std::make_unique<Door>();
  engine::Run(door->Open(&heard));
  Step();
  engine::Run(door->Open(&heard));
  door.reset();
  Step();
  EXPECT_EQ(heard, "creak ");
}

TEST_F(Tasks, WaitForTimeConditionsAndTheEndOfTheFrame) {
  const auto wait = [](Owner&, auto make, std::string* text) -> Task<> {
    // Made here, so that the awaitable lives in the waiting coroutine.
    co_await make();
    *text += "x";
  };
  const auto note = [&](auto make) {
    heard += " ";
    Scope scope(owner);
    engine::Run(wait(scope, make, &heard));
    for (int i = 0; i < 3; ++i) {
      heard += "|";
      Step();
    }
  };
  note([] { return Frames(2); });
  note([] { return Seconds(0); });
  note([] { return Seconds(0.3f); });
  note([] { return EndOfFrame(); });
  note([] { return Until([] { return true; }); });
  note([until = Clock::FrameCount() + 2] { return Until([until] { return Clock::FrameCount() == until; }); });
  Clock::SetTimeScale(0);
  note([] { return Seconds(0.1f); });
  note([] { return RealSeconds(0.1f); });
  // Each bar is a step. Seconds(0) still takes one, while a condition that is true at once takes
  // none and puts its x before the first bar. With a time scale of 0, only the real-time wait
  // ends.
  EXPECT_EQ(heard, " ||x| |x|| |||x |x|| x||| ||x| ||| |x||");
}

TEST_F(Tasks, AwaitTheLastValueOfAStream) {
  const auto await = [](Owner&, Stream<int> stream) -> Task<int> { co_return co_await stream; };
  Subject<int> numbers, empty, broken;
  // Return(5) completes while it is being subscribed to, so its report comes before anything is
  // published. The others report in the order in which their streams end, not in the order of this
  // list.
  for (const auto& stream : {Return(5), Stream<int>(numbers), Stream<int>(empty), Stream<int>(broken)}) {
    engine::Run(Report(owner, await(owner, stream), &heard));
  }
  EXPECT_EQ(heard, "5 ");
  numbers.Publish(1);
  numbers.Publish(2);
  numbers.Complete();
  broken.Fail(std::make_exception_ptr(IoError("broken")));
  empty.Complete();
  EXPECT_EQ(heard, "5 2 broken awaited stream: it completed without a value ");
}

TEST_F(Tasks, ReceiveResultsOfWorkersOnTheMainThread) {
  const auto load = [](Owner&, bool isBroken) -> Task<int> {
    // A move-only result: it has to be handed over, as it cannot be copied.
    const std::unique_ptr<int> result =
        co_await OnWorker([isBroken] { return isBroken ? throw IoError("broken") : std::make_unique<int>(7); });
    co_return *result;
  };
  Owner gone;
  engine::Run(Report(owner, load(owner, false), &heard));
  Loop::WaitForWorkers();
  engine::Run(Report(owner, load(owner, true), &heard));
  engine::Run(Report(gone, load(gone, false), &heard));
  // Ends both the load and its Report, so not even "cancelled" is heard from them.
  gone.End();
  Loop::WaitForWorkers();
  EXPECT_EQ(heard, "");
  Step();
  EXPECT_EQ(heard, "7 broken ");
}

TEST_F(Tasks, AwaitEachOtherInLongChainsWithoutUsingTheStack) {
  const auto follow = [](Owner&, Task<int> previous) -> Task<int> { co_return 1 + co_await previous; };
  Task<int> last = TwiceLater(owner, 0);
  // Each task adds 1 to the result of the one before, from 0 up to 100000. If an awaiter were
  // resumed from inside the task it awaits, the calls would nest as deep as the chain is long.
  for (int i = 0; i < 100'000; ++i) last = follow(owner, last);
  engine::Run(Report(owner, last, &heard));
  Step();
  EXPECT_EQ(heard, "100000 ");
}

}  // namespace
}  // namespace engine
