/*
 * Sets off a bomb at the origin among blocks or recording targets and checks what was broken, hit
 * and pushed. Each explosion uses a new bomb, while the records of hits and pushes last for the
 * whole test unless cleared.
 */
#include "world/mechanics/blast.h"

#include "foundation/bodies/tracked_point.h"
#include "world/mechanics/mechanics_for_test.h"

namespace world {
namespace {

using namespace engine;

struct BlastTest : MechanicsTest {
  // Records what happens to an object at a position.
  GameObject& AddTarget(const std::string& name, Vec2 at, const std::string& more = "") {
    auto& target = Make(fmt::format(R"({{"name": "{}", "position": [{}, {}], "CircleCollider": {{"radius": 0.1}}{}}})",
                                    name, at.x, at.y, more));
    ModelOf<HitReceiverModel>(target)->Hits.Subscribe(listener, [this, name](const HitRecord& hit) {
      hits += name + " ";
      EXPECT_EQ(hit.Kind, HitKind::Blast);
    });
    ModelOf<foundation::PointCommandModel>(target)->Command.Subscribe(listener,
                                                                      [this, name](Vec2 push) { pushes[name] = push; });
    return target;
  }
  void Explode(BlastSettings settings) {
    Property<bool> trigger;
    auto& blast = Make(R"({"name": "bomb", "Blast": {}})").Get<Blast>();
    int exploded = 0;
    blast.Exploded.Subscribe(listener, [&] { ++exploded; });
    blast.Setup(settings, trigger);
    // Setup alone must not set it off while the trigger is still false.
    EXPECT_EQ(exploded, 0);
    trigger.Set(true);
    EXPECT_EQ(exploded, 1);
  }

  std::string hits;
  std::map<std::string, Vec2> pushes;
};

TEST_F(BlastTest, BreaksBlocksOnlyAlongItsAxes) {
  for (const int x : {-2, -1, 0, 1, 2, 3}) {
    for (const int y : {-1, 0, 1}) AddBlock({x, y});
  }
  Explode({.Radius = 2, .PushCurve = {}});
  std::string standing;
  for (const auto& [cell, block] : blocks) {
    if (Stands(*block)) standing += fmt::format("{},{} ", cell.first, cell.second);
  }
  // Blocks are one cell wide, so the one at 2,0 begins at 1.5 and breaks, while 3,0 begins at 2.5,
  // beyond the radius. Diagonal neighbours lie on neither axis. The map sorts by x and then y,
  // which fixes the order of this text.
  EXPECT_EQ(standing, "-2,-1 -2,1 -1,-1 -1,1 1,-1 1,1 2,-1 2,1 3,-1 3,0 3,1 ");
}

TEST_F(BlastTest, HitsWithinItsRadiusOnceAndPushesAsFarAsItsCurveReaches) {
  // The second collider leads to the same receiver, so a single entry in the hits shows that it
  // was hit once.
  AddTarget("near", {1, 0}, R"(, "BoxCollider": {"size": [0.2, 0.2]})");
  AddTarget("far", {0, 4});
  AddTarget("away", {0, 6});
  Explode({.Radius = 2, .PushCurve = Curve::Linear(0, 5, 5, 0)});
  EXPECT_EQ(hits, "near ");
  EXPECT_EQ(pushes.size(), 2u);
  // The edge is at 0.9, where the curve from 5 down to 0 gives 4.1, times an offset of 1. The far
  // target has its edge at 3.9, which gives 1.1. The last one begins at 5.9, past the end of the
  // curve.
  EXPECT_NEAR(pushes["near"].x, 4.1f, 0.01f) << "by the distance of its edge";
  EXPECT_NEAR(pushes["far"].y, 4 * 1.1f, 0.01f) << "scaled by the distance of its centre";

  pushes.clear();
  Explode({.Radius = 2, .PushCurve = {}});
  EXPECT_TRUE(pushes.empty());
}

}  // namespace
}  // namespace world
