/*
 * Checks the order of mirroring, scaling and turning, what reaches a transform, and how
 * orientations compare. The last test puts the points of an outline through the same steps, with
 * and without pivots.
 */
#include "foundation/cells/tile_orientation.h"

#include <gtest/gtest.h>

#include "engine/objects/game_object.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"
#include "engine/streams/property.h"
#include "foundation/cells/point_set.h"

namespace foundation {
namespace {

using engine::Vec2;
using engine::Vec3;

TEST(TileOrientation, ScalesAndFlipsBeforeItTurns) {
  EXPECT_EQ((TileOrientation{.QuarterTurns = 1}.TransformPoint(Vec2{1, 0})), (Vec2{0, -1}));
  // The angle wins over the quarter turn, so the point goes counter-clockwise.
  EXPECT_EQ((TileOrientation{.QuarterTurns = 1, .Angle = 90}.TransformPoint(Vec2{1, 0})), (Vec2{0, 1}));
  // Mirrored and doubled, (1, 1) is (-2, 2), and the clockwise turn makes it (2, 2). Turning first
  // would end at (-2, -2).
  EXPECT_EQ((TileOrientation{.FlipX = true, .QuarterTurns = 1, .Scale = 2}.TransformPoint(Vec3{1, 1, 3})),
            (Vec3{2, 2, 6}));
  EXPECT_EQ((TileOrientation{.FlipY = true, .Scale = 3}.GetScale()), (Vec3{3, -3, 3}));
}

TEST(TileOrientation, AppliesFlipsAndTurnsToAnObject) {
  engine::Stage stage;
  engine::Transform& transform = engine::GameObject::Create("tile").GetTransform();
  TileOrientation{.FlipX = true, .QuarterTurns = 1, .Angle = 45, .Scale = 2}.Apply(transform);
  // Neither the scale of 2 nor the angle of 45 arrives.
  EXPECT_EQ(transform.LocalScale(), (Vec2{-1, 1}));
  EXPECT_FLOAT_EQ(transform.LocalRotation(), -90);
}

TEST(TileOrientation, IgnoresTurnsWhenComparedButNotWhenStored) {
  const TileOrientation straight, turned{.QuarterTurns = 1};
  EXPECT_EQ(straight, turned);
  EXPECT_NE(straight, straight.WithVariant(2));

  engine::Property<TileOrientation> stored;
  // If Set compared with ==, it would see no change from the default value, and the turn would be
  // lost.
  stored.Set(turned);
  EXPECT_EQ(stored.Value().QuarterTurns, 1);
}

TEST(PointSet, TurnsAndScalesAroundItsPivots) {
  const PointSet outline{{{1, 0}, {2, 1}}};
  const TileOrientation orientation{.FlipX = true, .QuarterTurns = 1, .Scale = 2};
  // (1, 0) becomes (-2, 0) and then (0, 2); (2, 1) becomes (-4, 2) and then (2, 4).
  EXPECT_EQ(outline.CloneTransformed(orientation).Points, (std::vector<Vec2>{{0, 2}, {2, 4}}));
  // Scaled about (1, 0), the points are (1, 0) and (-1, 2); then they are rotated about (0, 1).
  EXPECT_EQ(outline.CloneScaled(orientation, {0, 1}, {1, 0}).Points, (std::vector<Vec2>{{-1, 0}, {1, 2}}));
}

}  // namespace
}  // namespace foundation
