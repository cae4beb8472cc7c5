/*
 * Runs heavy objects through the physics of a small stage and checks where they come to rest and
 * what they report. The fixture lays a floor and collects the reports from the hub, and each test
 * then places blocks and objects, activates them, lets time run and compares positions. Activation
 * matters: until then the objects are held. Blocks are dug away by executing their `Act` command.
 */
#include "world/mechanics/physical_mechanic.h"

#include "foundation/bodies/tracked_point.h"
#include "world/bodies/body_type_switch.h"
#include "world/mechanics/mechanics_for_test.h"

namespace world {
namespace {

using namespace engine;
using foundation::BlockKind;
using foundation::ImpactReport;
using foundation::MotionReport;
using foundation::PlacementReport;

// The floor's top is at -4 + 0.5 = -3.5, so an object one unit high comes to rest with its centre
// near -3. Many of the expected heights below follow from that.
struct PhysicalMechanicTest : MechanicsTest {
  PhysicalMechanicTest() {
    Make(R"({"name": "floor", "position": [0, -4], "BoxCollider": {"size": [40, 1]}})");
    hub.Receive<MotionReport>().Subscribe(listener, [this](const MotionReport* r) { gaveWay.push_back(r->Position); });
    hub.Receive<ImpactReport>().Subscribe(listener, [this](const ImpactReport* r) { heights.push_back(r->Value); });
    hub.Receive<PlacementReport>().Subscribe(listener,
                                             [this](const PlacementReport* r) { blasts.push_back(r->Position); });
  }

  std::vector<Vec2> gaveWay, blasts;
  std::vector<float> heights;
};

TEST_F(PhysicalMechanicTest, ABoulderBreaksThroughWhenTheCellBelowIsCleared) {
  CellBlockModel& around = AddBlock({0, 0});
  CellBlockModel& below = AddBlock({0, -1});
  auto& boulder = Place<SupportBlock>("boulder", {.Position = {0, 0}});
  // The boulder's view has added a pending hit to this cell, which blocks a strike; the count must
  // be back at 0 once the cell breaks.
  EXPECT_FALSE(around.Strike.CanExecute().Value()) << "the ground below the stone cannot be dug";
  boulder.Activate();
  Run(1);
  EXPECT_NEAR(PlaceOf(boulder.GetObject()).y, 0, 0.001f);

  below.Act.Execute();
  // The view waits 0.1 seconds and then shakes, which puts the break between 0.5 and 0.8 seconds
  // after the dig.
  Run(0.5f);
  EXPECT_TRUE(Stands(around)) << "it only trembles";
  Run(0.3f);
  EXPECT_FALSE(Stands(around));
  EXPECT_EQ(around.PendingHits.Value(), 0);
  EXPECT_EQ(gaveWay, std::vector{Vec2(0, 0)});
  Run(2);
  EXPECT_NEAR(PlaceOf(boulder.GetObject()).y, -3.05f, 0.05f);
  ASSERT_EQ(heights.size(), 1u);
  // The reported height is the length of the drop, from 0 to about -3.
  EXPECT_NEAR(heights[0], 3, 0.2f);
}

TEST_F(PhysicalMechanicTest, ABoulderRestsUntilTheLevelStartsAndInHardGround) {
  struct Case {
    const char* name;
    BlockKind ground;
    bool isActive, losesGround, falls, isKept = false;
  };
  // In each case the cell below is dug out. `losesGround` also clears the boulder's own cell,
  // which frees it without any shaking, and `isKept` marks that cell as carrying something.
  const Case cases[] = {{"before the level", BlockKind::Earth, false, true, false},
                        {"its own cell goes", BlockKind::Earth, true, true, true},
                        {"stone around it", BlockKind::Stone, true, false, false},
                        {"earth around it", BlockKind::Earth, true, false, true},
                        {"a lever on that", BlockKind::Earth, true, false, false, true}};
  for (const Case& c : cases) {
    // The index in the array gives x = 0, 2, 4, 6 and 8, so a free column lies between neighbours.
    // It needs `c` to be a reference into `cases`.
    const int x = 2 * static_cast<int>(&c - cases);
    CellBlockModel& around = AddBlock({x, 0}, c.ground);
    CellBlockModel& below = AddBlock({x, -1});
    auto& boulder = Place<SupportBlock>("boulder", {.Position = Vec2(Vec2Int(x, 0))});
    around.IsKept.Set(c.isKept);
    if (c.isActive) boulder.Activate();
    below.Act.Execute();
    if (c.losesGround) around.Act.Execute();
    Run(2);
    EXPECT_EQ(PlaceOf(boulder.GetObject()).y < -1, c.falls) << c.name;
  }
}

TEST_F(PhysicalMechanicTest, ABoulderDetectsOtherSupport) {
  AddBlock({0, -1});
  Place<RollingBody>("crate", {.Position = {2, -1}});
  // A block of the level at x = 0 does not count as other support, the crate at x = 2 does, and at
  // x = 4 there is nothing.
  for (const auto& [x, isHeld] : {std::pair(0, false), {2, true}, {4, false}}) {
    auto& boulder = Place<SupportBlock>("boulder", {.Position = Vec2(Vec2Int(x, 0))});
    Run();
    EXPECT_EQ(boulder.Get<SupportBlockView>().HasGround(), isHeld) << x;
  }
}

TEST_F(PhysicalMechanicTest, KegsExplodeOneAfterAnotherAndClearTheirCells) {
  for (const int x : {0, 1, 2, 3}) AddBlock({x, 0});
  CellBlockModel& stone = AddBlock({0, 1}, BlockKind::Stone);
  CellBlockModel& bedrock = AddBlock({1, 1}, BlockKind::Bedrock);
  auto& first = Place<SupportBlock>("keg", {.Position = {0, 0}});
  auto& second = Place<SupportBlock>("keg", {.Position = {1, 0}});
  first.Activate();
  second.Activate();
  Run();

  // One hit is enough for a keg, and its blast is reported within this call, before any time runs.
  ModelOf<HitReceiverModel>(first.GetObject())->Hits.Execute({HitKind::Projectile});
  EXPECT_EQ(blasts, std::vector{Vec2(0, 0)});
  EXPECT_FALSE(Stands(stone));
  Run(0.4f);
  EXPECT_EQ(blasts.size(), 2u);
  // This cell is two away from the first keg but next to the second, so its loss shows that the
  // second blast cleared cells as well. The cell at 3 is two away from the second.
  EXPECT_FALSE(Stands(*blocks[{2, 0}]));
  EXPECT_TRUE(Stands(*blocks[{3, 0}])) << "out of reach";
  EXPECT_TRUE(Stands(bedrock));
  EXPECT_FALSE(first.Get<Rigidbody>().IsSimulated());
}

TEST_F(PhysicalMechanicTest, AKegThatFallsFarExplodes) {
  AddBlock({0, 0});
  AddBlock({0, -1});
  Place<SupportBlock>("keg", {.Position = {0, 0}}).Activate();
  Run(0.5f);
  blocks[{0, -1}]->Act.Execute();
  Run(3);
  ASSERT_EQ(blasts.size(), 1u);
  // It goes off where it lands, near the floor, not where it was released.
  EXPECT_NEAR(blasts[0].y, -3.1f, 0.2f);
}

TEST_F(PhysicalMechanicTest, ACartIsHeldUntilTheLevelStartsThenRollsAudibly) {
  // The slope falls to the right, so a free cart gains x.
  Make(R"({"name": "slope", "position": [0, -2.5], "rotation": -15, "BoxCollider": {"size": [12, 0.2]}})");
  CellBlockModel& ground = AddBlock({-2, 0});
  auto& cart = Place<RollingBody>("cart", {.Position = {-2, 0}});
  EXPECT_FALSE(Stands(ground)) << "the ground makes room for it";
  std::vector<bool> rolling;
  cart.GetObject().FindInChildren<app::AudioService>()->Events.SwitchId.Subscribe(listener,
                                                                                  [&](app::SoundId id, bool isOn) {
                                                                                    if (id == app::SoundId::Rolling)
                                                                                      rolling.push_back(isOn);
                                                                                  });
  Run(1);
  // The comparison is exact because a kinematic body does not sink or slide at all.
  EXPECT_EQ(PlaceOf(cart.GetObject()), Vec2(-2, 0));
  EXPECT_TRUE(rolling.empty());

  cart.Activate();
  Run(2.5f);
  EXPECT_GT(PlaceOf(cart.GetObject()).x, 0);
  ASSERT_FALSE(rolling.empty());
  EXPECT_TRUE(rolling[0]);
}

TEST_F(PhysicalMechanicTest, ACrateLiesStillUntilItsGroundDisappears) {
  CellBlockModel& ground = AddBlock({0, -1});
  auto& crate = Place<RollingBody>("crate", {.Position = {0.3f, 0}});
  crate.Activate();
  Run(0.5f);
  // A shove sideways must not carry it off its block, as the position afterwards shows.
  crate.Get<Rigidbody>().SetVelocity({4, 0});
  Run(1);
  EXPECT_NEAR(PlaceOf(crate.GetObject()).x, 0.3f, 0.02f);
  ground.Act.Execute();
  Run(2);
  EXPECT_NEAR(PlaceOf(crate.GetObject()).y, -3, 0.1f);
}

TEST_F(PhysicalMechanicTest, AHangingCrateFallsWhenHitAndThenStays) {
  CellBlockModel& ground = AddBlock({0, -1});
  auto& thing = Place<RollingBody>("hanging_crate", {.Position = {5, 5}});
  Run(0.1f);
  thing.Position.Set({0, 3});  // in an editor
  Run(1);
  // The moving body is on a child of the placed object. Held as a `Ref`, it can still be asked at
  // the end whether it has been destroyed.
  const Ref crate = thing.GetObject().FindInChildren<BodyTypeSwitch>()->GetObject();
  EXPECT_EQ(PlaceOf(*crate), Vec2(0, 3));
  thing.Activate();
  Run(2);
  // Activation alone does not drop it; the command below does.
  EXPECT_NEAR(PlaceOf(*crate).y, 3, 0.05f);

  ModelOf<foundation::PointCommandModel>(*crate)->Command.Execute({0, 4});
  Run(3);
  // It has landed on the block at -1, whose top is near -0.5, and has become kinematic there.
  EXPECT_NEAR(PlaceOf(*crate).y, -0.05f, 0.05f);
  EXPECT_EQ(crate->Get<Rigidbody>().Type(), BodyType::Kinematic);

  ground.Act.Execute();
  Run(0.1f);
  EXPECT_FALSE(crate) << "it is a part of the ground";
}

TEST_F(PhysicalMechanicTest, ACartThatHasFallenOverStandsUpAgain) {
  for (const char* name : {"cart", "powder_cart"}) {
    // Lying on either side and almost upside down. `StandUp` gives no more torque below 25
    // degrees, so the last part of the way to within 5 is left to the weight on the wheels.
    for (const float angle : {90.f, -120.f, 179.f}) {
      auto& cart = Place<RollingBody>(name, {.Position = {0, -2}});
      cart.Activate();
      cart.GetTransform().SetRotation(angle);
      Run(4);
      EXPECT_NEAR(std::remainder(cart.GetTransform().Rotation(), 360.f), 0, 5) << name << " at " << angle;
      EXPECT_NEAR(PlaceOf(cart.GetObject()).y, -3, 0.1f);
      cart.Despawn();
      // Lets the removal take effect before the next cart is put in the same place.
      Run();
    }
  }
}

TEST_F(PhysicalMechanicTest, HeavyObjectsHitWithTheHeightOfTheirFall) {
  for (const char* name : {"boulder", "keg", "crate", "cart", "powder_cart", "trolley", "rolling_barrel", "log"}) {
    for (const float depth : {0.5f, 1.f, 1.5f}) {
      auto& target = Make(R"({"name": "target", "position": [0, -3.05], "Rigidbody": {"constraints": 7},
                              "BoxCollider": {"size": [0.6, 0.9]}})");
      float hardest = 0;
      ModelOf<HitReceiverModel>(target)->Hits.Subscribe(target, [&hardest](const HitRecord& hit) {
        // A landing may strike more than once, so the hardest stomp counts.
        if (hit.Kind == HitKind::Stomp) hardest = std::max(hardest, hit.Amount);
      });
      // The target's top is at -3.05 + 0.45 = -2.6, and so is the underside of an object one unit
      // high at -2.1. Adding `depth` therefore makes it the free fall: at 1 the object starts at
      // -1.1.
      const Vec2 place(0, -2.1f + depth);
      // `name` is a plain pointer, and the `std::string` makes this compare the text. The cast
      // gives both branches the type of the common base.
      auto& thing = name == std::string("boulder") || name == std::string("keg")
                        ? static_cast<PhysicalMechanic&>(Place<SupportBlock>(name, {.Position = place}))
                        : Place<RollingBody>(name, {.Position = place});
      thing.Activate();
      Run(1);
      EXPECT_NEAR(hardest, depth, 0.25f) << name;
      thing.Despawn();
      target.Destroy();
      Run();
    }
  }
}

TEST_F(PhysicalMechanicTest, ACartDoesNotHangOnAnEdge) {
  Make(R"({"name": "plank", "position": [1, 0.4], "rotation": -18,
           "BoxCollider": {"size": [2.9, 0.16], "friction": 0.6}})");
  // It comes down on the raised left part of the plank, and has to reach the floor from there. The
  // righting torque must let go of it when it tips over an end.
  auto& cart = Place<RollingBody>("cart", {.Position = {0, 2}});
  cart.Activate();
  Run(6);
  EXPECT_NEAR(PlaceOf(cart.GetObject()).y, -3, 0.1f);
}

TEST_F(PhysicalMechanicTest, ACartPushedAgainstAWallStaysOnItsWheels) {
  Make(R"({"name": "wall", "position": [2.25, -3], "BoxCollider": {}})");
  auto& pusher = Make(R"({
    "name": "pusher", "position": [-1.1, -3.05],
    "Rigidbody": {"constraints": 4}, "BoxCollider": {"size": [0.6, 0.86], "friction": 0}
  })");
  auto& cart = Place<RollingBody>("cart", {.Position = {0, -3}});
  cart.Activate();
  for (int i = 0; i < 100; ++i) {
    // Set anew on each step, because the contact with the cart would use up the speed; this keeps
    // up the pressure against the wall.
    pusher.Get<Rigidbody>().SetVelocity({4, 0});
    Run(Stage::FixedStep);
  }
  EXPECT_NEAR(PlaceOf(cart.GetObject()).x, 1.05f, 0.05f);
  // Not reduced to one turn, so a cart that had rolled right over would fail as well.
  EXPECT_NEAR(cart.GetTransform().Rotation(), 0, 1);
}

TEST_F(PhysicalMechanicTest, NothingRoundBalancesOnSomethingRound) {
  for (const char* name : {"rolling_barrel", "boulder"}) {
    std::vector<PhysicalMechanic*> tower;
    // All share one x, so each stands exactly on the one below and `OnContactEnter` has to break
    // the tie.
    for (const float y : {-3.f, -2.f, -1.f}) {
      tower.push_back(name == std::string("boulder")
                          ? static_cast<PhysicalMechanic*>(&Place<SupportBlock>(name, {.Position = {0, y}}))
                          : &Place<RollingBody>(name, {.Position = {0, y}}));
      tower.back()->Activate();
    }
    Run(3);
    for (auto* mechanic : tower) {
      // Height alone decides: above -2.9 it would still be resting on another one.
      EXPECT_LT(PlaceOf(mechanic->GetObject()).y, -2.9f) << name;
      mechanic->Despawn();
    }
    Run();
  }
}

TEST_F(PhysicalMechanicTest, ATrolleyDrivesItsRiderToAWallAndBackAndReturnsAlone) {
  Make(R"({"name": "wall", "position": [3.2, -3], "BoxCollider": {}})");
  auto& trolley = Place<RollingBody>("trolley", {.Position = {0, -3}});
  const auto place = [&trolley] { return PlaceOf(trolley.GetObject()).x; };
  trolley.Activate();
  Run(1);
  EXPECT_NEAR(place(), 0, 0.05f);

  auto& rider = Make(R"({"name": "rider", "position": [0, -2.3], "VelocityDriver": {},
                         "Rigidbody": {"constraints": 4}, "BoxCollider": {"size": [0.5, 0.5]}})");
  Run(2);
  // It stops 1.2 short of the wall's centre, the same distance it keeps from the stone in the next
  // test.
  EXPECT_NEAR(place(), 2, 0.1f);
  EXPECT_NEAR(PlaceOf(rider).x, 2, 0.4f);
  Run(3.5f);
  // With the rider still on board it does not stop at its starting point but goes on past it.
  EXPECT_LT(place(), -0.5f);

  rider.Destroy();
  Run(6);
  // Once the rider has gone it finds its way back to where it was placed.
  EXPECT_NEAR(place(), 0, 0.1f);
}

TEST_F(PhysicalMechanicTest, ATrolleyReturnsOnceTheWayIsClear) {
  auto& trolley = Place<RollingBody>("trolley", {.Position = {0, -3}});
  trolley.Activate();
  // Moved after activation, so its home stays at 0 and the stone at 2 lies in its way.
  trolley.GetTransform().SetPosition(Vec2(4, -3));
  auto& stone = Make(R"({"name": "stone", "position": [2, -3], "BoxCollider": {}})");
  std::vector<bool> rolling;
  trolley.GetObject().FindInChildren<app::AudioService>()->Events.SwitchId.Subscribe(
      listener, [&](app::SoundId, bool isOn) { rolling.push_back(isOn); });
  Run(5);
  const auto heard = rolling.size();
  Run(10);
  // A trolley that kept pushing with turning wheels would switch the sound on and off during these
  // ten seconds.
  EXPECT_EQ(rolling.size(), heard) << "it does not roll on the spot";
  EXPECT_NEAR(PlaceOf(trolley.GetObject()).x, 3.2f, 0.1f);
  stone.Destroy();
  Run(8);
  EXPECT_NEAR(PlaceOf(trolley.GetObject()).x, 0, 0.1f);
}

TEST_F(PhysicalMechanicTest, ABoulderComesToRestAfterAPush) {
  auto& boulder = Place<SupportBlock>("boulder", {.Position = {0, -3}});
  boulder.Activate();
  Run(0.5f);
  boulder.Get<Rigidbody>().SetVelocity({0.5f, 0});
  Run(5);
  const float place = PlaceOf(boulder.GetObject()).x;
  // The resistance must not stop it dead: it rolls on for a while, and only then has to lie still.
  EXPECT_GT(place, 0.3f);
  Run(2);
  EXPECT_NEAR(PlaceOf(boulder.GetObject()).x, place, 0.01f);
}

}  // namespace
}  // namespace world
