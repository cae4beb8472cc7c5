/*
 * Drives a dispatcher frame by frame with Walk, a behaviour that writes "+name" when it starts,
 * its name for each tick and "-name" when it is disposed of. Step runs one frame and returns what
 * was written since the last one, so the strings show both order and timing: ticks run from the
 * newest to the oldest, then queued behaviours start, with their first tick in the next frame.
 */
#include "world/deeds/update_dispatcher.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/objects/stage.h"
#include "engine/streams/timer.h"

namespace world {
namespace {

using namespace engine;

struct Character final : LogicContext {
  void ClearAction() override { ++cleared; }
  int cleared = 0;
};

// Records what happens to it; ends after `ticks` ticks.
struct Walk final : WorldObjectLogic {
  Walk(std::string& d, std::string n, int t, LogicContext* context = nullptr, std::vector<int> tags = {0})
      : WorldObjectLogic(context, std::move(tags)), diary(d), name(std::move(n)), ticks(t) {}
  using WorldObjectLogic::Register;
  using WorldObjectLogic::Unregister;
  void OnStart() override {
    diary += "+" + name;
    if (onStart) onStart();
  }
  void OnTick(float, float) override {
    diary += name;
    // The hook runs before the countdown, so it may already have disposed of the walk; Dispose
    // does nothing the second time.
    if (onTick) onTick();
    if (--ticks == 0) Dispose();
  }
  void OnDispose() override { diary += "-" + name; }

  std::string& diary;
  std::string name;
  int ticks;
  std::function<void()> onStart, onTick;
};

struct UpdateDispatcherTest : testing::Test {
  UpdateDispatcherTest() { dispatcher.Construct(factories, resets); }

  std::shared_ptr<Walk> Register(const char* name, int ticks, RegisterMode mode = RegisterMode::Queued,
                                 std::vector<int> tags = {0}) {
    auto walk = std::make_shared<Walk>(diary, name, ticks, &character, std::move(tags));
    dispatcher.Register(walk, mode);
    return walk;
  }
  std::string Step() {
    stage.Step();
    return std::exchange(diary, {});
  }

  Stage stage;
  std::string diary;
  Character character;
  FactoryHolder factories;
  Subject<Unit> sceneEnds, levelEnds;
  BehaviourResets resets{sceneEnds, levelEnds};
  UpdateDispatcher& dispatcher = GameObject::Create("dispatcher").Add<UpdateDispatcher>();
};

TEST_F(UpdateDispatcherTest, RequestsWithACommonTagRunOneAfterAnother) {
  std::string busy;
  dispatcher.IsBusy().Changes().Subscribe(dispatcher, [&](bool isBusy) { busy += isBusy ? "busy " : "idle "; });
  Register("a", 2);
  Register("b", 1);
  Register("c", 1, RegisterMode::Queued, {1});
  Register("d", 1, RegisterMode::Queued, {});
  // b shares tag 0 with a and waits; c has tag 1 and d has none, so they overtake it.
  EXPECT_EQ(Step(), "+a+c+d");
  EXPECT_EQ(Step(), "d-dc-ca");
  EXPECT_EQ(Step(), "a-a+b");
  EXPECT_EQ(Step(), "b-b");
  EXPECT_EQ(Step(), "");
  EXPECT_EQ(busy, "busy idle ");
}

TEST_F(UpdateDispatcherTest, ImmediateRequestsDoNotWait) {
  Register("a", 9);
  Step();
  Register("b", 1, RegisterMode::Immediate);
  // Started inside Register, without a step, although a holds the same tag.
  EXPECT_EQ(diary, "+b");
}

TEST_F(UpdateDispatcherTest, TheNextOneCanStartWhileTheLastOneEnds) {
  auto first = Register("a", 9);
  first->onStart = [&] { first->Register(); };
  first->onTick = [&] { first->Unregister(); };
  Register("b", 9);
  EXPECT_EQ(Step(), "+a");
  EXPECT_EQ(character.Items.Count(), 1);
  // Unregister has taken tag 0 from a, so b starts while a still runs.
  EXPECT_EQ(Step(), "a+b");
  EXPECT_EQ(character.Items.Count(), 0);
  EXPECT_EQ(Step(), "ba");
  // a unregisters in each of its ticks, but only the first call finds it in Items and clears the
  // action.
  EXPECT_EQ(character.cleared, 1);
}

TEST_F(UpdateDispatcherTest, AResetEndsRunningRequestsAndDropsQueuedOnes) {
  for (Subject<Unit>* reset : {&sceneEnds, &levelEnds}) {
    int completed = 0;
    Register("a", 9)->Completed().Subscribe(dispatcher, [&] { ++completed; });
    Register("b", 9);
    auto last = Register("c", 9, RegisterMode::Queued, {1});
    last->onTick = [reset] { reset->Publish(); };
    Step();
    // c publishes the reset from its own tick: StopAll disposes of c, then of a, which therefore
    // gets no tick in this frame, and drops b before it has started.
    EXPECT_EQ(Step(), "c-c-a") << "in the middle of a tick";
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(Step(), "");
  }
}

TEST_F(UpdateDispatcherTest, ARequestCanEndAnother) {
  auto first = Register("a", 9, RegisterMode::Immediate);
  Register("b", 9, RegisterMode::Immediate);
  Register("c", 9, RegisterMode::Immediate)->onTick = [&] { first->Dispose(); };
  Step();
  // c disposes of a again in this tick, without a second "-a".
  EXPECT_EQ(Step(), "cb");
}

TEST_F(UpdateDispatcherTest, ARequestCanEndItselfAtAnyTime) {
  auto walk = Register("a", 9, RegisterMode::Immediate);
  Timer(1).Subscribe(*walk, [last = walk.get()] { last->Dispose(); });
  // From here on only the dispatcher keeps the walk, so disposing of it, from a subscription that
  // the walk itself owns, may also destroy it.
  walk.reset();
  stage.Step(2);
  EXPECT_EQ(Step(), "+aa-a");
}

TEST_F(UpdateDispatcherTest, CountsGameTimeAndRealTime) {
  auto walk = Register("a", 9, RegisterMode::Immediate);
  Clock::SetTimeScale(0.5f);
  stage.Step(1);
  EXPECT_EQ(walk->ElapsedTime(), 0.5f);
  EXPECT_EQ(walk->ElapsedUnscaledTime(), 1);
}

TEST_F(UpdateDispatcherTest, CreatesBehavioursWithTheirFactory) {
  // Without a factory, Run throws before it registers anything.
  EXPECT_THROW(dispatcher.Run(TimerParams()), MissingReferenceError);
  factories.Set<TimerParams>([this](const TimerParams& params) {
    return std::make_shared<Walk>(diary, "t", static_cast<int>(params.Duration));
  });
  dispatcher.Run(TimerParams{.Duration = 1});
  EXPECT_EQ(Step() + Step(), "+tt-t");
}

}  // namespace
}  // namespace world
