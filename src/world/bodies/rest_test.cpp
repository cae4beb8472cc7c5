/*
 * These tests drop bodies onto blocks in a running physics scene and check when they are held and
 * when they are let go. The first three observe RestFreezer through the constraints of the body,
 * the last one BodyTypeSwitch through the body type. Times and heights are chosen around the
 * limits in that code, so changing a limit there can break a test here.
 */
#include "world/bodies/bodies_for_test.h"
#include "world/bodies/body_type_switch.h"
#include "world/bodies/rest_freezer.h"
#include "world/placing/cell_block_model.h"

namespace world {
namespace {

using namespace engine;
using foundation::BlockKind;
using foundation::BlockPhase;

struct RestTest : BodiesTest {
  static GameObject& MakeBlock(Vec2 at, float degrees = 0) {
    auto& block = GameObject::Create("block");
    block.GetTransform().SetPosition(at);
    block.GetTransform().SetRotation(degrees);
    block.Add<BoxCollider>();
    // RestFreezer ignores ground without this model, so a bare collider would not do as a block.
    ModelOf<CellBlockModel>(block)->State.Set({BlockPhase::Standing, BlockKind::Earth, {}});
    return block;
  }
};

TEST_F(RestTest, ABodyFreezesOnItsBlocksUntilTheLastOneDisappears) {
  auto& left = MakeBlock({0, 0});
  auto& right = MakeBlock({1, 0});
  // Placed between the two blocks, so that it rests on both. Its own constraints, 4, must come
  // back after the release.
  auto& crate = Make(R"({"name": "crate", "position": [0.5, 1.05], "BoxCollider": {}, "RestFreezer": {},
                         "Rigidbody": {"constraints": 4}})");
  auto& body = crate.Get<Rigidbody>();
  // The settling time of 0.1 s counts from the contact, and the crate has a small gap to fall
  // first. So 0.12 s is too early, and twice that is enough.
  Run(0.12f);
  EXPECT_EQ(body.Constraints(), Freeze::Rotation) << "it has only just landed";
  Run(0.12f);
  EXPECT_EQ(body.Constraints(), Freeze::All);

  left.Destroy();
  Run();
  EXPECT_EQ(body.Constraints(), Freeze::All);
  right.Destroy();
  Run(0.2f);
  EXPECT_EQ(body.Constraints(), Freeze::Rotation);
  // The constraints alone would not show that the crate is really falling again.
  EXPECT_LT(PlaceOf(crate).y, 0.95f);
}

TEST_F(RestTest, OnlyLevelBlocksBelowABodyFreezeIt) {
  // Pushes a crate without gravity against the ground and tells whether it froze. Both objects are
  // destroyed before the next case, so that cases cannot touch each other.
  const auto freezesOn = [this](GameObject& ground, Vec2 at, Vec2 velocity) {
    auto& crate = Make(R"({"name": "crate", "BoxCollider": {"friction": 0}, "Rigidbody": {"gravity": 0},
                           "RestFreezer": {}})");
    auto& body = crate.Get<Rigidbody>();
    crate.GetTransform().SetPosition(at);
    // Turned like the ground, so that the faces meet flat. At 6 degrees both the contact normal
    // (limit 5) and the lean of the crate (limit 3) forbid freezing.
    crate.GetTransform().SetRotation(ground.GetTransform().Rotation());
    body.SetVelocity(velocity);
    Run(0.3f);
    const bool isFrozen = body.Constraints() == Freeze::All;
    ground.Destroy();
    crate.Destroy();
    Run();
    return isFrozen;
  };
  EXPECT_TRUE(freezesOn(MakeBlock({0, 0}), {0, 1.05f}, {0, -1}));
  EXPECT_FALSE(freezesOn(MakeBlock({0, 0}), {1.05f, 0}, {-1, 0})) << "beside it";
  EXPECT_FALSE(freezesOn(MakeBlock({0, 0}), {0, -1.05f}, {0, 1})) << "below it";
  EXPECT_FALSE(freezesOn(MakeBlock({0, 0}, 6), {0, 1.1f}, {0, -1})) << "on a slope";
  EXPECT_FALSE(freezesOn(Make(R"({"name": "ledge", "BoxCollider": {}})"), {0, 1.05f}, {0, -1})) << "on something else";
}

TEST_F(RestTest, ABodyDoesNotFreezeWhileBalancingOnACorner) {
  for (const float x : {-1.f, 0.f, 1.f}) MakeBlock({x, 0});
  // For boxes one unit wide, half a diagonal is 0.707; with 0.5 for the block, the corner touches
  // at 1.207, just below the start.
  auto& crate = Make(R"({"name": "crate", "position": [0, 1.21], "rotation": 44.9, "BoxCollider": {}, "RestFreezer": {},
                         "Rigidbody": {}})");
  Run(4);
  // It may tip to either side, so any quarter turn is accepted.
  EXPECT_NEAR(std::remainder(crate.GetTransform().Rotation(), 90.f), 0, 1);
}

TEST_F(RestTest, ABodyRestingOnABlockBecomesPartOfIt) {
  auto& block = MakeBlock({0, 0});
  auto& stone = Make(R"({"name": "stone", "position": [0, 1.5], "BoxCollider": {"friction": 0}, "BodyTypeSwitch": {},
                         "Rigidbody": {"constraints": 4}})");
  const Ref<GameObject> alive = stone;
  auto& body = stone.Get<Rigidbody>();
  // Without friction it would slide on for ever, so an unchanged place later proves that it is
  // held.
  body.SetVelocity({0.1f, 0});
  Run(0.7f);
  EXPECT_EQ(body.Type(), BodyType::Dynamic) << "half a second at rest, not in contact";
  Run(0.4f);
  EXPECT_EQ(body.Type(), BodyType::Kinematic);
  const Vec2 place = PlaceOf(stone);
  Run(1);
  EXPECT_EQ(PlaceOf(stone), place) << "it has stopped sliding";

  ModelOf<CellBlockModel>(block)->State.Set({BlockPhase::Struck, BlockKind::Earth, {}});
  Run();
  EXPECT_FALSE(alive);
}

}  // namespace
}  // namespace world
