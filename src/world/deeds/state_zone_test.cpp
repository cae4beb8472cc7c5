/*
 * Moves a kinematic visitor with two colliders through trigger zones and checks what the zone, its
 * command and the visitor's registry report. Zones that the registry gains or loses are written to
 * the diary as "+name" and "-name"; Take reads and empties it, so a check sees only what happened
 * since the last one. The registry tests share the fixture, but insert their zones by hand instead
 * of by contact.
 */
#include "world/deeds/state_zone.h"

#include <gmock/gmock.h>

#include "engine/assets/ref_type.h"
#include "engine/data/json.h"
#include "engine/objects/stage.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "world/deeds/priority_registry.h"

namespace world {
namespace {

using namespace engine;

struct StateZoneTest : testing::Test {
  // The collider gets its size before the zone is added, because the zone takes its initial area
  // from it. Left at the origin, the box reaches from -1 to 1 on both axes.
  StateZone& MakeZone(const char* name, int priority = 2) {
    auto& object = GameObject::Create(name);
    auto& box = object.Add<BoxCollider>();
    box.SetTrigger(true);
    box.SetSize({2, 2});
    auto& zone = object.Add<StateZone>();
    zone.Priority = priority;
    return zone;
  }
  // The character has a body and feet.
  GameObject& MakeVisitor(Vec2 at) {
    auto& object = GameObject::Create("visitor");
    object.GetTransform().SetPosition(at);
    object.Add<Rigidbody>().SetType(BodyType::Kinematic);
    object.Add<BoxCollider>();
    object.Add<CircleCollider>().SetOffset({2, 0});
    registry = foundation::ZerrelExtensions::FromSingle<PriorityRegistry>(object);
    registry->Zones().Added().Subscribe(*registry, [this](int, const Ref<StateZone>& z) { diary += "+" + z->Name(); });
    registry->Zones().Removed().Subscribe(*registry,
                                          [this](int, const Ref<StateZone>& z) { diary += "-" + z->Name(); });
    return object;
  }
  void MoveTo(GameObject& object, float x) {
    object.GetTransform().SetPosition(Vec2{x, 0});
    stage.Step(Stage::FixedStep);
  }
  std::string Take() { return std::exchange(diary, {}); }

  std::string diary;  // zones still report while the stage ends
  Stage stage;
  std::shared_ptr<PriorityRegistry> registry;
};

TEST_F(StateZoneTest, AVisitorWithSeveralCollidersEntersAndLeavesOnce) {
  auto& zone = MakeZone("lever");
  auto& visitor = MakeVisitor({-9, 0});
  int exits = 0, foreignExits = 0;
  Owner listener;
  zone.ObserveExit().Subscribe(listener, [&] { ++exits; });
  // This registry never visits the zone, so a stream limited to it has to stay silent.
  zone.ObserveExit(std::make_shared<PriorityRegistry>()).Subscribe(listener, [&] { ++foreignExits; });
  zone.Enabled.Set(true);

  // The feet lie 2 to the right of the body. At -3 they are at -1, on the edge of the zone; at -1
  // both parts touch it; at 1 the feet are at 3 and only the body is still inside. The exit comes
  // with the last collider, at 5.
  MoveTo(visitor, -3);
  EXPECT_EQ(Take(), "+lever") << "the feet";
  MoveTo(visitor, -1);
  MoveTo(visitor, 1);
  EXPECT_EQ(Take(), "");
  EXPECT_EQ(exits, 0);
  MoveTo(visitor, 5);
  EXPECT_EQ(Take(), "-lever");
  EXPECT_EQ(exits, 1);
  EXPECT_EQ(foreignExits, 0);
}

TEST_F(StateZoneTest, DisablingItNotifiesItsVisitors) {
  auto& zone = MakeZone("lever");
  int exits = 0;
  Owner listener;
  zone.ObserveExit().Subscribe(listener, [&] { ++exits; });
  MakeVisitor({0, 0});
  stage.Step(Stage::FixedStep);
  EXPECT_EQ(Take(), "");
  EXPECT_FALSE(zone.Command.Execute());
  // The visitor already stands in the zone, so enabling is enough to add it, without a new
  // contact. Disabling removes it again, but is no exit, as the visitor has not moved.
  zone.Enabled.Set(true);
  EXPECT_EQ(Take(), "+lever");
  EXPECT_TRUE(zone.Command.Execute());
  zone.Enabled.Set(false);
  EXPECT_EQ(Take(), "-lever");
  EXPECT_EQ(exits, 0);
}

TEST_F(StateZoneTest, VisitorsForgetADestroyedZone) {
  auto& lever = MakeZone("lever");
  auto& gate = MakeZone("gate", 1);
  lever.Enabled.Set(true);
  gate.Enabled.Set(true);
  auto& visitor = MakeVisitor({0, 0});
  stage.Step(Stage::FixedStep);
  EXPECT_EQ(Take(), "+lever+gate");
  lever.GetObject().Destroy();
  stage.Step(Stage::FixedStep);
  EXPECT_EQ(Take(), "-lever");
  EXPECT_EQ(registry->FindFirst().Get(), &gate);

  bool hasLeft = false;
  Owner listener;
  gate.ObserveExit().Subscribe(listener, [&] { hasLeft = true; });
  visitor.Destroy();
  stage.Step(Stage::FixedStep);
  EXPECT_TRUE(hasLeft);
}

TEST_F(StateZoneTest, HasTheAreaOfItsCollider) {
  auto& zone = MakeZone("lever");
  auto& box = zone.Get<BoxCollider>();
  EXPECT_EQ(zone.Area.Value(), (Rect{-1, -1, 2, 2}));
  // The box is centred on the area, at 0 + 4 / 2 = 2 and 1 + 2 / 2 = 2, and is 0.04 smaller in
  // width and height: 4 - 0.04 = 3.96.
  zone.Area.Set({0, 1, 4, 2});
  EXPECT_EQ(box.Size(), Vec2(3.96f, 1.96f)) << "it does not quite reach to its neighbours";
  EXPECT_EQ(box.Offset(), Vec2(2, 2));
}

TEST_F(StateZoneTest, ShowsItsKindWhileItIsActive) {
  const auto codeOf = [this](const char* fields, bool isEnabled = true) {
    auto& zone = MakeZone("lever");
    FromJson(fields, zone);
    zone.Enabled.Set(isEnabled);
    return zone.GetStateCode();
  };
  EXPECT_EQ(codeOf(R"({"kind": 1})"), 100);
  EXPECT_EQ(codeOf(R"({"kind": 2})"), 101);
  EXPECT_EQ(codeOf(R"({"kind": 3})"), 0);
  EXPECT_EQ(codeOf(R"({"kind": 1})", false), 0);
  EXPECT_EQ(codeOf(R"({"kind": 1, "automatic": true})"), 0);
}

struct PriorityRegistryTest : StateZoneTest {
  // The zones are members, so they exist before this body runs. The visitor stands at 99, out of
  // their reach, so that only the tests fill its registry.
  PriorityRegistryTest() { MakeVisitor({99, 0}); }
  std::string Order() const {
    std::string names;
    for (const auto& zone : registry->Zones()) names += zone->Name();
    return names;
  }
  StateZone &a = MakeZone("a", 2), &b = MakeZone("b", 5), &c = MakeZone("c", 2);
};

TEST_F(PriorityRegistryTest, TheHighestPriorityComesFirstThenTheNewest) {
  EXPECT_FALSE(registry->FindFirst());
  for (StateZone* zone : {&a, &b, &c, &a}) registry->Insert(*zone);
  // b leads with 5, and c is newer than a at equal priority. Inserting a again neither repeats nor
  // moves it.
  EXPECT_EQ(Order(), "bca");
  EXPECT_EQ(registry->FindFirst().Get(), &b);
  EXPECT_EQ(registry->FindFirst([](const StateZone& zone) { return zone.Priority < 5; }).Get(), &c);
}

TEST_F(PriorityRegistryTest, ASuspendedZoneReturnsAtTheEndUnlessItWasRemoved) {
  for (StateZone* zone : {&a, &b, &c}) registry->Insert(*zone);
  registry->Suspend(b, 2);
  registry->Suspend(b, 1);
  EXPECT_EQ(Order(), "ca");
  stage.Step(1);
  // The later, shorter suspension counts: b is back after 1 second, behind the others in spite of
  // its priority. The next step shows that the first suspension has no effect any more.
  EXPECT_EQ(Order(), "cab");
  stage.Step(1);
  EXPECT_EQ(Order(), "cab");

  registry->Suspend(b, 2);
  registry->Suspend(b, 1);
  registry->Remove(b);
  stage.Step(3);
  EXPECT_EQ(Order(), "ca");
}

}  // namespace
}  // namespace world
