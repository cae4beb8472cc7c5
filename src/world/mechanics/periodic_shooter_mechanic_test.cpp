/*
 * Places a cannon from a map of parameters, lets game time run and looks at which shots are in
 * flight. Its own `delay`, `period` and flip set when and where it fires, and a hit of either
 * kind, a blast or a body running into it, must hold its fire.
 */
#include "world/mechanics/periodic_shooter_mechanic.h"

#include "app/pools/pool_runner.h"
#include "engine/graphics/sprite_renderer.h"
#include "world/mechanics/mechanics_for_test.h"

namespace world {
namespace {

using namespace engine;

struct PeriodicShooterTest : MechanicsTest {
  PeriodicShooterMechanic& AddCannon(std::map<std::string, std::optional<std::string>> params, bool isFlipped = false) {
    return Place<PeriodicShooterMechanic>("cannon",
                                          {.Position = {2, 1}, .FlipX = isFlipped, .Params = std::move(params)});
  }
  // The runner keeps its projectiles as children, flying or not, so the pooled state has to tell
  // them apart.
  static std::vector<Projectile*> Shots() {
    std::vector<Projectile*> flying;
    for (auto* shot : Assets::Find<app::PoolSettings>("things/mechanics/cannon_shots")
                          ->GetRunner()
                          .GetObject()
                          .FindAllInChildren<Projectile>()) {
      if (shot->State() == app::PooledObjectState::Spawned) flying.push_back(shot);
    }
    return flying;
  }
};

TEST_F(PeriodicShooterTest, FiresPeriodicallyFromItsMuzzle) {
  auto& cannon = AddCannon({{"period", "2"}, {"delay", "0.5"}});
  Run(3);
  EXPECT_TRUE(Shots().empty()) << "before the level starts";
  cannon.Activate();
  // With a delay of 0.5 and a period of 2 the first shot falls between 0.9 and 1.1 seconds after
  // activation, and the second between 2.9 and 3.1.
  Run(0.9f);
  EXPECT_TRUE(Shots().empty());
  Run(0.2f);
  ASSERT_EQ(Shots().size(), 1u);
  EXPECT_EQ(Shots()[0]->Get<Rigidbody>().Velocity(), Vec2(4.5f, 0));
  EXPECT_NEAR(PlaceOf(Shots()[0]->GetObject()).y, 1.1f, 0.001f);
  Run(1.8f);
  EXPECT_EQ(Shots().size(), 1u);
  Run(0.2f);
  EXPECT_EQ(Shots().size(), 2u);
  // No time runs after this, so the shots must vanish as part of disabling the object.
  cannon.GetObject().SetActive(false);
  EXPECT_TRUE(Shots().empty());
}

TEST_F(PeriodicShooterTest, ShootsInItsDirection) {
  AddCannon({{"period", "1"}}, true).Activate();
  Run(1.2f);
  ASSERT_EQ(Shots().size(), 1u);
  EXPECT_EQ(Shots()[0]->Get<Rigidbody>().Velocity(), Vec2(-4.5f, 0));
  const float place = PlaceOf(Shots()[0]->GetObject()).x;
  EXPECT_LT(place, 2);
  EXPECT_GT(Shots()[0]->GetObject().FindInChildren<SpriteRenderer>()->Bounds().Centre().x, place) << "its tail";
}

TEST_F(PeriodicShooterTest, StopsForGoodWhenDestroyed) {
  auto& cannon = AddCannon({{"period", "1"}});
  cannon.Activate();
  Run(0.5f);
  ModelOf<HitReceiverModel>(cannon.GetObject())->Hits.Execute({HitKind::Blast});
  Run(3);
  EXPECT_TRUE(Shots().empty());
}

TEST_F(PeriodicShooterTest, PausesForASecondWhenSomebodyRunsIntoIt) {
  AddCannon({{"period", "1"}}).Activate();
  // Without gravity it keeps to the cannon's row; at speed 8 it covers the two units in at most a
  // quarter of a second, before the first shot.
  auto& mole = Make(R"({"name": "mole", "position": [0, 1], "Rigidbody": {"gravity": 0}, "BoxCollider": {}})");
  const auto status = ModelOf<HitReceiverModel>(mole);
  Run(0.5f);
  mole.Get<Rigidbody>().SetVelocity({8, 0});
  Run(0.9f);
  EXPECT_TRUE(Shots().empty());
  Run(1.4f);
  EXPECT_EQ(Shots().size(), 1u);
  EXPECT_FALSE(status->IsDepleted.Value()) << "it does not hurt";
}

}  // namespace
}  // namespace world
