// Components that react to their surroundings: joints that stretch, marks on the ground, grass.
#include "engine/graphics/sprite_renderer.h"
#include "world/bodies/bodies_for_test.h"
#include "world/bodies/body_state_model.h"
#include "world/bodies/ground_follower.h"
#include "world/bodies/joint_stretch_watch.h"
#include "world/contact_trigger_animator.h"
#include "world/placing/cell_block_model.h"
#include "world/placing/object_group_registrar.h"

namespace world {
namespace {

using namespace engine;
using testing::ElementsAre;

// The lamp hangs from a beam that cannot fall. Only changes are recorded, so the list shows the
// order of the reports as well as their values.
TEST_F(BodiesTest, AJointReportsWhenItIsStretchedAndWhenItHolds) {
  auto& beam = Make(R"({"name": "beam", "position": [0, 2], "Rigidbody": {"type": "kinematic"}})");
  auto& lamp = Make(R"({"name": "lamp", "Rigidbody": {}, "HingeJoint": {"anchor": [0, 1]}, "JointStretchWatch": {}})");
  lamp.Get<HingeJoint>().SetConnectedBody(&beam.Get<Rigidbody>());
  std::vector<bool> told;
  lamp.Get<JointStretchWatch>().IsStretched.Changes().Subscribe(listener, [&](bool is) { told.push_back(is); });
  Run(0.2f);
  EXPECT_THAT(told, ElementsAre());
  // A shift of 0.3 to the side takes the anchor away from where the joint holds it; the joint
  // itself has to undo this.
  lamp.GetTransform().SetPosition(Vec2{0.3f, 0});
  Run();
  EXPECT_THAT(told, ElementsAre(true));
  Run(0.5f);
  EXPECT_THAT(told, ElementsAre(true, false)) << "the joint has pulled it back";
}

// The plank has only a collider of its own; the registrar on its parent names it as a member, and
// the model is then asked of the plank.
TEST_F(BodiesTest, AScaffoldIsUnbreakableGround) {
  auto& scaffold = Make(R"({"name": "scaffold", "ObjectGroupRegistrar": {"members": ["#plank"]},
                            "children": [{"name": "plank", "BoxCollider": {}}]})");
  Run();
  const auto block = ModelOf<CellBlockModel>(scaffold.Child(0));
  EXPECT_FALSE(block->IsPastStanding.Value());
  EXPECT_FALSE(block->Strike.CanExecute().Value());
  EXPECT_FALSE(block->Act.CanExecute().Value());
  std::vector<bool> going;
  block->IsPastStanding.Changes().Subscribe(listener, [&](bool is) { going.push_back(is); });
  scaffold.Destroy();
  Run();
  EXPECT_THAT(going, ElementsAre(true)) << "objects on it are notified";
}

// At 60 steps a second, a speed of 1.5 is 0.025 units a step, and -300 degrees a second is -5
// degrees a step. Every single step must show that much, without pauses or jumps.
TEST_F(BodiesTest, APictureMovesSmoothlyBetweenPhysicsSteps) {
  auto& wheel = Make(R"({"name": "wheel", "Rigidbody": {"gravity": 0}, "CircleCollider": {},
                         "children": [{"name": "look", "StepSmoother": {}}]})");
  wheel.Get<Rigidbody>().SetVelocity({1.5f, 0});
  wheel.Get<Rigidbody>().SetAngularVelocity(-300);
  const auto& look = wheel.Child(0).GetTransform();
  stage.Steps(3);
  for (int i = 0; i < 60; ++i) {
    const float x = look.Position().x, angle = look.Rotation();
    stage.Step();
    ASSERT_NEAR(look.Position().x - x, 1.5f / 60, 0.001f) << i;
    // The remainder keeps a full turn out of the comparison: from -178 to 177 degrees is a
    // difference of 355, which becomes -5.
    ASSERT_NEAR(std::remainder(look.Rotation() - angle, 360.f), -5, 0.05f) << i;
  }
}

// The ledge ends at 0.5 + 0.5 = 1 and the step below it at 0.2 + 0.5 = 0.7. The shadow is expected
// 0.05 above whichever is the highest ground left.
TEST_F(BodiesTest, AShadowLiesOnTheGroundBelow) {
  auto& ledge = Make(R"({"name": "ledge", "position": [0, 0.5], "BoxCollider": {"size": [2, 1]}})");
  auto& step = Make(R"({"name": "step", "position": [0, 0.2], "BoxCollider": {"size": [4, 1]}})");
  auto& bat = Make(R"({"name": "bat", "position": [0, 1.45], "GroundFollower": {}, "SpriteRenderer": {},
                       "BoxCollider": {"size": [0.2, 0.2]}, "Rigidbody": {"type": "kinematic"},
                       "children": [{"name": "shadow", "SpriteRenderer": {}}]})");
  auto& shadow = bat.Child(0).Get<SpriteRenderer>();
  Run(0.2f);
  EXPECT_GT(shadow.Alpha(), 0);
  EXPECT_LT(shadow.Alpha(), 1);
  Run(0.3f);
  EXPECT_EQ(shadow.Alpha(), 1);
  EXPECT_EQ(PlaceOf(shadow.GetObject()), Vec2(0, 1.05f));
  EXPECT_EQ(bat.Get<SpriteRenderer>().Alpha(), 1);

  ledge.Destroy();  // the bat does not move
  Run(0.1f);
  EXPECT_LT(shadow.Alpha(), 1);
  EXPECT_EQ(PlaceOf(shadow.GetObject()), Vec2(0, 1.05f)) << "fades where it was";
  // Time enough to fade out at the old place and fade in at the new one.
  Run(0.7f);
  EXPECT_EQ(shadow.Alpha(), 1);
  EXPECT_EQ(PlaceOf(shadow.GetObject()), Vec2(0, 0.75f));

  step.Destroy();
  Run(0.4f);
  EXPECT_EQ(shadow.Alpha(), 0);
}

TEST_F(BodiesTest, GrassBendsTheWayItIsPushed) {
  struct Case {
    float speed;
    int scale;
    const char* trigger;
  };
  // A mirrored scale swaps the sides, so a push to the right must set "left" there. A speed of
  // 0.05 is too slow to bend anything.
  for (const Case& c : {Case{2, 1, "right"}, {-2, 1, "left"}, {2, -1, "left"}, {0.05f, 1, ""}}) {
    auto& grass = Make(R"({"name": "grass", "BoxCollider": {}, "Animator": {}, "ContactTriggerAnimator": {}})");
    grass.GetTransform().SetLocalScale({static_cast<float>(c.scale), 1});
    auto& mole = Make(R"({"name": "mole", "position": [0, 0.9], "BoxCollider": {"trigger": true}, "Rigidbody": {}})");
    ModelOf<BodyStateModel>(mole);
    mole.Get<Rigidbody>().SetVelocity({c.speed, 0});
    Run();
    // Both flags are checked, so that an empty trigger demands that neither is set.
    for (const std::string trigger : {"left", "right"}) {
      EXPECT_EQ(grass.Get<Animator>().GetBool(trigger), trigger == c.trigger) << c.speed << " " << trigger;
    }
    // The next case puts its grass and mole in the same places, so these have to be gone first.
    grass.Destroy();
    mole.Destroy();
    Run();
  }
}

}  // namespace
}  // namespace world
