/*
 * Checks the strength of a lamp's light with the character passing, with it leaving, in the
 * editor, and after the lamp has lost its hold. The first test binds the model of the result
 * window and so gets lamps that start dim; the others bind none, and their lamps burn from the
 * start.
 */
#include "gameplay/mechanics/kindling.h"

#include "app/saved/wallet.h"
#include "flow/requests/result_window_model.h"
#include "gameplay/mechanics/mechanics_for_test.h"

namespace gameplay {
namespace {

using engine::Vec2;

struct KindlingTest : MechanicsTest {
  const world::FlickeringLight& PlaceLamp(Vec2 cell) {
    auto& lamp = Place<world::WorldEntity>("lamp_standing", {.Position = cell});
    return *lamp.GetObject().FindInChildren<world::FlickeringLight>();
  }
};

TEST_F(KindlingTest, ALampLightsUpOnceTheCharacterPassesInSight) {
  container.Bind<app::Wallet>();
  container.Bind<flow::ResultWindowModel>();
  // The ledge at height 3 is all that hides the upper lamp: it is well within 8 cells of the
  // character passing below.
  Build({"         ", "   ######", "         ", "@        ", "#########"});
  const auto &near = PlaceLamp({5, 1}), &above = PlaceLamp({5, 4});
  Run(0.5f);
  EXPECT_LT(near.Strength, 0.5f);
  WalkTo(7);
  Run(1);
  EXPECT_EQ(near.Strength, 1);
  EXPECT_LT(above.Strength, 0.5f);

  // From about {7, 1} the upper lamp is some 3.6 cells away, so it waits 0.36 seconds and then
  // brightens for 0.7.
  Body().AnimationSet.Set(MotionKind::Leaving);
  Run(2);
  EXPECT_EQ(above.Strength, 1) << "no lamp behind the leaving character stays dark";
}

TEST_F(KindlingTest, LampsBurnInTheEditor) { EXPECT_EQ(PlaceLamp({5, 1}).Strength, 1); }

TEST_F(KindlingTest, ALampWithoutGroundFallsAndGoesOut) {
  const engine::Ref<world::WorldEntity> lamp = Place<world::WorldEntity>("lamp_standing", {.Position = {5, 1}});
  const engine::Ref<world::FlickeringLight> flame = *lamp->GetObject().FindInChildren<world::FlickeringLight>();
  const float height = flame->GetTransform().Position().y;
  // The flame outlives its lamp for a moment, falling and dimming, and then goes too.
  lamp->ScheduleDestroy();
  Run(0.3f);
  EXPECT_FALSE(lamp);
  ASSERT_TRUE(flame);
  EXPECT_LT(flame->GetTransform().Position().y, height - 0.2f);
  EXPECT_LT(flame->Strength, 0.6f);
  Run(0.3f);
  EXPECT_FALSE(flame);
}

}  // namespace
}  // namespace gameplay
