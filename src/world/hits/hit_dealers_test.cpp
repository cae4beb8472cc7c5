/*
 * Moves trigger bodies onto a target and checks which contacts become hits. Dealers are built from
 * JSON, parked at (9, 9) and placed by MoveTo, which also sets their velocity and then lets the
 * stage run. A listener collects the hits and Take empties the collection; the contact dealer's
 * callback is counted apart, since a recorded hit need not have an effect.
 */
#include "world/hits/hit_dealers.h"

#include <fmt/format.h>

#include "world/bodies/bodies_for_test.h"

namespace world {
namespace {

using namespace engine;

struct HitDealersTest : BodiesTest {
  // A target at (0, 0), for a trigger that moves there.
  GameObject& MakeTarget() {
    auto& target = Make(R"({"name": "target", "Rigidbody": {"type": "kinematic"}, "BoxCollider": {},
                            "CircleCollider": {"offset": [1, 0]}})");
    const auto receiver = ModelOf<HitReceiverModel>(target);
    receiver->Reactions.Set({{HitKind::Blast}});  // other kinds are only recorded
    receiver->Hits.Subscribe(listener, [this](const HitRecord& hit) { hits.push_back(hit); });
    return target;
  }
  GameObject& MakeDealer(const std::string& dealer) {
    // fmt turns doubled braces into single ones, and the lone pair takes the dealer's JSON.
    // Without gravity, the velocity that a test sets is not changed by falling.
    return Make(fmt::format(R"({{"name": "dealer", "position": [9, 9], {}, "BoxCollider": {{"trigger": true}},
                                "Rigidbody": {{"gravity": 0}}}})",
                            dealer));
  }
  void MoveTo(GameObject& object, Vec2 at, Vec2 velocity = {}) {
    object.GetTransform().SetPosition(at);
    object.Get<Rigidbody>().SetVelocity(velocity);
    Run();
  }
  std::vector<HitRecord> Take() { return std::exchange(hits, {}); }

  std::vector<HitRecord> hits;
};

TEST_F(HitDealersTest, ATouchHitsOnceHoweverManyCollidersAreInvolved) {
  auto& target = MakeTarget();
  auto& thorns = MakeDealer(R"("ContactHitDealer": {"kind": "stomp", "value": 2})");

  // At 1.9 the trigger meets only the target's circle, at 0.5 its box as well, which must not add
  // a second hit.
  MoveTo(thorns, {1.9f, 0});
  MoveTo(thorns, {0.5f, 0});
  const auto dealt = Take();
  ASSERT_EQ(dealt.size(), 1u);
  EXPECT_EQ(dealt[0].Kind, HitKind::Stomp);
  EXPECT_EQ(dealt[0].Value, 2);

  MoveTo(thorns, {9, 0});
  MoveTo(thorns, {0.5f, 0});
  EXPECT_EQ(Take().size(), 1u) << "a new touch";

  MoveTo(thorns, {9, 0});
  ModelOf<HitReceiverModel>(target)->KillRequests.Publish();
  MoveTo(thorns, {0.5f, 0});
  MoveTo(thorns, {9, 0});
  // Makes the target hittable again, so that only the disabled dealer can explain the missing hit.
  ModelOf<HitReceiverModel>(target)->Reset();
  thorns.Get<ContactHitDealer>().SetEnabled(false);
  MoveTo(thorns, {0.5f, 0});
  EXPECT_EQ(Take().size(), 0u) << "nor broken ones, nor while it is disabled";
}

TEST_F(HitDealersTest, ADealerIsNotifiedOnlyOfEffectiveHits) {
  const auto receiver = ModelOf<HitReceiverModel>(MakeTarget());
  receiver->Count.Set(2);
  int felt = 0;
  const auto touch = [&](GameObject& dealer) {
    MoveTo(dealer, {0.5f, 0});
    MoveTo(dealer, {9, 9});
    return std::exchange(felt, 0);
  };
  auto& harmless = MakeDealer(R"("ContactHitDealer": {"kind": "stomp"})");
  auto& thorns = MakeDealer(R"("ContactHitDealer": {"kind": "blast"})");
  for (auto* const dealer : {&harmless, &thorns}) {
    dealer->Get<ContactHitDealer>().HitCallback.Subscribe(listener, [&felt] { ++felt; });
  }
  // The target reacts to blasts only: a stomp is recorded, but does not reach the callback.
  EXPECT_EQ(touch(harmless), 0);
  EXPECT_EQ(touch(thorns), 1);
  EXPECT_EQ(touch(thorns), 0) << "the target is invulnerable";
  Run(HitReceiverModel::Shelter);
  EXPECT_EQ(touch(thorns), 1);
}

TEST_F(HitDealersTest, ADealerCanBeLimitedToTargetsItFallsOnto) {
  MakeTarget();
  auto& falling = MakeDealer(R"("ContactHitDealer": {"kind": "impact", "onlyFalling": true})");
  auto& above = MakeDealer(R"("ContactHitDealer": {"kind": "impact", "onlyBelow": true})");
  struct Case {
    GameObject& dealer;
    Vec2 at, velocity;
    bool hits;
  };
  // For onlyFalling just the velocity matters: -1 is below the limit of -0.01, -0.005 is not. For
  // onlyBelow it is the direction from dealer to target, so these cases need no velocity.
  const Case cases[] = {
      {falling, {0, 0.8f}, {0, -1}, true},     {falling, {0, 0.8f}, {0, -0.005f}, false},
      {falling, {0, 0.8f}, {1, 1}, false},     {above, {0, 0.9f}, {}, true},
      {above, {0.9f * 0.55f, 0.9f}, {}, true},  // 28.8 degrees
      {above, {0.9f * 0.6f, 0.9f}, {}, false},  // 31 degrees
      {above, {0, -0.9f}, {}, false},
  };
  for (const Case& c : cases) {
    MoveTo(c.dealer, c.at, c.velocity);
    EXPECT_EQ(Take().size(), c.hits ? 1u : 0u) << "case " << &c - cases;
    MoveTo(c.dealer, {9, 9});
  }
}

TEST_F(HitDealersTest, AStompHitsTargetsBelowWithTheHeightOfTheFall) {
  MakeTarget();
  auto& boot = MakeDealer(R"("StompHitDealer": {})");
  // At x = -0.5 the boot meets the target's box but not its circle. That matters, as the stomp
  // dealer keeps no list of touches and would hit once per collider. A speed of 4 gives a height
  // of 16 / 19.62, about 0.82.
  MoveTo(boot, {-0.5f, 0.8f}, {0, -4});
  const auto dealt = Take();
  ASSERT_EQ(dealt.size(), 1u);
  EXPECT_EQ(dealt[0].Kind, HitKind::Stomp);
  EXPECT_NEAR(dealt[0].Amount, 16 / (2 * 9.81f), 0.001f);
  MoveTo(boot, {9, 9});
  // Level with the target's centre, which does not count as above it.
  MoveTo(boot, {-0.5f, 0}, {});
  EXPECT_EQ(Take().size(), 0u) << "beside it";
}

}  // namespace
}  // namespace world
