/*
 * Drives a HitReceiverModel on a bare object through its public streams and steps the stage to let
 * delays, cooldown and shelter pass. The fixture records each value from ReactionFired, and Take
 * hands over and empties that record, so a check sees just what fired since the one before. Tests
 * that need several hits in a row lift IsBlocked by hand, as the shelter would otherwise swallow
 * them. The last test is about BodyStateModel instead.
 */
#include "world/hits/hit_receiver.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <numeric>

#include "engine/objects/stage.h"
#include "world/bodies/body_state_model.h"

namespace world {
namespace {

using namespace engine;
using testing::ElementsAre;

struct HitReceiverTest : testing::Test {
  HitReceiverTest() {
    receiver->ReactionFired.Subscribe(*receiver, [this](int value) { fired.push_back(value); });
  }
  std::vector<int> Take() { return std::exchange(fired, {}); }

  Stage stage;
  GameObject& object = GameObject::Create("barrel");
  std::shared_ptr<HitReceiverModel> receiver = foundation::ZerrelExtensions::FromSingle<HitReceiverModel>(object);
  std::vector<int> fired;
};

TEST_F(HitReceiverTest, TheFirstMatchingReactionApplies) {
  receiver->Count.Set(100);
  receiver->Reactions.Set({{HitKind::Impact, 0.5f, 3}, {HitKind::Impact, 0, 1}, {HitKind::Blast}});
  struct Case {
    HitRecord hit;
    int atOnce, later;
  };
  // An Impact of 0.5 is below both minimums. One of 1 skips the first reaction, which needs 3, and
  // fires 7 at once by the second. One of 3 takes the first and fires after 0.5 s, between the
  // checks at 0.4 and 0.6 s. Those 0.6 s also outlast the cooldown of 0.3 s before the next case.
  const Case cases[] = {
      {{HitKind::Impact, 0.5f, 7}, 0, 0}, {{HitKind::Impact, 1, 7}, 7, 0}, {{HitKind::Impact, 3, 7}, 0, 7},
      {{HitKind::Blast, 0, 2}, 2, 0},     {{HitKind::Stomp, 9, 7}, 0, 0},  {{HitKind::None, 9, 7}, 0, 0},
  };
  const auto sum = [](const std::vector<int>& values) { return std::accumulate(values.begin(), values.end(), 0); };
  for (const Case& c : cases) {
    const auto name = fmt::format("{} {}", ToText(c.hit.Kind), c.hit.Amount);
    receiver->Hits.Execute(c.hit);
    EXPECT_EQ(sum(Take()), c.atOnce) << name;
    stage.Step(0.4f);
    EXPECT_EQ(sum(Take()), 0) << name;
    stage.Step(0.2f);
    EXPECT_EQ(sum(Take()), c.later) << name;
    receiver->IsBlocked.Set(false);
  }
}

TEST_F(HitReceiverTest, HitsOfOneKindInQuickSuccessionCountOnce) {
  receiver->Count.Set(100);
  const auto hit = [this](HitKind kind) {
    receiver->IsBlocked.Set(false);
    receiver->Hits.Execute({kind});
    return Take().size();
  };
  EXPECT_EQ(hit(HitKind::Blast), 1u);
  EXPECT_EQ(hit(HitKind::Stomp), 1u);
  stage.Step(0.2f);
  EXPECT_EQ(hit(HitKind::Blast), 0u);
  // 0.3 s after the first blast. The rejected one at 0.2 s has not restarted the cooldown, or this
  // would fail too.
  stage.Step(0.1f);
  EXPECT_EQ(hit(HitKind::Blast), 1u);
  stage.Step(0.3f);
  EXPECT_EQ(hit(HitKind::Blast), 1u);
}

TEST_F(HitReceiverTest, ANudgeIsReportedOnlyToItsDealer) {
  int felt = 0;
  receiver->Hits.Execute({HitKind::Touch, 0, 0, [&felt] { ++felt; }});
  EXPECT_EQ(felt, 1);
  EXPECT_THAT(Take(), ElementsAre());
  EXPECT_FALSE(receiver->IsBlocked.Value());
}

TEST_F(HitReceiverTest, IsInvulnerableForAWhileAfterAHit) {
  // Two lives on top of the initial 1 make 3. The hits come at 0, 3.4 and 3.6 s; the second falls
  // within the shelter of 3.5 s.
  receiver->LifeRequests.Publish();
  receiver->LifeRequests.Publish();
  receiver->Hits.Execute({HitKind::Stomp});
  EXPECT_EQ(receiver->Count.Value(), 2);
  stage.Step(3.4f);
  receiver->Hits.Execute({HitKind::Stomp});
  EXPECT_EQ(receiver->Count.Value(), 2);
  stage.Step(0.2f);
  receiver->Hits.Execute({HitKind::Stomp});
  EXPECT_EQ(receiver->Count.Value(), 1);
  EXPECT_FALSE(receiver->IsDepleted.Value());
}

TEST_F(HitReceiverTest, AKillTakesAllLivesAndAResetGivesOneBack) {
  receiver->Count.Set(2);
  receiver->Reactions.Set({{HitKind::Blast, 1, 0}});
  receiver->Hits.Execute({HitKind::Blast});
  receiver->KillRequests.Publish();
  stage.Step(2);
  EXPECT_THAT(Take(), ElementsAre(2)) << "the pending blast is cancelled";
  EXPECT_TRUE(receiver->IsDepleted.Value());
  EXPECT_FALSE(receiver->IsBlocked.Value());

  // The object is depleted but not blocked, so this blast is accepted and waits for its delay of 1
  // s; the reset has to drop it.
  receiver->Hits.Execute({HitKind::Blast});
  receiver->ResetRequests.Publish();
  stage.Step(2);
  EXPECT_THAT(Take(), ElementsAre());
  EXPECT_EQ(receiver->Count.Value(), 1);
}

TEST(BodyStateModel, ReportsTheVelocityRelativeToItsCarrier) {
  const Stage stage;
  const auto body = foundation::ZerrelExtensions::FromSingle<BodyStateModel>(GameObject::Create("lift"));
  body->MaxSpeed.Set({2, 4});
  body->Velocity.Set({4, 1});
  body->ReferenceVelocity.Set({3, 0});
  EXPECT_EQ(body->RelativeVelocity.Value(), Vec2(1, 1));
  EXPECT_EQ(body->RelativeVelocityRatio.Value(), Vec2(0.5f, 0.25f));
}

}  // namespace
}  // namespace world
