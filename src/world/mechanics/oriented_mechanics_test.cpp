/*
 * Places mechanics built from small pieces of JSON and checks what their orientation, colliders
 * and saved format do to them. Add joins the JSON with the fixture's definition and the record of
 * a placed object. The tests then read the transform, the occupied cells or the position, and some
 * change Orientation afterwards to see that it still applies.
 */
#include "world/mechanics/oriented_mechanics.h"

#include "engine/base/log.h"
#include "world/hits/hit_dealers.h"
#include "world/mechanics/mechanics_for_test.h"

namespace world {
namespace {

using namespace engine;

struct OrientedMechanicsTest : MechanicsTest {
  OrientedMechanicsTest() {
    // Everything is allowed here, so a part of the orientation without effect was left out by the
    // mechanic and not by its definition.
    definition.AllowFlipX = definition.AllowFlipY = definition.AllowScale = definition.AllowFreeRotation =
        definition.AllowRotationSteps = true;
  }
  template <class T>
  T& Add(app::PlacedObjectRecord record, const std::string& more = "") {
    // The extra JSON follows the name, so it has to start with a comma.
    return Place(Make(R"({"name": "thing")" + more + "}").Add<T>(), definition, std::move(record));
  }
  static std::string CellsOf(const WorldEntity& entity) {
    std::string cells;
    for (const auto& cell : entity.OccupiedCells().Value()) cells += fmt::format("{},{} ", cell.X, cell.Y);
    return cells;
  }

  app::WorldObjectDefinition definition;
};

TEST_F(OrientedMechanicsTest, EachAppliesTheSuitablePartsOfItsOrientation) {
  const app::PlacedObjectRecord record{.FlipX = true, .FlipY = true, .Scale = 2, .RotationSteps = 2};
  const auto show = [](const WorldEntity& thing) {
    const auto& place = thing.GetTransform();
    return fmt::format("{},{} {}", place.LocalScale().x, place.LocalScale().y, place.LocalRotation());
  };
  EXPECT_EQ(show(Add<OrientedMechanic>(record)), "-1,-1 -180");
  EXPECT_EQ(show(Add<OrientedBlockMechanic>(record)), "-2,-2 -180");
  auto& upright = Add<MirroredFootprintMechanic>(record);
  // The vertical flip and the rotation steps are dropped; the sideways flip and the scale of 2
  // remain.
  EXPECT_EQ(show(upright), "-2,2 0");
  upright.Orientation.Set({.FlipY = true, .Angle = 30});
  EXPECT_EQ(show(upright), "1,1 30");
}

TEST_F(OrientedMechanicsTest, ThornsHurtOnlyWhileTheLevelIsPlayed) {
  auto& thorns = Add<OrientedBlockMechanic>({}, R"(, "ContactHitDealer": {})");
  EXPECT_FALSE(thorns.Get<ContactHitDealer>().IsEnabled());
  thorns.Activate();
  EXPECT_TRUE(thorns.Get<ContactHitDealer>().IsEnabled());
}

TEST_F(OrientedMechanicsTest, AFootprintIsOneRowBelowItsVisibleColliders) {
  auto& shelf = Add<MirroredFootprintMechanic>({.Position = {5, 2}}, R"(, "BoxCollider": {"size": [2.2, 3]},
      "children": [{"name": "hidden", "active": false, "position": [3, 0], "BoxCollider": {}},
                   {"name": "top", "position": [1, 1], "BoxCollider": {"size": [0.5, 0.5]}}])");
  // The box is 2.2 wide around x = 5, so it reaches from 3.9 to 6.1 and covers columns 4 to 6; its
  // height of 3 adds no rows. The child at (1, 1) adds 6,3 and the inactive one nothing.
  EXPECT_EQ(CellsOf(shelf), "5,2 4,2 6,2 6,3 ");
  shelf.Orientation.Set({.FlipX = true});
  EXPECT_EQ(CellsOf(shelf), "5,2 4,2 6,2 4,3 ");
}

TEST_F(OrientedMechanicsTest, ThingsSavedInTheFirstFormatAreLoweredOnce) {
  const LogCapture log;
  EXPECT_EQ(Add<FootprintMechanic>({.Version = 1, .Position = {0, 2}}).Position.Value(), Vec2(0, 2));
  EXPECT_EQ(log.Count(LogLevel::Warning), 0);
  EXPECT_EQ(Add<FootprintMechanic>({.Version = 0, .Position = {0, 2}, .FlipY = true}).Position.Value(), Vec2(0, 2));
  auto& old = Add<FootprintMechanic>({.Version = 0, .Position = {0, 2}});
  old.Orientation.Set({.FlipX = true});
  // Lowered by 0.75, and not again when the orientation changes. The upside-down object of the
  // same version stayed at 2.
  EXPECT_EQ(old.Position.Value(), Vec2(0, 1.25f));
  EXPECT_EQ(log.Count(LogLevel::Warning), 2);
  EXPECT_EQ(old.ToRecord().Version, 1);
}

}  // namespace
}  // namespace world
