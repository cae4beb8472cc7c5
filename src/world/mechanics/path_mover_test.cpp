/*
 * Tests how a PathMover carries followers along a path and how PathView draws one. Walker stands
 * in for a real follower and keeps only its last x and whether it got there by MoveTo or by
 * Teleport. The tests step the stage by hand, so an expected place is the shift plus speed times
 * seconds, folded or wrapped into the path. The last two tests use scene objects built from JSON
 * instead.
 */
#include "world/mechanics/path_mover.h"

#include <fmt/format.h>

#include "engine/animation/animator.h"
#include "world/bodies/bodies_for_test.h"
#include "world/mechanics/path_view.h"

namespace world {
namespace {

using namespace engine;
using foundation::PointList;

// Records how it is moved.
struct Walker final : PathFollower {
  bool IsPhysical() const override { return false; }
  void MoveTo(Vec3 position, float) override { x = position.x, jumps = false; }
  void Teleport(Vec3 position) override { x = position.x, jumps = true; }
  // Lies off the test path, which runs from 0 to 4, so a walker that was never moved fails the
  // comparison.
  float x = -1;
  bool jumps = false;
};

struct PathMoverTest : BodiesTest {
  Walker& AddWalker() { return GameObject::Create("walker").Add<Walker>(); }

  const PointList path{PointList::Points{{0, 0}, {4, 0}}};
  Property<float> speed{1};
};

TEST_F(PathMoverTest, TurnsBackAtBothEndsOrStartsAgain) {
  struct Case {
    PathMotionMode mode;
    float shift, seconds, x;
    bool jumps;
  };
  constexpr auto PingPong = PathMotionMode::PingPong, Loop = PathMotionMode::Loop;
  // PingPong folds the distance at the ends: 3.5 + 0.7 = 4.2 gives 8 - 4.2 = 3.8, and 0.5 + 7.7 =
  // 8.2 passes both ends in one step and gives 0.2. A shift of -1 starts at 1 and moves forward,
  // hence 1.5. Loop wraps by the length 4: 3.5 + 1 = 4.5 gives 0.5, reached by a jump, and -1
  // starts at 3.
  const Case cases[] = {
      {PingPong, 0, 0, 0, true},           {PingPong, 0, 1, 1, false},        {PingPong, 3.5f, 0.7f, 3.8f, false},
      {PingPong, 0.5f, 7.7f, 0.2f, false}, {PingPong, -1, 0.5f, 1.5f, false}, {PingPong, 9, 0.5f, 1.5f, false},
      {Loop, 3.5f, 1, 0.5f, true},         {Loop, -1, 0.5f, 3.5f, false},     {Loop, 9, 0, 1, true},
  };
  for (const Case& c : cases) {
    auto& walker = AddWalker();
    PathMover mover(c.mode, path, speed, {});
    mover.AddFollower(walker, 0);
    mover.Shift(c.shift);
    mover.Start();
    mover.Start();  // already started
    // Must have no effect once the mover runs; otherwise the x of each case would be off by this
    // 1.
    mover.Shift(1);
    // Cases of zero seconds check the placing by Start alone, which has to be a jump.
    if (c.seconds > 0) stage.Step(c.seconds);
    const auto name = fmt::format("case {}", &c - cases);
    EXPECT_NEAR(walker.x, c.x, 0.001f) << name;
    EXPECT_EQ(walker.jumps, c.jumps) << name;
  }
}

// The group turns as a whole when its first or last walker reaches an end, so walkers[0] gives the
// least x and walkers[2] the greatest. The 2000 steps cover about 49 cells, with a turn every 2
// cells, since the group itself is 2 long.
TEST_F(PathMoverTest, FollowersKeepTheirDistancesHoweverOftenTheyTurn) {
  Walker* const walkers[] = {&AddWalker(), &AddWalker(), &AddWalker()};
  speed.Set(1.5f);
  PathMover mover(PathMotionMode::PingPong, path, speed, {});
  for (int i = 0; i < 3; ++i) mover.AddFollower(*walkers[i], static_cast<float>(i));
  mover.Start();
  float least = 9, most = 0;
  for (int i = 0; i < 2000; ++i) {
    // Uneven steps make the turns fall at different points within a frame. The longest is just
    // under 0.02 s, or 0.03 cells at speed 1.5, which is the tolerance for the ends below.
    stage.Step(0.013f + 0.00001f * static_cast<float>(i % 700));
    least = std::min(least, walkers[0]->x);
    most = std::max(most, walkers[2]->x);
    ASSERT_NEAR(walkers[1]->x - walkers[0]->x, 1, 0.001f);
    ASSERT_NEAR(walkers[2]->x - walkers[1]->x, 1, 0.001f);
  }
  EXPECT_NEAR(least, 0, 0.03f);
  EXPECT_NEAR(most, 4, 0.03f);
  EXPECT_GE(least, 0);
  EXPECT_LE(most, 4.001f);
}

TEST_F(PathMoverTest, APathWithoutLengthHoldsItsFollowers) {
  for (const auto mode : {PathMotionMode::PingPong, PathMotionMode::Loop}) {
    // No point, one point, and two points in one place all give a length of 0, by which a distance
    // cannot be wrapped.
    for (const auto& points : {PointList::Points{}, PointList::Points{{2, 0}}, PointList::Points{{2, 0}, {2, 0}}}) {
      auto& walker = AddWalker();
      PathMover mover(mode, PointList(points), speed, {1, 0, 0});
      mover.AddFollower(walker, 0);
      mover.Shift(3);
      mover.Start();
      stage.Step(0.5f);
      // Without points the follower stands at the anchor, 1; otherwise at anchor plus point, 1 + 2
      // = 3. The shift of 3 changes nothing.
      EXPECT_EQ(walker.x, points.empty() ? 1 : 3);
    }
  }
}

TEST_F(PathMoverTest, ABodyMovesItsAttachedBodies) {
  auto& train = Make(R"({"name": "train", "children": [
      {"name": "cart", "Rigidbody": {"type": "kinematic"}, "BoxCollider": {}, "BodyFollower": {"attached": ["#lamp", "#trailer"]},
       "children": [{"name": "lamp", "position": [0, 1], "Rigidbody": {"type": "kinematic"}}]},
      {"name": "trailer", "position": [-1, 0], "Rigidbody": {"type": "kinematic"}}]})");
  const GameObject &cart = train.Child(0), &lamp = cart.Child(0), &trailer = train.Child(1);
  PathMover mover(PathMotionMode::PingPong, path, speed, {0, 5, 0});
  mover.AddFollower(cart.Get<BodyFollower>(), 1);
  mover.Start();
  EXPECT_EQ(PlaceOf(cart), Vec2(1, 5));
  // The lamp is both a child of the cart and attached to it, yet it must keep its offset of (0,
  // 1).
  EXPECT_EQ(PlaceOf(lamp), Vec2(1, 6));
  EXPECT_EQ(PlaceOf(trailer), Vec2(0, 5));
  Run(1);
  EXPECT_NEAR(PlaceOf(cart).x, 2, 0.001f);
  EXPECT_NEAR(cart.Get<Rigidbody>().Velocity().x, 1, 0.001f);
}

TEST_F(PathMoverTest, TheTrackIsDrawnThroughAllPoints) {
  auto& track = Make(R"({"name": "track", "PathView": {"node": "#node", "link": "#link"}, "children": [
      {"name": "node"}, {"name": "link", "SpriteRenderer": {"mode": "tiled", "size": [1, 0.2]}}]})");
  // Lists only active children, so the hidden templates and spare copies do not appear.
  const auto shown = [&] {
    std::string all;
    for (int i = 0; i < track.ChildCount(); ++i) {
      const GameObject& part = track.Child(i);
      if (!part.IsActive()) continue;
      const Vec2 place = PlaceOf(part);
      all += fmt::format("{} {},{}", part.Name(), place.x, place.y);
      if (const auto* link = part.Find<SpriteRenderer>()) {
        all += fmt::format(" {}x{:.1f} at {:.0f}", link->Size().x, link->Size().y, part.GetTransform().Rotation());
      }
      all += "; ";
    }
    return all;
  };
  auto& view = track.Get<PathView>();
  view.Draw(PointList(PointList::Points{{0, 0}, {0, 2}, {-4, 2}}), {1, 1});
  // The first link runs from (0, 0) to (0, 2): its middle (0, 1) plus the anchor is (1, 2), and
  // the way back to the earlier point, (0, -2), gives -90 degrees.
  EXPECT_EQ(shown(), "node 1,1; node 1,3; node -3,3; link 1,2 2x0.2 at -90; link -1,3 4x0.2 at 0; ");
  // A shorter path must hide the copies left over from the first drawing.
  view.Draw(PointList(PointList::Points{{3, 0}}), {});
  EXPECT_EQ(shown(), "node 3,0; ");
}

}  // namespace
}  // namespace world
