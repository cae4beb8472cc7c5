// Subscribes, publishes, starts, ends and destroys at random, each from inside the others, and lets the sanitizers
// watch. Repeat a failure with its seed.
#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <random>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/streams/combine.h"
#include "engine/streams/command.h"
#include "engine/streams/frames_for_test.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"

namespace engine {
namespace {

int alive = 0;  // callbacks and tasks that still exist

// Copies count as well. The declared copy constructor leaves no implicit move, so moving a lambda
// that captures one copies it, and the count still returns to zero once every copy is destroyed.
struct Counted {
  Counted() { ++alive; }
  Counted(const Counted&) { ++alive; }
  ~Counted() { --alive; }
};

// Member order matters: `held` and `command` are built from `subject` and `property`, and are
// destroyed before them.
struct Actor : Owner {
  // Ends the owner while the members still exist; the base destructor runs only after they are
  // gone.
  ~Actor() { End(); }

  Subject<int> subject;
  Property<int> property;
  Held<int> held{*this, Merge(subject, property)};
  Command<int> command{property.Select([](int n) { return n % 3 != 0; })};
  Scope scope{*this};
};

class Play {
 public:
  explicit Play(unsigned seed) : _random(seed) {}

  // The callback asserts that its owner has not ended, throws one time in twenty, and otherwise
  // acts again half of the time, one level deeper.
  auto Callback(Owner& owner, int depth) {
    return [this, &owner, depth, counted = Counted()] {
      ASSERT_FALSE(owner.HasEnded());
      if (Below(20) == 0) throw Error("on purpose");
      if (Below(2) == 0) Act(depth + 1);
    };
  }

  // Does one random thing to a random actor. That may destroy the actor or end its scope, so each
  // case returns at once and nothing after the switch touches them. Calls turned away for their
  // depth count as steps too.
  void Act(int depth) {
    ++steps;
    if (depth > 4) return;
    const std::size_t place = Below(_actors.size());
    if (!_actors[place]) _actors[place] = std::make_unique<Actor>();
    Actor& actor = *_actors[place];
    Owner& owner = Below(2) == 0 ? static_cast<Owner&>(actor) : actor.scope;
    try {
      switch (Below(16)) {
        case 0:
          // The place is already null while the old actor is destroyed, so an Act from inside that
          // destruction makes a new actor there instead of using the dying one.
          return void(std::exchange(_actors[place], nullptr));
        case 1:
          return owner.Clear();
        case 2:
          return Below(8) == 0 ? owner.End() : actor.subject.Complete();
        case 3:
          return Below(8) == 0 ? actor.subject.Dispose() : actor.scope.Clear();
        case 4:
        case 5:
          return engine::Run(Wander(owner, *this, depth));
        case 6:
        case 7:
          return actor.property.Set(static_cast<int>(Below(5)));
        case 8:
          return void(actor.command.Execute(1));
        case 9:
        case 10:
        case 11:
          return actor.subject.Publish(static_cast<int>(Below(9)));
        default:
          return Source().Subscribe(owner, Callback(owner, depth));
      }
    } catch (const Error&) {  // thrown by callbacks on purpose
    }
  }

  std::size_t Below(std::size_t end) { return _random() % end; }

  int steps = 0;

 private:
  // Builds a random chain by recursion. Lengths 0 to 3 may wrap the next result in an operator and
  // length 4 returns a plain stream, so at most four of the cases below nest. An empty place ends
  // the chain early with a timer.
  Stream<int> Source(int length = 0) {
    const auto& actor = _actors[Below(_actors.size())];
    if (!actor) return Timer(Frames(static_cast<int>(Below(3))));
    const Stream<int> plain =
        std::array<Stream<int>, 4>{actor->subject, actor->property, actor->held, actor->command}[Below(4)];
    if (length > 3) return plain;
    const Stream<int> other = Source(length + 1);
    switch (Below(16)) {
      case 0:
        return other.Where([this, counted = Counted()] { return Below(3) != 0; });
      case 1:
        return other.Take(static_cast<int>(Below(3)));
      case 2:
        return Merge(plain, other);
      case 3:
        return CombineLatest(plain, other).Select([](int a, int b) { return a + b; });
      case 4:
        return other.Select([plain](int) { return plain; }).SwitchLatest();
      case 5:
        return other.TakeUntil(plain);
      case 6:
        return other.Delay(Frames(static_cast<int>(Below(3))));
      case 7:
        return other.Throttle(Frames(1));
      case 8:
        return other.Sample(Frames(2));
      case 9:
        return other
            .Do([this] {
              if (Below(4) == 0) throw Error("on purpose");
            })
            .Retry();
      default:
        return plain;
    }
  }

  static Task<int> Wander(Owner& owner, Play& play, int depth) {
    const Counted counted;
    Scope scope(owner);  // `owner` itself may be gone after an Act, until the next co_await
    for (std::size_t left = play.Below(4); left > 0; --left) {
      play.Act(depth + 1);
      switch (play.Below(5)) {
        case 0:
          co_await Frames(static_cast<int>(play.Below(2)));
          break;
        case 1:
          co_await EndOfFrame();
          break;
        case 2:
          co_await play.Source().Take(1);
          break;
        case 3:
          // Acts from inside the predicate, so streams and owners can change while the wait is
          // being evaluated.
          co_await Until([&play] { return play.Act(3), play.Below(2) == 0; });
          break;
        default:
          if (depth < 4) co_await Wander(play.Below(2) == 0 ? scope : *play._stage, play, depth + 1);
      }
    }
    if (play.Below(9) == 0) throw Error("on purpose");
    co_return 1;
  }

  // Declared first and so destroyed last: whatever still runs while the actors are destroyed can
  // draw numbers from it.
  std::mt19937 _random;
  std::array<std::unique_ptr<Actor>, 8> _actors;
  std::unique_ptr<Owner> _stage = std::make_unique<Owner>();
};

struct RandomSteps : FramesTest {};

TEST_F(RandomSteps, LeakNothing) {
  const LogCapture log;
  for (unsigned seed = 0; seed < 300 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    // `play` lives only in this loop, so its actors are destroyed before the reset and the count
    // below.
    for (Play play(seed); play.steps < 1000;) {
      play.Act(0);
      if (play.Below(4) == 0) Step();
    }
    Loop::Reset();
    EXPECT_EQ(alive, 0);
  }
}

}  // namespace
}  // namespace engine
