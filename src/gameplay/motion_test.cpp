/*
 * Plays a character through small maps drawn as rows of text and checks what kind of motion, place
 * and events come out. The bottom row is height 0 and whole coordinates are the middles of cells,
 * so an @ in the second row from below starts at height 1. A test builds its map, lets time pass
 * with Run, steers or gestures, and runs on before it looks. Steering and commands stay in the
 * shared controls until they are changed, so the order of these calls and the short runs between
 * them decide what is being tested.
 */
#include "engine/base/clock.h"
#include "gameplay/character_for_test.h"
#include "gameplay/player_character_controller.h"
#include "world/deeds/state_zone.h"

namespace gameplay {
namespace {

using engine::Vec2;
using foundation::TapCommand;
using foundation::UpCommand;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

struct MotionTest : CharacterTest {
  // Records the events of one type from now on. The handler shares ownership of the list, so the
  // list lives as long as either the test or the subscription needs it. Call it after Build, since
  // it subscribes to the current body.
  template <class Event>
  std::shared_ptr<std::vector<Event>> Listen() {
    auto heard = std::make_shared<std::vector<Event>>();
    Body().Events.Subscribe(listener, [heard](const CharacterEvent& event) {
      if (const auto* wanted = std::get_if<Event>(&event)) heard->push_back(*wanted);
    });
    return heard;
  }
  // The collider is a trigger, so the zone notices the character without standing in its way.
  world::StateZone& AddZone(Vec2 place) {
    auto& object = engine::GameObject::Create("zone");
    object.GetTransform().SetPosition(place);
    object.Add<engine::BoxCollider>().SetTrigger(true);
    auto& zone = object.Add<world::StateZone>();
    zone.Enabled.Set(true);
    return zone;
  }
};

TEST_F(MotionTest, StandsStillOnTheGround) {
  Build({"    ", " @  ", "####"});
  // Gives the character time to settle, so that the drift measured below is not its first contact
  // with the ground.
  Run(0.3f);
  const Vec2 place = Place();
  EXPECT_EQ(Kind(), MotionKind::Idle);
  EXPECT_THAT(place.y, FloatNear(1, 0.02f));
  Run(1);
  EXPECT_LT((Place() - place).Length(), 0.001f);
}

TEST_F(MotionTest, WalksWhereThePlayerSteersAndStopsQuickly) {
  Build({"        ", "  @     ", "########"});
  Run(0.3f);
  Steer(Direction::Right);
  Run(1);
  EXPECT_EQ(Kind(), MotionKind::Walk);
  // It started at 2, so it has covered more than two cells in the second.
  EXPECT_GT(Place().x, 4);
  Steer(Direction::Left);
  Run(0.4f);
  EXPECT_FALSE(Body().Facing.Value());
  EXPECT_LT(context.Intent.Value()->Movement->Velocity.Value().x, -2);
  Steer(Direction::None);
  // It has 0.2 s to stop. After that the comparison is exact, because even slow creeping would be
  // wrong.
  Run(0.2f);
  const float x = Place().x;
  Run(0.5f);
  EXPECT_EQ(Place().x, x);
}

TEST_F(MotionTest, JumpsOntoABlockAndOverAGapOfTwoCells) {
  // The block in column 3 is one cell high, so standing on it means height 3, one above the start.
  // The floor ends at 4.5 after column 4 and goes on at 6.5 with column 7.
  Build({"             ", "             ", " @ #         ", "#####  ######", "#####  ######"});
  Steer(Direction::Right);
  // Long enough to reach the block, whose left side is at 2.5, and to be held there.
  Run(0.8f);
  EXPECT_LT(Place().x, 2.5f) << "is in front of the block";
  Gesture<UpCommand>();
  Run(0.2f);
  EXPECT_EQ(Kind(), MotionKind::Jump);
  Run(0.5f);
  EXPECT_THAT(Place().y, FloatNear(3, 0.5f)) << "on top of it";
  while (Place().x < 4.45f) Run(0.02f);
  // At 4.45 it is just before the edge at 4.5, so the jump has to carry it over the whole gap.
  Gesture<UpCommand>();
  Run(1);
  EXPECT_GT(Place().x, 6.5f);
  EXPECT_THAT(Place().y, FloatNear(2, 0.02f));
}

TEST_F(MotionTest, ATapShortlyBeforeLandingCounts) {
  Build({"    ", "    ", "    ", " @  ", "####"});
  Run(0.3f);
  Gesture<UpCommand>();
  // Skips the start of the jump, where the height is also below 1.3; otherwise the loop would end
  // on the way up.
  Run(0.3f);
  while (Place().y > 1.3f) Run(0.02f);
  Gesture<UpCommand>();
  Run(0.02f);
  // The command is withdrawn before it lands, so the second jump can come only from a tap that was
  // remembered.
  controls.Command.Set(foundation::NoCommand::Shared());
  Run(0.12f);
  EXPECT_EQ(Kind(), MotionKind::Jump);
}

TEST_F(MotionTest, ATapLongBeforeLandingIsIgnored) {
  Build({"    ", "    ", "    ", " @  ", "####"});
  Run(0.3f);
  Gesture<UpCommand>();
  Run(0.2f);
  // Just 0.2 s into the jump, far too early to be remembered until the landing.
  Gesture<UpCommand>();
  Run(0.02f);
  controls.Command.Set(foundation::NoCommand::Shared());
  Run(1);
  // A plain tap with no zone near leaves it idle, and must not bring the forgotten jump back
  // either.
  Gesture<foundation::TapCommand>();
  Run(0.06f);
  EXPECT_EQ(Kind(), MotionKind::Idle);
}

TEST_F(MotionTest, AKeyThatEndsAPauseIsNoJump) {
  Build({"    ", " @  ", "####"});
  Run(0.3f);
  // The key arrives while game time stands still. Once time runs again, the command is still there
  // but must not count as a new one.
  engine::Clock::SetTimeScale(0);
  Run(0.1f);
  Gesture<UpCommand>();
  engine::Clock::SetTimeScale(1);
  Run(0.1f);
  EXPECT_EQ(Kind(), MotionKind::Idle);
}

TEST_F(MotionTest, CanStillJumpShortlyAfterAnEdge) {
  // The delay counts from the moment the fall begins: 0.04 s later a jump still works, 0.2 s later
  // it is too late. The first pair fixes the type for the bare braces after it.
  for (const auto& [delay, canJump] : {std::pair(0.04f, true), {0.2f, false}}) {
    Build({"        ", "        ", " @      ", "###     ", "        ", "        ", "########"});
    Steer(Direction::Right);
    while (Kind() != MotionKind::Fall) Run(0.02f);
    Run(delay);
    Gesture<UpCommand>();
    Run(0.06f);
    EXPECT_EQ(Kind() == MotionKind::Jump, canJump) << delay;
    // The next pass builds another character, so this one must be gone and the steering reset, or
    // it would start walking at once.
    character->Destroy();
    Steer(Direction::None);
    Run(0.02f);
  }
}

TEST_F(MotionTest, ReportsFallsAndIsBeatenOnlyByDeepOnes) {
  for (const auto& [height, isBeaten] : {std::pair(3, false), {10, true}}) {
    Build({"  ", "@ ", "##"});
    Run(0.2f);
    // Subscribes after the first contact with the ground, so that the fall from the new place is
    // the one landing counted.
    const auto landings = Listen<LandingEvent>();
    // It stands at height 1, so it is put at 4 to fall 3 cells and at 11 to fall 10.
    context.PlaceCommand.Execute({0, static_cast<float>(1 + height)});
    Run(2.5f);
    ASSERT_EQ(landings->size(), 1u);
    EXPECT_THAT(landings->front().Height, FloatNear(static_cast<float>(height), 0.6f));
    EXPECT_EQ(context.Halted.Value(), isBeaten) << height;
    EXPECT_EQ(controls.Visible.Value(), !isBeaten);
    character->Destroy();
    Run(0.02f);
  }
}

TEST_F(MotionTest, ComesToRestOnAnEdgeWhenBeatenThere) {
  Build({"     ", "@    ", "##   ", "##   ", "#####"});
  // The ledge ends at 1.5, so its middle is 0.2 beyond the edge and only part of it is supported.
  // Beaten there, it must stay at height 3 and not slip down to the floor.
  context.PlaceCommand.Execute({1.7f, 3});
  Run(0.1f);
  Body().Status->KillRequests.Publish();
  Run(1);
  EXPECT_TRUE(context.Halted.Value());
  EXPECT_THAT(Place().y, FloatNear(3, 0.05f));
}

TEST_F(MotionTest, CanActAgainIfItIsHeldWhereItJumps) {
  Build({"     ", "@    ", "##   ", "##   ", "#####"});
  context.PlaceCommand.Execute({1.75f, 3});  // on an edge
  Run(0.1f);
  // One stone above and one on either side leave no room for the jump to go anywhere.
  for (const Vec2 side : {Vec2(0, 0.93f), {-0.81f, 0}, {0.81f, 0}}) {
    auto& stone = engine::GameObject::Create("stone");
    stone.GetTransform().SetPosition(Place() + side);
    stone.Add<engine::BoxCollider>();
  }
  Gesture<UpCommand>();
  Run(0.2f);
  // A jump that cannot move must still end, or the character would be stuck in it and ignore
  // further commands.
  EXPECT_EQ(Kind(), MotionKind::Idle);

  Body().Status->LifeRequests.Publish();
  Body().Status->Hits.Execute({world::HitKind::Blast});
  Run(0.2f);
  EXPECT_EQ(Kind(), MotionKind::Idle) << "after a blow";
}

TEST_F(MotionTest, DigsThroughEarthAndContinuesWithoutAnotherTap) {
  Build({"        ", " @..    ", "########"});
  Run(0.2f);
  // Steered once and never again: both blocks, in columns 2 and 3, must go while the direction is
  // held.
  Steer(Direction::Right);
  Run(0.8f);
  EXPECT_EQ(Kind(), MotionKind::Dig);
  EXPECT_EQ(Body().DigAxis.Value(), 1);
  Run(1.5f);
  EXPECT_FALSE(IsThere(2, 1));
  EXPECT_FALSE(IsThere(3, 1));
  EXPECT_GT(Place().x, 3.2f);
  EXPECT_THAT(Place().y, FloatNear(1, 0.02f));
}

TEST_F(MotionTest, ABlockStaysIfThePlayerLetsGoDuringTheStrike) {
  Build({"    ", " @. ", "####"});
  Run(0.2f);
  Steer(Direction::Right);
  while (Kind() != MotionKind::Dig) Run(0.02f);
  Run(0.1f);
  Steer(Direction::None);
  Run(1);
  EXPECT_TRUE(IsThere(2, 1));
  EXPECT_EQ(Kind(), MotionKind::Idle);
}

TEST_F(MotionTest, DigsDownInTheMiddleOfTheCell) {
  Build({"     ", "  @  ", "##.##", "#####"});
  Run(0.2f);
  // Puts it 0.3 to the right of the column it is to dig, so it has to move to the middle first.
  context.PlaceCommand.Execute({2.3f, 2});
  Run(0.2f);
  Steer(Direction::Down);
  // The times come from the settings asset, so the test keeps up when they are tuned.
  const ActionTiming& timing = *engine::Assets::Single<MotionSettings>()->Digging;
  Run(timing.Pause);
  EXPECT_TRUE(IsThere(2, 1));
  Run(timing.TotalDuration());  // it has first walked there
  EXPECT_FALSE(IsThere(2, 1));
  EXPECT_THAT(Place().x, FloatNear(2, 0.06f));
  // With the block gone it has dropped one cell, onto the stone in the bottom row.
  EXPECT_THAT(Place().y, FloatNear(1, 0.02f));
}

TEST_F(MotionTest, CannotDigStone) {
  Build({"   ", " @#", "###"});
  Run(0.2f);
  const auto bumps = Listen<BumpEvent>();
  Steer(Direction::Down);
  Run(0.06f);
  // Must stop the test here, since back() on an empty list is undefined.
  ASSERT_FALSE(bumps->empty());
  EXPECT_EQ(bumps->back().Where, Direction::Down);
  Steer(Direction::Right);
  Run(0.5f);
  // Bumps may be reported repeatedly, so the latest one is compared. The kind stays Walk, as
  // pushing against stone is no dig.
  EXPECT_EQ(bumps->back().Where, Direction::Right);
  EXPECT_EQ(Kind(), MotionKind::Walk);
}

TEST_F(MotionTest, UsesAZoneAndShrugsIfThereIsNone) {
  Build({"      ", " @    ", "######"});
  Run(0.2f);
  const auto shrugs = Listen<GestureEventA>();
  Gesture<TapCommand>();
  Run(0.1f);
  EXPECT_EQ(shrugs->size(), 1u) << "once for each tap";

  auto& lever = AddZone({1, 1});
  // The stand is a child half a cell to the right of the lever at 1, so the visitor should be at
  // 1.5 when the lever is used.
  lever.Stand = engine::GameObject::Create("stand", &lever.GetTransform()).GetTransform();
  lever.Stand->SetLocalPosition(Vec2{0.5f, 0});
  lever.TurnsVisitor = true;
  lever.FacesRight = false;
  std::vector<float> places;
  // Notes the place at the moment of use. One entry near 1.5 shows both that it walked there first
  // and that one tap uses the zone once.
  lever.Command.Subscribe(lever, [&] { places.push_back(Place().x); });
  Run(0.1f);
  Gesture<TapCommand>();
  Run(0.5f);
  EXPECT_THAT(places, ElementsAre(FloatNear(1.5f, 0.1f)));
  // It walked to the right, so facing left is the zone's doing.
  EXPECT_FALSE(Body().Facing.Value());
  EXPECT_EQ(shrugs->size(), 1u);
}

TEST_F(MotionTest, UsesAutomaticZonesByItself) {
  Build({"      ", " @    ", "######"});
  auto& trap = AddZone({3, 1});
  trap.IsAutomatic = true;
  int count = 0;
  // The handler disables the zone, which would otherwise be free to fire again while the character
  // is inside.
  trap.Command.Subscribe(trap, [&] {
    ++count;
    trap.Enabled.Set(false);
  });
  Run(0.3f);
  EXPECT_EQ(count, 0);
  Steer(Direction::Right);
  Run(1);
  EXPECT_EQ(count, 1);
}

TEST_F(MotionTest, UsesZonesInPassingEvenInTheAir) {
  Build({"      ", "      ", " @    ", "######"});
  std::string taken;
  for (const auto& [name, isInPassing] : {std::pair('c', true), std::pair('d', false)}) {
    // Both zones hang two cells above the character and differ only in IsInPassing, so it touches
    // them in the middle of a jump. Just the first may be used there.
    auto& thing = AddZone({1, 3});
    thing.IsAutomatic = true;
    thing.IsInPassing = isInPassing;
    thing.Command.Subscribe(thing, [&taken, &thing, name] {
      taken += name;
      thing.Enabled.Set(false);
    });
  }
  Gesture<foundation::UpCommand>();
  Run(1);
  EXPECT_EQ(taken, "c");
}

// A boost that lasts one second of flight and then turns itself off.
struct Balloon final : IFlightControl {
  const engine::ReadOnlyProperty<bool>& IsActive() const override { return isActive; }
  const engine::ReadOnlyProperty<float>& Remaining() const override { return left; }
  // Tells whether anything is left after this step, so the step that uses up the rest already
  // returns false.
  bool Consume(float seconds) override {
    left.Set(left.Value() - seconds);
    isActive.Set(left.Value() > 0);
    return isActive.Value();
  }
  const Settings& GetSettings() const override { return settings; }

  engine::Property<float> left{1};
  engine::Property<bool> isActive{true};
  Settings settings{.SpeedX = engine::Curve::Linear(0, 0, 1, 2), .SpeedY = engine::Curve::Linear(0, 0, 1, 2)};
};

TEST_F(MotionTest, FliesAsLongAsItsBoostAllows) {
  Build({"      ", " @    ", "######"});
  Run(0.2f);
  controls.Offset.Set({0, 1});
  Steer(Direction::Up);
  Run(0.2f);
  // Without a boost, holding up is not a jump; that takes a gesture.
  EXPECT_EQ(Kind(), MotionKind::Idle);
  Body().FlightControl.Set(std::make_shared<Balloon>());
  Gesture<UpCommand>();  // the same key
  // 0.8 s of the one second are used here, so it still flies; the 0.4 s further down go past the
  // end.
  Run(0.8f);
  EXPECT_EQ(Kind(), MotionKind::Fly);
  EXPECT_GT(Place().y, 1.8f);
  Run(0.4f);
  EXPECT_EQ(Kind(), MotionKind::Fall);
  while (Kind() == MotionKind::Fall) Run(0.02f);
  Run(0.1f);
  EXPECT_EQ(Kind(), MotionKind::Idle) << "the key is still held, but that is no jump";
}

TEST_F(MotionTest, CannotJumpInTheAirWhenAFlightEnds) {
  Build({"      ", " @    ", "######"});
  Body().FlightControl.Set(std::make_shared<Balloon>());
  controls.Offset.Set({0, 1});
  Steer(Direction::Up);
  Run(0.7f);
  ASSERT_EQ(Kind(), MotionKind::Fly);
  const float height = Place().y;
  Steer(Direction::None);
  // So soon after walking off an edge a jump might still be allowed, but the end of a flight must
  // not grant that.
  Run(0.06f);
  Gesture<UpCommand>();
  Run(0.2f);
  EXPECT_LT(Place().y, height + 0.2f);
}

TEST_F(MotionTest, TheContextNoticesWhenItIsDestroyed) {
  Build({"  ", "@ ", "##"});
  Run(0.2f);
  EXPECT_TRUE(context.Playing.Value());
  EXPECT_TRUE(context.InPlay.Value());
  character->Destroy();
  Run(0.02f);
  EXPECT_EQ(Kind(), MotionKind::Stopped);
  EXPECT_FALSE(context.Playing.Value());

  Build({"  "});
  character->Destroy();  // before its pictures are loaded
  // Gives the loading time to finish. It must not report a character as playing that is already
  // gone.
  Run(0.2f);
  EXPECT_FALSE(context.Playing.Value());
}

}  // namespace
}  // namespace gameplay
