/*
 * Fires pooled shots along the x axis at speed 5 and follows them through touch, burst and return
 * to the pool. The fixture builds the prefab and the pool settings, and Fire spawns a shot at the
 * origin. The timing of the runs relies on that speed, the sizes of the colliders and the default
 * burst of 0.1 s.
 */
#include "world/hits/projectile.h"

#include "app/pools/pool_runner.h"
#include "engine/base/log.h"
#include "world/bodies/bodies_for_test.h"
#include "world/hits/hit_kind_filter.h"
#include "world/hits/hit_receiver.h"

namespace world {
namespace {

using namespace engine;

struct ProjectileTest : BodiesTest {
  ProjectileTest() {
    // The shelf is inactive, which keeps the prefab itself out of the scene.
    auto& shelf = Make(R"({"name": "shelf", "active": false, "children": [{
        "name": "shot", "Projectile": {"angleOffset": 90}, "Rigidbody": {"gravity": 0},
        "BoxCollider": {"trigger": true, "size": [0.2, 0.2]}, "children": [{"name": "look", "Animator": {}}]}]})");
    settings.Entries = {{shelf.Child(0).Get<Projectile>(), 1}};
  }
  Projectile& Fire(int kind) {
    Projectile& shot = settings.GetRunner().GetPool<Projectile>().Spawn();
    shot.GetTransform().SetPosition(Vec2());
    shot.Launch(kind, {5, 0});
    return shot;
  }

  app::PoolSettings settings;
};

TEST_F(ProjectileTest, FliesToTheFirstObjectThatStopsItsKind) {
  Make(R"({"name": "place", "position": [0.5, 0], "StateZone": {}, "BoxCollider": {"trigger": true}})");
  // Mask 2 stops kind 1 only, so the first shot, of kind 0, flies on to the wall.
  auto& curtain = Make(R"({"name": "curtain", "position": [1, 0], "BoxCollider": {"size": [0.2, 1]},
                           "HitKindFilterSource": {"mask": 2}})");
  auto& wall = Make(R"({"name": "wall", "position": [2, 0], "BoxCollider": {"size": [0.2, 1]}})");
  std::string hits;
  for (auto* target : {&curtain, &wall}) {
    ModelOf<HitReceiverModel>(*target)->Hits.Subscribe(
        listener, [&hits, target](const HitRecord& hit) { hits += target->Name() + ToText(hit.Kind) + " "; });
  }

  Projectile& shot = Fire(0);
  int finished = 0;
  shot.Finished.Take(1).Subscribe(listener, [&](Projectile* which) { finished += which == &shot ? 1 : 0; });
  EXPECT_EQ(shot.GetTransform().Rotation(), 0) << "its picture faces right";
  auto& animator = shot.GetObject().Child(0).Get<Animator>();
  // The shot touches the wall with its centre at 1.8, after 0.36 s, and bursts until about 0.46 s:
  // still bursting here, finished after the next 0.12 s.
  Run(0.42f);
  EXPECT_EQ(hits, "wallprojectile ");
  EXPECT_TRUE(animator.GetBool(Projectile::HitParameter));
  EXPECT_EQ(finished, 0) << "it bursts first";
  Run(0.12f);
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(shot.State(), app::PooledObjectState::Idle);

  // The pool hands out the same shot again, so what the burst changed must have been undone.
  ASSERT_EQ(&Fire(1), &shot);
  EXPECT_TRUE(animator.GetObject().IsActive());
  EXPECT_FALSE(animator.GetBool(Projectile::HitParameter)) << "as new";
  Run(0.3f);
  EXPECT_EQ(hits, "wallprojectile curtainprojectile ");
}

TEST_F(ProjectileTest, AnUnknownKindIsLoggedAndRejected) {
  HitKindFilter filter;
  // Even with all bits set kind 2 is rejected, since its own bit is 0.
  filter.Mask = 255;
  const LogCapture log;
  EXPECT_TRUE(filter.Accepts(0));
  EXPECT_FALSE(filter.Accepts(2));
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

}  // namespace
}  // namespace world
