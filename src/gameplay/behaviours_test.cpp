/*
 * Sends the character's behaviours through a dispatcher on a small flat level and checks, at
 * chosen moments, what the character, its controls and the level's signals show. The fixture
 * builds the level, lets the character settle and then collects the flags it reports. Most tests
 * start one or more behaviours, let time run and compare states before, during and after them, so
 * the durations given to Run add up along each test.
 */
#include "engine/animation/animator.h"
#include "gameplay/character_behaviours.h"
#include "gameplay/character_for_test.h"
#include "world/deeds/update_dispatcher.h"

namespace gameplay {
namespace {

using engine::Vec2;
using namespace world;
using testing::ElementsAre;
using testing::FloatNear;

struct BehavioursTest : CharacterTest {
  BehavioursTest() {
    dispatcher.Construct(*factories, resets);
    Build({"      ", " @    ", "######"});
    Run(0.2f);
    Body().Events.Subscribe(listener, [this](const CharacterEvent& event) {
      if (const auto* flag = std::get_if<FlagEvent>(&event)) done.push_back(flag->IsDone);
    });
  }

  std::unique_ptr<FactoryHolder> factories =
      MakeCharacterBehaviours(context, *engine::Assets::Single<MotionSettings>());
  engine::Subject<engine::Unit> reset;
  // Both kinds of reset share one subject, so a single Publish sets off the two together. It is
  // declared above because it is passed on here.
  BehaviourResets resets{reset, reset};
  std::vector<bool> done;  // with the level
  UpdateDispatcher& dispatcher = engine::GameObject::Create("dispatcher").Add<UpdateDispatcher>();
};

// The first pickup names states, so it holds the character and hides the controls: the coin still
// lies at 1.9 seconds, is half a unit up at 2.5 and has gone by 5.3. The second names none, so the
// character is idle while the gem goes.
TEST_F(BehavioursTest, CollectedObjectsLeapUpAndVanish) {
  auto& coin = engine::GameObject::Create("coin");
  dispatcher.Run(PickupParams{.Object = coin.GetTransform(), .StartState = 2, .EndState = 3});
  Run(1.9f);
  EXPECT_EQ(Kind(), MotionKind::Inactive);
  EXPECT_FALSE(controls.Visible.Value());
  EXPECT_EQ(coin.GetTransform().Position().y, 0) << "the character is happy first";
  Run(0.6f);
  EXPECT_THAT(coin.GetTransform().Position().y, FloatNear(0.5f, 0.05f));
  Run(2.8f);
  EXPECT_EQ(Kind(), MotionKind::Idle);
  EXPECT_TRUE(controls.Visible.Value());
  EXPECT_FALSE(coin.IsActive());

  auto& gem = engine::GameObject::Create("gem");
  dispatcher.Run(PickupParams{.Object = gem.GetTransform()});
  Run(0.5f);
  EXPECT_EQ(Kind(), MotionKind::Idle) << "a task without gestures does not hold the character";
  Run(0.8f);
  EXPECT_FALSE(gem.IsActive());
}

TEST_F(BehavioursTest, PickupsInPassingDoNotQueue) {
  // The timer asks for the character just 0.06 seconds after the pickup. It must have it another
  // 0.06 later, which fails if it has to wait for the pickup to end.
  const auto run = [this](PickupParams taken) {
    dispatcher.Run(std::move(taken));
    Run(0.06f);
    dispatcher.Run(TimerParams{.State = 3, .Duration = 0.2f});
    Run(0.06f);
    EXPECT_EQ(Kind(), MotionKind::Inactive);
    Run(1);
  };
  run({});
  controls.Command.Set(std::make_shared<foundation::UpCommand>());
  Run(0.1f);
  // Ends the test here if there was no jump, since the next pickup is meant to happen in the air.
  ASSERT_EQ(Kind(), MotionKind::Jump);
  run({.Object = nullptr, .StartState = 2, .EndState = 3});  // no gestures in the air
}

TEST_F(BehavioursTest, LooksAsIfFallingUntilItStandsWhenHeldInTheAir) {
  const auto& figure = *character->FindInChildren<engine::Animator>();
  Gesture<foundation::UpCommand>();
  Run(0.1f);
  // The hold lasts 2 seconds. At 0.1 the figure still falls; at 1.3 it must already stand,
  // although the hold is not over.
  dispatcher.Run(TimerParams{.State = 0, .Duration = 2});
  Run(0.1f);
  EXPECT_EQ(figure.State(), "fall");
  Run(1.2f);
  EXPECT_THAT(figure.State(), testing::AnyOf("rest", "look"));  // either will do
}

TEST_F(BehavioursTest, IsInvulnerableInDoorways) {
  dispatcher.Run(SlowTriggerSequenceParams());
  Run(1);
  Body().Status->Hits.Execute({HitKind::Blast});
  EXPECT_FALSE(Body().Status->IsDepleted.Value()) << "it has not come in yet";
  // Gives the arrival time to end, so that the second half tests the way out alone.
  Run(5);

  dispatcher.Run(TriggerSequenceParams());
  Run(1);
  Body().Status->Hits.Execute({HitKind::Blast});
  EXPECT_FALSE(Body().Status->IsDepleted.Value());
  // The reset breaks off the sequence and its protection, so the same blast now counts.
  reset.Publish();
  Body().Status->Hits.Execute({HitKind::Blast});
  EXPECT_TRUE(Body().Status->IsDepleted.Value());
}

TEST_F(BehavioursTest, WalksToAPlaceThenReturnsControlToThePlayer) {
  // The target is half a unit above the floor. Once the walk is over and control is back, the
  // character has to sink to y = 1.
  dispatcher.Run(MoveParams{.Target = {4, 1.5f}});
  Run(0.5f);
  EXPECT_THAT(Place().x, FloatNear(2.5f, 0.2f));
  Run(0.7f);
  EXPECT_THAT(Place().x, FloatNear(4, 0.01f));
  Run(0.5f);
  EXPECT_THAT(Place().y, FloatNear(1, 0.02f)) << "on the ground again";
}

TEST_F(BehavioursTest, StopsInFrontOfRockWhenLedIntoIt) {
  auto& rock = engine::GameObject::Create("rock");
  rock.GetTransform().SetPosition(engine::Vec2(4, 1));
  rock.Add<engine::BoxCollider>();
  // The target is the rock's own centre and cannot be reached. The walk has to end in front of it,
  // leaving the character idle and not pushing on.
  dispatcher.Run(MoveParams{.Target = {4, 1}});
  Run(2);
  EXPECT_THAT(Place().x, FloatNear(3.2f, 0.15f));
  EXPECT_EQ(Kind(), MotionKind::Idle);
}

TEST_F(BehavioursTest, LiesWhereItIsBeatenWhileLed) {
  dispatcher.Run(MoveParams{.Target = {4, 1}});
  Run(0.3f);
  // Remembered at the moment of the blow: the target is still ahead, so a walk that went on would
  // carry the character away from here.
  const Vec2 place = Place();
  Body().Status->KillRequests.Publish();
  Run(1);
  EXPECT_THAT(Place().x, FloatNear(place.x, 0.1f));
  EXPECT_TRUE(context.Halted.Value());
}

TEST_F(BehavioursTest, StillLosesWhenLedAfterADefeat) {
  Body().Status->KillRequests.Publish();
  // The hold begins after the defeat but before the level has halted. It may delay the loss, as
  // the check at 0.34 seconds shows, but must not swallow it.
  Run(0.04f);
  dispatcher.Run(TimerParams{.State = 3, .Duration = 0.5f});
  Run(0.3f);
  EXPECT_FALSE(context.Halted.Value());
  Run(1);
  EXPECT_TRUE(context.Halted.Value());
}

TEST_F(BehavioursTest, LeavesThroughTheDoorAndStaysAwayUntilPlacedAgain) {
  int finished = 0;
  context.SignalCommand.Subscribe(listener, [&] { ++finished; });
  dispatcher.Run(TriggerSequenceParams());
  Run(2.5f);
  EXPECT_EQ(Kind(), MotionKind::Leaving);
  // The level hears of the end only when the way out is complete, and then exactly once.
  EXPECT_EQ(finished, 0);
  Run(4);
  EXPECT_EQ(finished, 1);
  EXPECT_THAT(done, ElementsAre(true));
  // Neither a reset nor steering brings the character back; that takes the place command below.
  reset.Publish();
  Steer(Direction::Right);
  Run(0.5f);
  EXPECT_EQ(Kind(), MotionKind::Inactive);
  context.PlaceCommand.Execute({1, 1});
  Run(0.5f);
  EXPECT_EQ(Kind(), MotionKind::Walk);
}

TEST_F(BehavioursTest, ArrivesAtTheLowerEndOfTheDoor) {
  auto& sprite = engine::GameObject::Create("rope").Add<engine::SpriteRenderer>();
  sprite.SetMode(engine::SpriteMode::Tiled);
  sprite.SetSize({1, 3});
  sprite.GetTransform().SetPosition(Vec2{3, 6});
  dispatcher.Run(SlowTriggerSequenceParams{.Animator = nullptr, .Sprite = sprite});
  Run(1);
  // The sprite hangs from y = 6 and is 3 long, so its lower end is at 3, where the character
  // appears.
  EXPECT_EQ(Place(), Vec2(3, 3));
  EXPECT_EQ(Kind(), MotionKind::Arriving);
  EXPECT_FALSE(controls.Visible.Value());
  Run(3);
  EXPECT_EQ(Kind(), MotionKind::Idle);
  EXPECT_THAT(Place().y, FloatNear(1, 0.02f));
  EXPECT_TRUE(controls.Visible.Value());
  // Coming in reports false, where leaving reports true.
  EXPECT_THAT(done, ElementsAre(false));
}

TEST_F(BehavioursTest, EndWhenTheCharacterIsDestroyed) {
  // With no character left, the behaviours must still end by themselves, or the dispatcher would
  // stay busy for good.
  character->Destroy();
  Run(0.02f);
  dispatcher.Run(TriggerSequenceParams());
  dispatcher.Run(MoveParams());
  dispatcher.Run(PlaceParams());
  Run(0.2f);
  EXPECT_FALSE(dispatcher.IsBusy().Value());
}

TEST_F(BehavioursTest, CallbacksRunInEachFrameAndOnceMoreAtTheEnd) {
  int frames = 0;
  const auto logic = dispatcher.Run(CallbackParams{.OnEnd = [&](WorldObjectLogic& self) {
    // Disposing in the third call brings one last call, hence 4. Later frames add none, though
    // there is time for them.
    if (++frames == 3) self.Dispose();
  }});
  Run(0.2f);
  EXPECT_EQ(frames, 4);
  EXPECT_EQ(Kind(), MotionKind::Idle);
}

}  // namespace
}  // namespace gameplay
