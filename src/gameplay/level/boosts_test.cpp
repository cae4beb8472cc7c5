/*
 * Runs the boosts through a real ChargeSpawner, wallet and character in small levels drawn as
 * text. A test builds its level, gives itself charges, uses a boost and lets game time pass with
 * Run, then looks at the wallet, the character and the spawned objects. The fixture sets up a
 * frozen clock and 100 energy, so costs and recharging can be checked exactly. The last test
 * covers HapticReactions instead, through the calls recorded by the device layer.
 */
#include "board/object_state_registry.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/device/outside.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/requests/haptic_requests.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/time_shortcut.h"
#include "gameplay/character_for_test.h"
#include "gameplay/level/charge_spawner.h"
#include "gameplay/level/haptic_reactions.h"
#include "gameplay/level/spawned_bodies.h"

namespace gameplay {
namespace {

using namespace engine;
using foundation::AmountKind;
using foundation::TimeShortcut;
using testing::ElementsAre;
using testing::IsEmpty;

// The values must match the cases in SpawnLogicFactory::CreateForKind, so the order matters:
// Rocket is 3, RocketUp 4 and RocketDown 5.
enum : std::uint8_t { Bomb, Helmet, Jet, Rocket, RocketUp, RocketDown };

// The game's boosts, used by the real character.
struct BoostsTest : CharacterTest {
  BoostsTest() {
    Clock::Freeze();
    wallet.Ensure(prices);
    wallet.SetAmount({AmountKind::Energy, 100});
    spawner.emplace(wallet, prices, &context, &level, nullptr);
  }
  ~BoostsTest() override { spawner.reset(); }

  // Replaces the whole state with level 0 and these charges, counted from now, so whatever an
  // earlier use left is forgotten.
  void Give(std::uint8_t kind, int charges) {
    wallet.GetBoost(kind).Set(app::RechargeState::Init(kind, 0, charges, TimeShortcut::Now()));
  }
  // Starts the logic as a caller of Spawn has to. The result is null if the boost cannot be used,
  // which the tests for refusal rely on.
  std::shared_ptr<SpawnedObjectLogic> Use(std::uint8_t kind) {
    auto logic = spawner->Spawn(kind);
    if (logic) logic->Start();
    return logic;
  }
  int Charges(std::uint8_t kind) { return wallet.GetBoost(kind).Value().Charges; }
  bool HasStopped(const std::shared_ptr<SpawnedObjectLogic>& logic) {
    return logic->State().Value() == SpawnState::Stopped;
  }

  struct GameLayers {
    GameLayers() { Layers::SetNames({"default", "character", "fallen", "thrown"}); }
  };

  LogCapture log;
  GameLayers layers;  // before the wallet, which loads the boosts
  foundation::AmountDefaults prices;
  app::Wallet wallet;
  board::LevelObjectStates level;
  std::optional<ChargeSpawner> spawner;
};

TEST_F(BoostsTest, EachUseCostsAChargeAndThePriceAndOnlyOneRunsAtATime) {
  Build({"   ", " @ ", "###"});
  Give(Helmet, 2);
  const auto first = Use(Helmet);
  ASSERT_TRUE(first);
  EXPECT_EQ(Charges(Helmet), 1);
  EXPECT_EQ(wallet.Get(AmountKind::Energy).Value().Amount, 100 - prices.UseBoost.Amount);
  EXPECT_FALSE(spawner->CanSpawn(Helmet));
  // The first helmet still runs, so Spawn returns before it touches the wallet.
  EXPECT_FALSE(Use(Helmet));
  EXPECT_EQ(Charges(Helmet), 1) << "nothing is wasted";
  first->Stop();
  EXPECT_TRUE(spawner->CanSpawn(Helmet));
  // One charge is left and nothing runs any more, so being one energy short is the only reason for
  // this refusal.
  wallet.SetAmount({AmountKind::Energy, prices.UseBoost.Amount - 1});
  EXPECT_FALSE(spawner->CanSpawn(Helmet));
  EXPECT_FALSE(ChargeSpawner(wallet, prices, nullptr, nullptr, nullptr).CanSpawn(Helmet)) << "there is no character";
}

TEST_F(BoostsTest, AreFreeInATestPlay) {
  Build({"   ", " @ ", "###"});
  Give(Helmet, 1);
  flow::TestAreas own{"Local"};
  flow::AreaContext areas{Named<app::AreaLoader, "Local">(own)};
  areas.PendingArea = std::make_shared<app::CellArea>();
  areas.PendingArea->IgnoresSavedProgress = true;
  // The spawner reads the trial state in its constructor, so the fixture's own one has to be
  // replaced after the pending area is set.
  spawner.emplace(wallet, prices, &context, &level, &areas);
  EXPECT_EQ(spawner->Price().Amount, 0);
  ASSERT_TRUE(Use(Helmet));
  EXPECT_EQ(Charges(Helmet), 1);
  EXPECT_EQ(wallet.Get(AmountKind::Energy).Value().Amount, 100);
}

TEST_F(BoostsTest, ChargesComeBackWithTime) {
  Give(Bomb, 0);
  const app::RechargeLevel& rules = *wallet.GetBoost(Bomb).Value().GetLevel();
  const auto period = static_cast<float>(rules.Period);
  // One second short of the period there must be no charge yet; the next step ends one second past
  // it, which leaves room for the spawner's refresh once a second.
  stage.Step(period - 1);
  EXPECT_EQ(Charges(Bomb), 0);
  stage.Step(2);
  EXPECT_EQ(Charges(Bomb), 1);
  // Ten periods pass in one step, so several charges are due at once. This exercises the loop in
  // RefreshAll as well as the upper limit.
  stage.Step(period * 10);
  EXPECT_EQ(Charges(Bomb), rules.GetMaxCharges()) << "all at once after a long absence, but no more";
}

TEST_F(BoostsTest, AreUnlockedOnce) {
  // Without a level there is nothing to raise; Unlock has to come first.
  EXPECT_FALSE(spawner->LevelUp(Bomb));
  EXPECT_TRUE(spawner->Unlock(Bomb));
  EXPECT_FALSE(spawner->Unlock(Bomb));
  EXPECT_FALSE(spawner->LevelUp(Bomb)) << "that was the last level";
  // Takes the level away along with the charges, which is why Unlock succeeds again below.
  spawner->ResetAll();
  EXPECT_EQ(Charges(Bomb), 0);
  EXPECT_TRUE(spawner->Unlock(Bomb));
}

TEST_F(BoostsTest, AHelmetAbsorbsOneHit) {
  Build({"   ", " @ ", "###"});
  Run(0.1f);
  Give(Helmet, 1);
  const auto helmet = Use(Helmet);
  Body().Status->Hits.Execute({world::HitKind::Blast});
  Run(0.1f);
  EXPECT_TRUE(HasStopped(helmet));
  EXPECT_FALSE(Body().Status->IsDepleted.Value());
  EXPECT_EQ(Kind(), MotionKind::Hop);
  Run(0.6f);
  EXPECT_EQ(Kind(), MotionKind::Idle);
  EXPECT_LT(Place().x, 0.6f) << "away from where it was looking";

  // A fresh charge, so that only the shelter can cause the refusal. It is still active 0.7 s after
  // the hit.
  Give(Helmet, 1);
  EXPECT_FALSE(spawner->CanSpawn(Helmet)) << "nothing can hit it now, so the next one would be wasted";
  Run(world::HitReceiverModel::Shelter);
  EXPECT_TRUE(spawner->CanSpawn(Helmet));
}

TEST_F(BoostsTest, TheSteamLastsAFewSeconds) {
  Build({"   ", " @ ", "###"});
  Give(Jet, 1);
  const auto jet = Use(Jet);
  auto& flight = *Body().FlightControl.Value();
  const float seconds = flight.Remaining().Value();
  EXPECT_TRUE(Body().FlightEnabled.Value());
  // Consume tells whether any flight time is left: all but one second still leaves some, and the
  // last second ends the flight and stops the logic.
  EXPECT_TRUE(flight.Consume(seconds - 1));
  EXPECT_FALSE(flight.Consume(1));
  EXPECT_TRUE(HasStopped(jet));
  EXPECT_FALSE(Body().FlightEnabled.Value());

  Give(Jet, 1);
  Use(Jet);
  // The spawner subscribed to this signal and stops everything live, so the flight ends without
  // being used up.
  level.Reset.Publish();
  EXPECT_FALSE(Body().FlightEnabled.Value()) << "the level starts again without it";
}

TEST_F(BoostsTest, ABombCountsDownAndExplodes) {
  Build({"            ", "@           ", "############"});
  Give(Bomb, 1);
  const auto bomb = Use(Bomb);
  // The checks follow the fuse: 3 is shown at 0.3 s and 1 at 2.3 s, the bomb has exploded by 3.3
  // s, and its object is gone by 4.3 s.
  Run(0.3f);
  auto& body = *Scenes::FindAll<SpawnedBody>().front();
  const auto texts = [&] { return body.GetObject().FindInChildren<Label>()->Text(); };
  EXPECT_EQ(texts(), "3");
  EXPECT_GT(body.GetTransform().Position().x, 0.5f);
  Run(2);
  EXPECT_EQ(texts(), "1");
  EXPECT_TRUE(body.Get<Rigidbody>().IsSimulated());
  Run(1);
  // The body leaves the simulation at the explosion, while its object stays until the logic stops.
  EXPECT_FALSE(body.Get<Rigidbody>().IsSimulated());
  EXPECT_FALSE(HasStopped(bomb)) << "its fire is still visible";
  Run(1);
  EXPECT_TRUE(HasStopped(bomb));
  EXPECT_THAT(Scenes::FindAll<SpawnedBody>(), IsEmpty());
}

TEST_F(BoostsTest, ARocketOpensAWallWithoutHurtingTheCharacter) {
  Build({"      ", "  @#  ", "######"});
  Give(Rocket, 1);
  const auto rocket = Use(Rocket);
  Run(2);
  EXPECT_TRUE(HasStopped(rocket));
  EXPECT_FALSE(Body().Status->IsDepleted.Value());
  // An ordinary blast still depletes the same character, so surviving the rocket was not due to
  // some lasting protection.
  Body().Status->Hits.Execute({world::HitKind::Blast});
  EXPECT_TRUE(Body().Status->IsDepleted.Value()) << "others do";
}

TEST_F(BoostsTest, RocketsFlyStraightAndExplodeWhereTheyHit) {
  // A rocket to the right meets the wall, one going up the ceiling and one going down the floor.
  // To the left the row is open, so that rocket meets nothing.
  Build({"############", "            ", "            ", "            ", "     @     #", "############"});
  const struct {
    std::uint8_t kind;
    bool isToRight;
    Vec2 way;
    float angle;
    const char* motion;
  } rockets[] = {{Rocket, true, {1, 0}, 0, "throw"},
                 {Rocket, false, {-1, 0}, 180, "throw"},
                 {RocketUp, false, {0, 1}, 90, "throwUp"},
                 {RocketDown, true, {0, -1}, -90, "throw"}};
  for (const auto& [kind, isToRight, way, angle, motion] : rockets) {
    Body().Facing.Set(isToRight);
    Give(kind, 1);
    const auto logic = Use(kind);
    // The launch lies between the two checks: no rocket after 0.3 s, one after 0.5 s.
    Run(0.3f);
    EXPECT_THAT(Scenes::FindAll<ParticleBody>(), IsEmpty()) << "the arm is not up yet";
    EXPECT_EQ(character->FindInChildren<Animator>()->State(), motion);
    Run(0.2f);
    auto& body = *Scenes::FindAll<ParticleBody>().front();
    // Angles that differ by whole turns are equal: -180 against 180 differs by -360, whose
    // remainder is 0.
    EXPECT_FLOAT_EQ(std::remainder(body.GetTransform().Rotation() - angle, 360.f), 0);
    const Vec2 velocity = body.Get<Rigidbody>().Velocity();
    // The dot product is the speed along the expected way, so a rocket flying backwards would give
    // a negative number.
    EXPECT_GT(velocity.x * way.x + velocity.y * way.y, 0.5f);
    if (kind == Rocket && !isToRight) {
      logic->Stop();  // it would fly on for ever
    } else {
      Run(3);
    }
    EXPECT_TRUE(HasStopped(logic));
    Run(0.1f);
    EXPECT_THAT(Scenes::FindAll<ParticleBody>(), IsEmpty());
  }
}

TEST_F(BoostsTest, OneThatFailsToLoadDoesNotBlockTheNext) {
  Build({"   ", " @ ", "###"});
  Assets::SetFailing("things/boosts/bomb");
  // Two charges, because the failed use spends one. With a single charge CanSpawn would be false
  // for lack of charges, whether or not the failed boost still blocked the next.
  Give(Bomb, 2);
  Use(Bomb);
  Run(0.2f);
  EXPECT_TRUE(spawner->CanSpawn(Bomb));
  // The setting is static, so it is undone here rather than left for whatever loads the bomb next.
  Assets::SetFailing("things/boosts/bomb", false);
}

// --- Haptic feedback

TEST_F(BoostsTest, EventsTriggerHaptics) {
  Build({"   ", " @ ", "###"});
  world::MessageHub hub;
  flow::HapticRequests requests;
  HapticReactions reactions(context, hub, requests);
  auto& calls = Outside::Get().calls;
  // Takes the recorded calls and leaves the list empty, so each check sees just what happened
  // since the one before.
  const auto felt = [&] { return std::exchange(calls, {}); };
  // Drops whatever was recorded during the setup.
  felt();

  Body().Events.Publish(SettleEvent());
  // Just under the height of 4 from which a landing is felt, so this one adds no call.
  Body().Events.Publish(LandingEvent{3.9f});
  Body().Events.Publish(LandingEvent{4});
  EXPECT_THAT(felt(), ElementsAre("haptics: notification 2", "haptics: impact 1"));

  // The bumps are 0.1 s apart, less than the 0.45 s of quiet the throttle waits for, so each one
  // puts the feedback off.
  for (int i = 0; i < 5; ++i) {
    Body().Events.Publish(BumpEvent());
    Run(0.1f);
  }
  EXPECT_THAT(felt(), IsEmpty());
  Run(0.5f);
  EXPECT_THAT(felt(), ElementsAre("haptics: notification 1")) << "once, after the last one";

  auto& thing = GameObject::Create("keg").Add<Rigidbody>();
  // An impact of 0.4 is below the limit of 0.5 and is not felt. The next one is, and so is the
  // blast after it, more strongly.
  hub.Publish(foundation::ImpactReport(thing, {}, 0.4f));
  hub.Publish(foundation::ImpactReport(thing, {}, 0.5f));
  hub.Publish(foundation::PlacementReport(thing, {}));
  // Above the speed limit of 5, so the same blast now gives a medium impact instead of a heavy
  // one.
  thing.SetVelocity({6, 0});
  hub.Publish(foundation::PlacementReport(thing, {}));
  requests.Requested.Publish(app::HapticType::Success);
  EXPECT_THAT(felt(),
              ElementsAre("haptics: impact 1", "haptics: impact 2", "haptics: impact 1", "haptics: notification 0"));
}

}  // namespace
}  // namespace gameplay
