/*
 * Tests drivers, carriers and the request applier with real bodies in a simulated stage. Each test
 * builds its objects from JSON, sets the shared models as other components would, and reads
 * velocities or the selected carrier back. What a driver does shows only after Run(), because it
 * acts on physics ticks.
 */
#include "world/bodies/body_driver.h"

#include "world/bodies/bodies_for_test.h"
#include "world/bodies/carrier_point.h"

namespace world {
namespace {

using namespace engine;
using foundation::PointCommandModel;
using foundation::TrackedPoint;
using foundation::TrackedPointSelection;

// Without gravity and friction, only the driver and its requests change the walker's velocity. At
// a height of 1.01 its unit box ends at 0.51, just above the raft's solid top at 0.5.
constexpr const char* Walker = R"({"name": "walker", "position": [0, 1.01], "VelocityDriver": {},
                                   "Rigidbody": {"gravity": 0}, "BoxCollider": {"friction": 0}})";

TEST_F(BodiesTest, ADriverChangesTheVelocityByAtMostFivePerStep) {
  auto& walker = Make(Walker);
  auto& body = walker.Get<Rigidbody>();
  const auto state = ModelOf<BodyStateModel>(walker);
  state->Mass.Set(2.5f);
  state->DrivenAxes.Set({.X = true});
  state->TargetVelocity.Set({3, 7});
  body.SetVelocity({-9, 1});
  std::vector<float> speeds;
  // The missing speed is 12, then 7, then 2. The first two are cut to 5, so -9 becomes -4, then 1,
  // then 3.
  for (int i = 0; i < 3; ++i) {
    Run();
    speeds.push_back(body.Velocity().x);
  }
  EXPECT_THAT(speeds, testing::ElementsAre(-4, 1, 3));
  EXPECT_EQ(body.Velocity().y, 1) << "it is not driven upwards";
  EXPECT_EQ(body.Mass(), 2.5f);

  // The -8 is dropped because X is driven; Y is free and takes the 4.
  ModelOf<PointCommandModel>(walker)->Command.Execute({-8, 4});
  Run();
  EXPECT_EQ(body.Velocity(), Vec2(3, 4)) << "requests apply only along free axes";

  state->IsKinematic.Set(true);
  // The new type reaches the body at the next physics tick, not when the property is set.
  Run();
  EXPECT_EQ(body.Type(), BodyType::Kinematic);
}

TEST_F(BodiesTest, ABodyIsCarriedAndPushesBack) {
  auto& raft = Make(R"({"name": "raft", "CarrierPoint": {"driveBody": "#raft"},
                        "Rigidbody": {"gravity": 0, "mass": 50, "constraints": 6}, "BoxCollider": {"size": [8, 1]},
                        "children": [{"name": "top", "position": [0, 0.5]}]})");
  // The trigger reaches up to 0.6, so it overlaps the walker's lower edge at 0.51 although the
  // solid box does not touch it.
  auto& zone = raft.Add<BoxCollider>();
  zone.SetSize({8, 1.2f});
  zone.SetTrigger(true);
  raft.Get<Rigidbody>().SetVelocity({2, 0});

  auto& walker = Make(Walker);
  const auto state = ModelOf<BodyStateModel>(walker);
  state->Mass.Set(1);
  state->DrivenAxes.Set({.X = true});
  Run(0.2f);
  EXPECT_NEAR(walker.Get<Rigidbody>().Velocity().x, 2, 0.01f) << "stands still on the raft";

  state->TargetVelocity.Set({1.5f, 0});
  Run(0.2f);
  const float raftSpeed = raft.Get<Rigidbody>().Velocity().x;
  // The force is 1.5 * 1 * -2 = -3. On a mass of 50 it takes only about 0.012 off the raft's speed
  // in 0.2 seconds.
  EXPECT_LT(raftSpeed, 2) << "is pushed away";
  EXPECT_NEAR(walker.Get<Rigidbody>().Velocity().x, raftSpeed + 1.5f, 0.05f);

  state->TargetVelocity.Set({});
  // A kinematic body gets its target velocity as it is, without the carrier's, so it stops
  // although the raft moves on.
  state->IsKinematic.Set(true);
  Run(0.04f);
  EXPECT_EQ(walker.Get<Rigidbody>().Velocity(), Vec2()) << "other code moves it now";

  const auto selection = ModelOf<TrackedPointSelection>(walker);
  // Only the component goes. The raft's colliders stay, so no trigger exit is reported and
  // OnDestroy() has to release the walker.
  raft.Get<CarrierPoint>().Destroy();
  Run();
  EXPECT_EQ(selection->Current.Value(), TrackedPoint::Empty());
}

TEST_F(BodiesTest, ACarrierHoldsABodyUntilItsLastColliderHasLeft) {
  auto& belt = Make(R"({"name": "belt", "CarrierPoint": {"mode": "rotating"},
                        "Rigidbody": {"type": "kinematic"}, "BoxCollider": {"trigger": true}})");
  // Two colliders on one object: a box around its position and a circle one unit to the right.
  auto& visitor = Make(R"({"name": "visitor", "position": [0.9, 0], "Rigidbody": {"type": "kinematic"},
                           "BoxCollider": {}, "CircleCollider": {"offset": [1, 0]}})");
  const auto selection = ModelOf<TrackedPointSelection>(visitor);
  belt.Get<Rigidbody>().SetVelocity({0.04f, 0});
  // Puts both objects back in place first, because the belt moves a little in each step, and tells
  // whether the visitor is carried after one more step.
  const auto stand = [&](float x) {
    belt.GetTransform().SetPosition(Vec2());
    visitor.GetTransform().SetPosition(Vec2{x, 0});
    Run();
    return selection->Current.Value() != TrackedPoint::Empty();
  };
  EXPECT_TRUE(stand(0));
  Run();
  const auto point = selection->Current.Value();
  // The belt's speed of 0.04 is doubled to 0.08.
  EXPECT_EQ(point->Position().Value(), Vec2(0.08f, 0)) << "objects on a roller move twice as fast";
  // IsActive holds the carrier's flag for being at rest. 0.08 is above its limit of 0.05; the
  // plain 0.04 would have counted as rest.
  EXPECT_FALSE(point->IsActive().Value());
  belt.GetTransform().SetRotation(60);
  // 60 degrees is beyond the permitted tilt of 25, so the carrier reports no velocity.
  Run();
  EXPECT_EQ(point->Position().Value(), Vec2()) << "one on its side carries nothing";
  belt.GetTransform().SetRotation(0);
  // The box now spans -1.7 to -0.7 and is off the belt, which begins at -0.5, but the circle
  // around -0.2 overlaps it. At -5 both are outside.
  EXPECT_TRUE(stand(-1.2f)) << "with one collider";
  EXPECT_FALSE(stand(-5));
}

TEST_F(BodiesTest, AWheelRollsWhileTheBodyIsNotDriven) {
  auto& cart = Make(R"({"name": "cart", "Rigidbody": {"gravity": 0},
                        "RollingDriver": {"wheelBody": "#wheel", "wheel": "#wheel"},
                        "children": [{"name": "wheel", "Rigidbody": {"gravity": 0}, "CircleCollider": {}}]})");
  auto& wheel = cart.Child(0).Get<Rigidbody>();
  const auto state = ModelOf<BodyStateModel>(cart);
  state->Mass.Set(1);
  state->TargetVelocity.Set({1, 0});
  Run();
  // One unit per second on a radius of 0.5 is 2 radians, or about 114.59 degrees, per second.
  EXPECT_NEAR(wheel.AngularVelocity(), -114.59156f, 0.01f);
  EXPECT_EQ(cart.Get<Rigidbody>().Velocity(), Vec2());

  state->DrivenAxes.Set({.X = true});
  // Now the cart is driven directly: both bodies get the same velocity and the wheel stops
  // turning.
  Run();
  EXPECT_EQ(wheel.AngularVelocity(), 0);
  EXPECT_EQ(wheel.Velocity(), Vec2(1, 0));
  EXPECT_EQ(cart.Get<Rigidbody>().Velocity(), Vec2(1, 0));
}

TEST_F(BodiesTest, APlainBodyAppliesRequestsUnlessItIsKinematic) {
  auto& crate = Make(R"({"name": "crate", "Rigidbody": {"gravity": 0}, "VelocityRequestApplier": {}})");
  auto& body = crate.Get<Rigidbody>();
  const auto requests = ModelOf<PointCommandModel>(crate);
  // The applier subscribes in Start(), so it has to be started before the first request.
  Run();
  requests->Command.Execute({1, 2});
  requests->Command.Execute({1, 0});
  // No step is run in between: both requests have been added at once.
  EXPECT_EQ(body.Velocity(), Vec2(2, 2));
  body.SetType(BodyType::Kinematic);
  requests->Command.Execute({1, 0});
  EXPECT_EQ(body.Velocity(), Vec2(2, 2));
}

}  // namespace
}  // namespace world
