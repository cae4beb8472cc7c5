/*
 * Checks what streams and operators emit, also when subscribers publish, subscribe, throw or
 * destroy things in the middle of a notification. The tests publish by hand to subjects and
 * properties, and many compare what a Diary recorded, with values and endings kept apart. No clock
 * is involved: notifications arrive during the call that publishes or subscribes, except with
 * ObserveOn, where a queue holds them until it is run.
 */
#include "engine/streams/stream.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/combine.h"
#include "engine/streams/observe_on.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Records everything that a stream emits.
template <class T>
struct Diary {
  // Subscribes in the body, when all members exist, because a stream may emit at once.
  explicit Diary(const Stream<T>& stream) { Listen(stream); }
  void Listen(const Stream<T>& stream) {
    stream.Subscribe(
        owner, [this](const T& value) { values.push_back(value); },
        [this](const std::exception_ptr& error) { ends.push_back(Describe(error)); },
        [this] { ends.push_back("completed"); });
  }

  std::vector<T> values;
  std::vector<std::string> ends;
  // Declared last and so destroyed first, before the vectors that the callbacks write to.
  Owner owner;
};

// Publishing 1 reaches a, which drops b, adds c and publishes 2 to a, d and c. The outer walk then
// goes on to d and stops at c, which is newer than its start.
TEST(Subject, ReachesTheSubscribersPresentWhenItPublished) {
  std::string heard;
  Owner owner;
  Scope second(owner);
  Subject<int> subject;
  subject.Subscribe(owner, [&](int n) {
    heard += "a" + std::to_string(n);
    if (n != 1) return;
    second.Clear();
    subject.Subscribe(owner, [&](int m) { heard += "c" + std::to_string(m); });
    subject.Publish(2);
  });
  subject.Subscribe(second, [&](int n) { heard += "b" + std::to_string(n); });
  subject.Subscribe(owner, [&](int n) { heard += "d" + std::to_string(n); });
  subject.Publish(1);
  EXPECT_EQ(heard, "a1a2d2c2d1") << "the inner value first, then the rest of the outer one";
}

TEST(Subject, CompletesOnceAndAtOnceForLateSubscribers) {
  Subject<int> done, failed;
  Diary<int> early(done);
  done.Complete();
  done.Complete();
  done.Publish(1);
  // The first ending came from Complete, the second comes from subscribing to a finished subject.
  // The repeated Complete adds none.
  early.Listen(done);
  EXPECT_THAT(early.values, IsEmpty());
  EXPECT_THAT(early.ends, ElementsAre("completed", "completed"));

  failed.Fail(std::make_exception_ptr(Error("broken")));
  EXPECT_THAT(Diary<int>(failed).ends, ElementsAre("broken"));
}

// The first subscriber has no error handler, so it rethrows the error. The subject keeps that
// exception, still notifies the diary, and only then throws.
TEST(Subject, ReportsAFailureToAllAlthoughOneDoesNotHandleIt) {
  Subject<int> subject;
  Owner owner;
  subject.Subscribe(owner, [] {});
  const Diary<int> other(subject);
  EXPECT_THROW(subject.Fail(std::make_exception_ptr(IoError("broken"))), IoError);
  EXPECT_THAT(other.ends, ElementsAre("broken"));
}

TEST(Subject, DropsItsSubscribersSilentlyWhenDisposed) {
  Subject<int> subject;
  const Diary<int> diary(subject);
  subject.Dispose();
  EXPECT_THAT(diary.ends, IsEmpty());
  EXPECT_THROW(subject.Publish(1), ObjectDisposedError);
  // Braces are needed: with parentheses, this statement would declare a variable named `subject`.
  EXPECT_THROW(Diary<int>{subject}, ObjectDisposedError);
}

// The first handler destroys the subject in the middle of the walk. That ends the second
// subscriber before its turn, so it hears nothing.
TEST(Subject, CanBeDestroyedByItsSubscribers) {
  auto subject = std::make_unique<Subject<int>>();
  Owner owner;
  int heard = 0;
  subject->Subscribe(owner, [&] { subject.reset(); });
  subject->Subscribe(owner, [&] { ++heard; });
  const Stream<int> stream = subject->Where([](int) { return true; });
  subject->Publish(1);
  EXPECT_EQ(heard, 0);
  stream.Subscribe(owner, [&] { ++heard; });  // a handle to a destroyed subject never emits
}

// The first value also completes the stream, so 43 is ignored, and a late subscriber gets 42 and
// then the completion.
TEST(SingleValue, ReachesLateSubscribersToo) {
  SingleValue<int> answer;
  Diary<int> diary(answer);
  answer.Publish(42);
  answer.Publish(43);
  diary.Listen(answer);
  EXPECT_THAT(diary.values, ElementsAre(42, 42));
  EXPECT_THAT(diary.ends, ElementsAre("completed", "completed"));
}

// The operator has already passed the value on when the handler throws, so the exception does not
// count as its own failure and the stream stays open.
TEST(Stream, AnExceptionOfAHandlerPropagatesToThePublisher) {
  Subject<int> subject;
  Owner owner;
  subject.Where([](int) { return true; }).Subscribe(owner, [](int n) {
    if (n == 1) throw IoError("one");
  });
  EXPECT_THROW(subject.Publish(1), IoError);
  EXPECT_NO_THROW(subject.Publish(2)) << "the subscription continues";
}

// 3 gives 12 / 3 = 4, 0 throws and ends this subscription, and 4 is no longer heard. `inverse`
// itself stays usable: subscribing again starts a fresh step.
TEST(Stream, AnExceptionOfAnOperatorEndsTheStream) {
  Subject<int> subject;
  const auto inverse = subject.Select([](int n) { return n == 0 ? throw IoError("zero") : 12 / n; });
  const Diary<int> diary(inverse);
  for (const int n : {3, 0, 4}) subject.Publish(n);
  EXPECT_THAT(diary.values, ElementsAre(4));
  EXPECT_THAT(diary.ends, ElementsAre("zero"));

  Owner owner;
  inverse.Subscribe(owner, [] {});
  EXPECT_THROW(subject.Publish(0), IoError) << "unhandled, so the publisher receives it";
}

// Each of the two ticks makes the first handler throw, which is logged, and still reaches the
// second: two log entries, two calls.
TEST(Stream, AFailingGuardedHandlerStopsNoOther) {
  LogCapture log;
  Subject<int> ticks;
  Owner owner;
  int heard = 0;
  ticks.SubscribeGuarded(owner, [](int n) { throw Error("tick " + std::to_string(n)); });
  ticks.SubscribeGuarded(owner, [&] { ++heard; });
  ticks.Publish(1);
  ticks.Publish(2);
  EXPECT_EQ(heard, 2);
  EXPECT_EQ(log.Count(LogLevel::Exception), 2);
}

TEST(Stream, AThrowingPlainHandlerEndsAStreamThatFailsWithItsError) {
  Subject<int> ticks;
  Owner owner;
  const Diary<int> other(ticks);
  ticks.Subscribe(owner, [] { throw Error("broken"); });
  try {
    ticks.Publish(1);
  } catch (...) {
    // Must run inside the catch block, where the current exception exists. It throws again because
    // the plain handler has no error handler, yet the diary is notified too.
    EXPECT_ANY_THROW(ticks.Fail(std::current_exception()));
  }
  ticks.Publish(2);
  EXPECT_THAT(other.values, ElementsAre(1));
  EXPECT_THAT(Diary<int>(ticks).ends, ElementsAre("broken"));
}

// `first` and `none` complete although `n` never does: Take ends after its count, and Take(0)
// without any value.
TEST(Operators, TransformTheirValues) {
  Subject<int> n;
  const Diary<int> odd(n.Where([](int i) { return i % 2 != 0; })), distinct(n.DistinctUntilChanged()), first(n.Take(2)),
      later(n.Skip(2)), none(n.Take(0));
  for (const int i : {1, 1, 2, 3}) n.Publish(i);
  EXPECT_THAT(odd.values, ElementsAre(1, 1, 3));
  EXPECT_THAT(distinct.values, ElementsAre(1, 2, 3));
  EXPECT_THAT(first.values, ElementsAre(1, 1));
  EXPECT_THAT(first.ends, ElementsAre("completed"));
  EXPECT_THAT(later.values, ElementsAre(2, 3));
  EXPECT_THAT(none.ends, ElementsAre("completed"));
}

// The second 1 repeats a value for `early`, but is the first one that `late` sees, as its step
// starts with nothing remembered.
TEST(Operators, KeepSeparateStateForEachSubscription) {
  Subject<int> n;
  const auto distinct = n.DistinctUntilChanged();
  const Diary<int> early(distinct);
  n.Publish(1);
  const Diary<int> late(distinct);
  n.Publish(1);
  EXPECT_THAT(early.values, ElementsAre(1));
  EXPECT_THAT(late.values, ElementsAre(1));
}

// The handler publishes again from inside the only value. Were Take still subscribed then, the
// nested value would come back to it.
TEST(Operators, TakeUnsubscribesBeforeItPassesItsLastValue) {
  Subject<int> n;
  Owner owner;
  int heard = 0;
  n.Take(1).Subscribe(owner, [&](int i) {
    ++heard;
    n.Publish(i + 1);
  });
  n.Publish(1);
  EXPECT_EQ(heard, 1);
}

TEST(Operators, TakeUntilEndsWithTheOtherStream) {
  Subject<int> n;
  Subject<Unit> end;
  const Diary<int> diary(n.TakeUntil(end));
  n.Publish(1);
  end.Publish();
  n.Publish(2);
  EXPECT_THAT(diary.values, ElementsAre(1));
  EXPECT_THAT(diary.ends, ElementsAre("completed"));
}

// The plain shape becomes null in the cast to Disc, and a null pointer stays null, so the null
// filter drops both.
TEST(Operators, OfTypeAndNotNullPassMatchingValues) {
  struct Shape {
    virtual ~Shape() = default;
  };
  struct Disc : Shape {};
  Shape shape;
  Disc disc;
  Subject<Shape*> shapes;
  const Diary<Disc*> discs(shapes.OfType<Disc>());
  const Diary<Shape*> present(shapes.WhereNotNull());
  for (Shape* s : {&shape, static_cast<Shape*>(&disc), static_cast<Shape*>(nullptr)}) shapes.Publish(s);
  EXPECT_THAT(discs.values, ElementsAre(&disc));
  EXPECT_THAT(present.values, ElementsAre(&shape, &disc));
}

// `b` and the constant emit on subscribing, but `a` has no value yet, so setting `b` to 2 emits
// nothing. Then 10 + 2 + 100 = 112, and with `b` at 3 it is 113.
TEST(Operators, CombineLatestIsSilentUntilAllHaveEmitted) {
  Subject<int> a;
  Property<int> b{1};
  const Diary<int> sums(CombineLatest(a, b, Return(100)).Select([](int x, int y, int z) { return x + y + z; }));
  b.Set(2);
  EXPECT_THAT(sums.values, IsEmpty());
  a.Publish(10);
  b.Set(3);
  EXPECT_THAT(sums.values, ElementsAre(112, 113)) << "the constant has completed and still counts";
  EXPECT_THAT(sums.ends, IsEmpty());
}

// The constant emits and completes while the diary subscribes, so 1 comes first. The end waits for
// both subjects.
TEST(Operators, MergeCompletesWithItsLastSource) {
  Subject<int> a, b;
  const Diary<int> diary(Merge(a, b, Return(1)));
  a.Publish(2);
  a.Complete();
  b.Publish(3);
  EXPECT_THAT(diary.ends, IsEmpty());
  b.Complete();
  EXPECT_THAT(diary.values, ElementsAre(1, 2, 3));
  EXPECT_THAT(diary.ends, ElementsAre("completed"));
}

// Moving on to `b` drops `a`, so its 2 is lost. The result completes only when the outer stream
// and the newest inner one both have: the end of `b` alone is not enough.
TEST(Operators, SwitchLatestFollowsTheNewestStream) {
  Subject<Stream<int>> streams;
  Subject<int> a, b;
  const Diary<int> diary(streams.SwitchLatest());
  streams.Publish(a);
  a.Publish(1);
  streams.Publish(b);
  a.Publish(2);
  b.Publish(3);
  b.Complete();
  EXPECT_THAT(diary.ends, IsEmpty());
  streams.Publish(Return(4));
  streams.Complete();
  EXPECT_THAT(diary.values, ElementsAre(1, 3, 4));
  EXPECT_THAT(diary.ends, ElementsAre("completed"));
}

// The replayed 1 arrives while `a` is still being connected, and its handler already switches to
// `b`, which replays 2. Setting the choice to 1 again adds nothing, and `a` is no longer heard, so
// only 20 follows.
TEST(Operators, SwitchLatestAllowsAFirstValueThatSwitches) {
  Property<int> choice{0};
  Property<int> a{1}, b{2};
  Owner owner;
  std::vector<int> heard;
  // The stated return type matters: a deduced one would be Property<int> by value instead of a
  // stream.
  choice.Select([&](int i) -> Stream<int> { return i == 0 ? a : b; }).SwitchLatest().Subscribe(owner, [&](int n) {
    heard.push_back(n);
    choice.Set(1);
  });
  a.Set(10);
  b.Set(20);
  EXPECT_THAT(heard, ElementsAre(1, 2, 20));
}

// The value 2 fails once, is logged and is lost. The new subscription is not given it again, so
// three values make three tries.
TEST(Operators, RetryContinuesAHotSourceWithItsNextValue) {
  const LogCapture log;
  Subject<int> n;
  int tries = 0;
  const Diary<int> diary(n.Do([&](int i) {
                            ++tries;
                            if (i == 2) throw Error("two");
                          }).Retry());
  for (const int i : {1, 2, 3}) n.Publish(i);
  EXPECT_THAT(diary.values, ElementsAre(1, 3));
  EXPECT_EQ(tries, 3);
  EXPECT_EQ(log.Count(LogLevel::Exception), 1);
}

// A minimal tick scheduler.
struct Queue {
  // The cancellation is checked when the item runs, not when it is queued, so a subscriber that
  // has gone in between is skipped.
  template <class T>
  void Enqueue(const Cancellation& cancellation, T value, std::function<void(const T&)> deliver) {
    items.push_back([=] {
      if (!cancellation.IsCancelled()) deliver(value);
    });
  }
  void Run() {
    // Takes the list out first, so that items queued by a running one wait for the next Run and do
    // not disturb this loop.
    for (const auto& item : std::exchange(items, {})) item();
  }
  std::vector<std::function<void()>> items;
};

TEST(Operators, ObserveOnPassesValuesAndCompletionToAScheduler) {
  Queue queue;
  Subject<int> n;
  const Diary<int> diary(n.ObserveOn(queue));
  auto gone = std::make_unique<Diary<int>>(n.ObserveOn(queue));
  n.Publish(1);
  n.Complete();
  EXPECT_THAT(diary.values, IsEmpty());
  // Its value and completion are already queued, and must not be delivered to the destroyed diary.
  gone.reset();
  queue.Run();
  EXPECT_THAT(diary.values, ElementsAre(1));
  EXPECT_THAT(diary.ends, ElementsAre("completed"));
}

}  // namespace
}  // namespace engine
