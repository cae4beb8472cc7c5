/*
 * Runs carriers in a simulated level and compares where their platforms are with positions worked
 * out from path, speed and time. Tests place a carrier with text parameters, as a level file
 * would, and most activate it before running the clock, because the row stands still until then.
 * Most use the prefabs and definitions of the game; those about holds and invalid data bring their
 * own definition, so that its numbers are known.
 */
#include "world/mechanics/path_carrier_mechanic.h"

#include "engine/base/log.h"
#include "foundation/bodies/tracked_point.h"
#include "world/mechanics/mechanics_for_test.h"

namespace world {
namespace {

using namespace engine;

struct PathCarrierTest : MechanicsTest {
  static std::vector<GameObject*> SegmentsOf(const PathCarrierMechanic& lift) {
    std::vector<GameObject*> all;
    // Finds the platforms in use. The template and the spare copies are left out, which the counts
    // below depend on.
    for (const auto* segment : lift.GetObject().FindAllInChildren<CarrierSegment>())
      all.push_back(&segment->GetObject());
    return all;
  }
  static std::string Path(const std::string& points) { return R"({"points":[)" + points + "]}"; }

  // Four units long, so at most four platforms fit.
  const std::string straight = Path(R"({"x":0,"y":0},{"x":4,"y":0})");
};

TEST_F(PathCarrierTest, PlatformsFollowTheirPathAndCarryPassengers) {
  auto& lift =
      Place<PathCarrierMechanic>("lift", {.Position = {1, 0}, .Params = {{"path", straight}, {"segments", "2"}}});
  const auto segments = SegmentsOf(lift);
  ASSERT_EQ(segments.size(), 2u);
  // Two platforms on a length of 4 are 2 apart, and the path starts at the object's x of 1.
  EXPECT_EQ(PlaceOf(*segments[1]), Vec2(3, 0));
  Run(0.5f);
  EXPECT_EQ(PlaceOf(*segments[0]), Vec2(1, 0)) << "before the level starts";

  lift.Activate();
  Run(0.1f);
  auto& crate =
      Make(R"({"name": "crate", "Rigidbody": {}, "BoxCollider": {"size": [0.5, 0.5]}, "VelocityDriver": {}})");
  // Dropped just above the centre of the first platform, so that it lands and sets off the dip.
  crate.GetTransform().SetPosition(PlaceOf(*segments[0]) + Vec2(0, 0.4f));
  Run(1);
  EXPECT_NEAR(PlaceOf(*segments[0]).x, 1 + 0.7f * 1.2f - 0.1f, 0.05f) << "it dipped when the crate landed";
  EXPECT_NEAR(PlaceOf(crate).x, PlaceOf(*segments[0]).x, 0.15f);
  Run(1);
  EXPECT_LT(PlaceOf(*segments[0]).x, 3) << "the row has turned back";
  // The whole row moves by the same distance, so neither the dip nor a turn may change the
  // spacing.
  EXPECT_NEAR(PlaceOf(*segments[1]).x - PlaceOf(*segments[0]).x, 2, 0.001f);

  lift.Despawn();
}

TEST_F(PathCarrierTest, TurnsBackWhenItPressesSomebodyAgainstACeiling) {
  Make(R"({"name": "ceiling", "position": [0, 3], "BoxCollider": {}})");
  auto& lift = Place<PathCarrierMechanic>("lift", {.Params = {{"path", Path(R"({"x":0,"y":0},{"x":0,"y":3})")}}});
  lift.Activate();
  auto& rider =
      Make(R"({"name": "rider", "position": [0, 0.4], "Rigidbody": {}, "BoxCollider": {"size": [0.5, 0.5]}})");
  const GameObject& platform = *SegmentsOf(lift)[0];
  float highest = 0;
  // Four seconds in small steps, since the highest point is where the row turned and would be
  // missed by looking at the end alone.
  for (int i = 0; i < 40; ++i) {
    Run(0.1f);
    highest = std::max(highest, PlaceOf(platform).y);
    ASSERT_GT(PlaceOf(rider).y, PlaceOf(platform).y) << "it stays on top";
  }
  // The path goes on to 3, but the rider is caught between platform and ceiling well before that.
  EXPECT_NEAR(highest, 2, 0.15f);
  // It has really gone down again, and does not hang below the ceiling.
  EXPECT_LT(PlaceOf(platform).y, 1.5f);
  lift.Despawn();
}

TEST_F(PathCarrierTest, DipsUnderEachLandingButNotWhenTouchedFromBelow) {
  auto& lift = Place<PathCarrierMechanic>("lift", {.Params = {{"path", straight}}});
  lift.Activate();
  GameObject& platform = *SegmentsOf(lift)[0];
  int bumps = 0;
  platform.FindInChildren<app::AudioService>()->Events.PlayId.Subscribe(listener, [&bumps] { ++bumps; });
  // A trigger without gravity stays where the test puts it and does not push the platform.
  auto& visitor = Make(R"({"name": "visitor", "position": [9, 9], "Rigidbody": {"gravity": 0},
                           "BoxCollider": {"size": [0.5, 0.5], "trigger": true}})");
  ModelOf<foundation::TrackedPointSelection>(visitor);
  // The expected numbers are running totals. At 0.45 the visitor's centre is above the platform's
  // and counts; at -0.1 it is below, so the total stays at 2.
  for (const auto& [height, expected] : {std::pair(0.45f, 1), {0.45f, 2}, {-0.1f, 2}}) {
    visitor.GetTransform().SetPosition(PlaceOf(platform) + Vec2(0, height));
    Run(0.1f);
    visitor.GetTransform().SetPosition(Vec2(9, 9));
    // Longer than the hold of 0.1 seconds, so the next landing starts afresh.
    Run(0.5f);
    EXPECT_EQ(bumps, expected) << height;
  }
}

TEST_F(PathCarrierTest, FirefliesFlyThroughObstacles) {
  Make(R"({"name": "wall", "position": [1, 0], "BoxCollider": {}})");
  auto& swarm = Place<PathCarrierMechanic>("fireflies", {.Params = {{"path", straight}}});
  swarm.Activate();
  Run(3);
  // The wall stands at 1, across the path from 0 to 4, so 1.8 is behind it.
  EXPECT_NEAR(PlaceOf(*SegmentsOf(swarm)[0]).x, 1.8f, 0.05f);
  swarm.Despawn();
}

TEST_F(PathCarrierTest, ItsPathLimitsTheNumberOfPlatforms) {
  struct Case {
    std::string path, count, mode;
    std::size_t segments;
    bool isRound;
  };
  // The last point repeats the first, which closes the path and makes it a loop even in mode 0.
  const std::string square = Path(R"({"x":0,"y":0},{"x":1,"y":0},{"x":1,"y":1},{"x":0,"y":1},{"x":0,"y":0})");
  // The path allows 3 of 3 and 4 of 9. Half a unit still gets one platform, and a huge path with a
  // huge count stops at the fixed limit of 10.
  const Case cases[] = {{straight, "3", "0", 3, false},
                        {straight, "9", "0", 4, false},
                        {Path(R"({"x":0,"y":0},{"x":0.5,"y":0})"), "9", "0", 1, false},
                        {Path(R"({"x":0,"y":0},{"x":1e9,"y":0})"), "1000000", "0", 10, false},
                        {square, "2", "0", 2, true},
                        {straight, "1", "1", 1, true}};
  for (const Case& c : cases) {
    auto& lift = Place<PathCarrierMechanic>(
        "lift", {.Params = {{"path", c.path}, {"segments", c.count}, {"mode", c.mode}, {"offset", "-0.5"}}});
    const auto segments = SegmentsOf(lift);
    const auto name = fmt::format("case {}", &c - cases);
    EXPECT_EQ(segments.size(), c.segments) << name;
    // Half a second back from the start is the end of the loop, or a point on the way there.
    const float way = Assets::Find<PathCarrierDefinition>("level_parts/objects/lift")->Speed / 2;
    // The square is 4 long and its last side runs down from (0, 1) to (0, 0), so a little before
    // its end is a little above the origin.
    const Vec2 end = c.path == square ? Vec2(0, way) : Vec2(4 - way, 0);
    // On the other paths the row is reflected at the start instead, so this position does not
    // apply.
    if (c.isRound) EXPECT_EQ(PlaceOf(*segments[0]), end) << name;
  }
}

TEST_F(PathCarrierTest, ChangesInTheEditorApplyAtOnce) {
  auto& lift = Place<PathCarrierMechanic>("lift", {.Params = {{"path", straight}, {"segments", "4"}}});
  const auto all = SegmentsOf(lift);
  lift.FindParamDefinition("segments")->Text.Set("2");
  EXPECT_EQ(SegmentsOf(lift), (std::vector{all[0], all[1]}));
  lift.FindParamDefinition("segments")->Text.Set("3");
  // The third platform is the one hidden a moment ago, not a new copy.
  EXPECT_EQ(SegmentsOf(lift), (std::vector{all[0], all[1], all[2]})) << "used again";
  EXPECT_TRUE(lift.OccupiesCell({4, 0}));

  lift.FindParamDefinition("path")->Text.Set(Path(R"({"x":0.5,"y":0},{"x":0.5,"y":3})"));
  EXPECT_TRUE(lift.OccupiesCell({1, 3})) << "halves round up to the next cell";
  EXPECT_FALSE(lift.OccupiesCell({4, 0}));
  lift.Position.Set({5, 1});
  // The path starts half a unit to the right of the object, and the row follows when the object is
  // moved.
  EXPECT_EQ(PlaceOf(*SegmentsOf(lift)[0]), Vec2(5.5f, 1));
}

TEST_F(PathCarrierTest, FollowsItsCurveWhileHeldAndCatchesUp) {
  PathCarrierDefinition definition;
  definition.Speed = 1;
  // Rolls back at full speed for one second, which loses 1 unit.
  definition.SpeedCurve = Curve({{.time = 0, .value = -1}, {.time = 1, .value = -1}});
  // An offset of 2 seconds at speed 1 puts the platform at x = 2.
  auto& lift = Place(Instantiate(*Assets::Find<GameObject>("things/mechanics/lift")).Get<PathCarrierMechanic>(),
                     definition, {.Params = {{"path", straight}, {"offset", "2"}}});
  const GameObject& platform = *SegmentsOf(lift)[0];
  lift.Activate();
  auto& holder = GameObject::Create("holder");
  EXPECT_TRUE(lift.AddHold(holder));
  EXPECT_FALSE(lift.AddHold(holder));
  Run(1);
  // From 2 back to 1.
  EXPECT_NEAR(PlaceOf(platform).x, 1, 0.1f);
  Run(0.8f);
  // Of the lost unit 0.2 may remain, so it runs forwards for 0.8 seconds although it is still
  // held.
  EXPECT_NEAR(PlaceOf(platform).x, 1.8f, 0.1f);
  holder.Destroy();
  Run(1);
  EXPECT_NEAR(PlaceOf(platform).x, 2.8f, 0.2f) << "a destroyed holder holds nothing";
  EXPECT_FALSE(lift.RemoveHold(GameObject::Create("other")));
}

TEST_F(PathCarrierTest, ReportsAnInvalidDefinition) {
  const auto& prefab = *Assets::Find<GameObject>("things/mechanics/lift");
  const LogCapture log;
  app::WorldObjectDefinition plain;
  // The plain definition has no speed or path, so this logs one error, and activating the object
  // adds no more.
  Place(Instantiate(prefab).Get<PathCarrierMechanic>(), plain, {}).Activate();
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
  PathCarrierDefinition stuck;
  stuck.Speed = 0;
  auto& lift = Place(Instantiate(prefab).Get<PathCarrierMechanic>(), stuck, {});
  // The default curve is valid, so the one new error is about the speed.
  EXPECT_EQ(log.Count(LogLevel::Error), 2);
  EXPECT_TRUE(SegmentsOf(lift).empty());
}

TEST_F(PathCarrierTest, RejectsAHeldSpeedThatMovesForward) {
  PathCarrierDefinition definition;
  EXPECT_TRUE(definition.ValidateCurve()) << "the default";
  // Rises from -1 to 1.1 within a second: the area is 0.05, just above the limit.
  definition.SpeedCurve = Curve::Linear(0, -1, 1, 1.1f);
  EXPECT_FALSE(definition.ValidateCurve());
  definition.SpeedCurve = {};
  // An empty curve makes no progress either, and 0 is still allowed.
  EXPECT_TRUE(definition.ValidateCurve());
}

}  // namespace
}  // namespace world
