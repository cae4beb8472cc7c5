#include "engine/physics/physics.h"

#include <gmock/gmock.h>

#include <array>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/assets/instantiate.h"
#include "engine/assets/object_file.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"
#include "engine/physics/joint.h"
#include "engine/physics/physics_util_2d.h"
#include "engine/physics/rigidbody.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr float Step = Stage::FixedStep;

// Records its messages: "+floor" for an enter, "-floor" for an exit, with "(zone)" for triggers.
class Diary : public Component {
 public:
  void OnContactEnter(const Contact& contact) override {
    Note("+" + contact.other.Name());
    points = contact.points;
    ids.push_back(contact.id);
    if (onEnter) onEnter(contact);
  }
  void OnContactExit(const Contact& contact) override {
    Note("-" + contact.other.Name());
    ids.push_back(contact.id);
  }
  void OnTriggerEnter(Collider& other) override {
    Note("+(" + other.Name() + ")");
    if (onTrigger) onTrigger(other);
  }
  void OnTriggerExit(Collider& other) override { Note("-(" + other.Name() + ")"); }
  void OnDestroy() override { Note("destroyed"); }

  void Note(std::string text) { (shared ? *shared : lines).push_back(std::move(text)); }
  std::vector<std::string> Take() { return std::exchange(lines, {}); }

  std::vector<std::string> lines;
  std::vector<std::string>* shared = nullptr;  // outlives this component
  std::vector<ContactPoint> points;
  std::vector<std::uint64_t> ids;
  std::function<void(const Contact&)> onEnter;
  std::function<void(Collider&)> onTrigger;
};

class PhysicsTest : public testing::Test {
 protected:
  static GameObject& Make(const char* name, Vec2 at, Transform* parent = nullptr) {
    auto& object = GameObject::Create(name, parent);
    object.GetTransform().SetPosition(at);
    return object;
  }
  static BoxCollider& Box(const char* name, Vec2 at, Vec2 size = {1, 1}, bool isTrigger = false) {
    auto& box = Make(name, at).Add<BoxCollider>();
    box.SetSize(size);
    box.SetTrigger(isTrigger);
    return box;
  }
  static Rigidbody& BodyOf(Component& component, BodyType type = BodyType::Dynamic) {
    auto& body = component.GetObject().Add<Rigidbody>();
    body.SetType(type);
    return body;
  }
  static Diary& DiaryOf(Component& component) { return component.GetObject().Add<Diary>(); }
  static Vec2 PlaceOf(const Component& component) { return component.GetTransform().Position().XY(); }
  void Run(float seconds) { _stage.Steps(RoundToInt(seconds / Step), Step); }

  Stage _stage;
};

TEST_F(PhysicsTest, ACrowdInOnePlaceDoesNotStallTheGame) {
  std::vector<Diary*> diaries;
  for (int i = 0; i < 200; ++i) {
    auto& box = Box("box", {0, 0});
    BodyOf(box);
    diaries.push_back(&DiaryOf(box));
  }
  Run(Step);
  std::size_t touches = 0;
  for (const Diary* diary : diaries) touches += diary->lines.size();
  EXPECT_GT(touches, 1000u);
  EXPECT_LT(touches, 10000u) << "of 39,800";
}

TEST_F(PhysicsTest, ACrowdStaysOnTheGround) {
  Box("ground", {0, -1}, {1000, 1});
  std::vector<BoxCollider*> boxes;
  for (int i = 0; i < 400; ++i) {
    boxes.push_back(&Box("box", {static_cast<float>(i % 80), 0.1f}));
    BodyOf(*boxes.back());
  }
  Run(2);
  for (const auto* box : boxes) ASSERT_GT(PlaceOf(*box).y, -0.5f);
}

// --- Queries

TEST_F(PhysicsTest, ACastThatStartsInsideTheGroundHitsIt) {
  auto& ground = Box("ground", {0, -0.5f}, {10, 1});
  auto& box = Box("box", {0, 0.5f});
  BodyOf(box);
  Run(0.5f);

  // A character looks for the ground 0.04 below its own feet, which is inside the ground.
  const float feet = box.Bounds().y - 0.04f;
  std::array<CastHit, 4> hits;
  ASSERT_EQ(Physics::CastLine({-0.4f, feet}, {0.4f, feet}, hits), 1);
  EXPECT_EQ(hits[0].collider.Get(), &ground);
  EXPECT_EQ(hits[0].distance, 0);
  EXPECT_EQ(Physics::CastLine({0, feet}, {0, feet}, hits), 1) << "without any length";
}

TEST_F(PhysicsTest, HitsAreSortedByDistanceAndLimitedToTheBuffer) {
  for (const float x : {7.f, 1.f, 5.f, 3.f}) Box("block", {x, 0});
  std::array<CastHit, 3> hits;
  ASSERT_EQ(Physics::CastLine({-1, 0}, {10, 0}, hits), 3);
  EXPECT_FLOAT_EQ(hits[0].distance, 1.5f);
  EXPECT_EQ(hits[0].point, Vec2(0.5f, 0));
  EXPECT_EQ(hits[0].normal, Vec2(-1, 0));
  EXPECT_FLOAT_EQ(hits[1].distance, 3.5f);
  EXPECT_FLOAT_EQ(hits[2].distance, 5.5f);

  ASSERT_EQ(Physics::CastLine({0, 5}, {1, 5}, hits), 0);
  EXPECT_FLOAT_EQ(hits[0].distance, 1.5f) << "the rest of the buffer is left as it was";

  std::array<Ref<Collider>, 8> found;
  ASSERT_EQ(Physics::FindInCircle({4, 0}, 1.6f, found), 2);
  EXPECT_EQ(Physics::FindAt({3.4f, 0.4f}, found), 1);
  EXPECT_EQ(found[0]->GetTransform().Position().x, 3);
  EXPECT_EQ(Physics::FindAt({3.6f, 0.4f}, found), 0);
}

TEST_F(PhysicsTest, QueriesCanExcludeTriggersAndLayers) {
  Box("zone", {1, 0}, {1, 1}, true);
  Box("block", {3, 0}).GetObject().SetLayer(4);
  const auto seen = [](const ColliderFilter& filter) {
    std::vector<std::string> names;
    std::array<CastHit, 4> hits;
    const int count = Physics::CastLine({-1, 0}, {9, 0}, hits, filter);
    for (int i = 0; i < count; ++i) names.push_back(hits[static_cast<std::size_t>(i)].collider->Name());
    return names;
  };
  EXPECT_THAT(seen({}), ElementsAre("zone", "block"));
  EXPECT_THAT(seen({.hasTriggers = false}), ElementsAre("block"));
  EXPECT_THAT(seen({.layers = {1}}), ElementsAre("zone"));
}

TEST_F(PhysicsTest, QueriesWithInvalidNumbersFindNothing) {
  Box("block", {0, 0});
  constexpr float Nan = std::numeric_limits<float>::quiet_NaN(), Infinite = std::numeric_limits<float>::infinity();
  std::array<CastHit, 4> hits;
  std::array<Ref<Collider>, 4> found;
  for (const float bad : {Nan, Infinite}) {
    EXPECT_EQ(Physics::CastLine({bad, 0}, {0, 0}, hits), 0);
    EXPECT_EQ(Physics::CastLine({0, 0}, {0, -bad}, hits), 0);
    EXPECT_EQ(Physics::FindAt({0, bad}, found), 0);
  }
  EXPECT_EQ(Physics::FindInCircle({0, 0}, -1, found), 0);
}

TEST_F(PhysicsTest, ShapesFollowTheTransformAtOnce) {
  auto& box = Box("box", {0, 0}, {2, 1});
  auto& parent = Make("parent", {10, 0});
  auto& capsule = Make("capsule", {0, 0}).Add<CapsuleCollider>();  // 1 wide, 2 high
  auto& circle = Make("circle", {0, 0}).Add<CircleCollider>();
  auto& polygon = Make("polygon", {0, 0}).Add<PolygonCollider>();
  polygon.SetPoints({{0, 0}, {0, 2}, {3, 2}, {3, 0}, {1, 1}});

  box.GetTransform().SetPosition(Vec2{5, 0});
  EXPECT_EQ(box.Bounds(), (Rect{4, -0.5f, 2, 1}));
  EXPECT_TRUE(box.Contains({5.9f, 0.4f}));
  std::array<Ref<Collider>, 4> found;
  EXPECT_EQ(Physics::FindAt({5.9f, 0.4f}, found), 1);

  box.GetTransform().SetParent(&parent.GetTransform(), false);
  parent.GetTransform().SetLocalScale({-2, 1});
  EXPECT_EQ(box.Bounds(), (Rect{-2, -0.5f, 4, 1}));
  EXPECT_EQ(box.ClosestPoint({0, 3}), Vec2(0, 0.5f));
  EXPECT_EQ(box.ClosestPoint({1, 0}), Vec2(1, 0)) << "inside";

  capsule.GetTransform().SetRotation(90);
  EXPECT_EQ(capsule.Bounds().Size(), Vec2(2, 1));
  EXPECT_FALSE(capsule.Contains({0.95f, 0.45f})) << "its ends are round";
  capsule.GetTransform().SetLocalScale({1, 0.5f});
  EXPECT_EQ(capsule.Bounds().Size(), Vec2(1, 1));

  circle.GetTransform().SetLocalScale({2, -4});
  EXPECT_EQ(circle.Bounds().Size(), Vec2(4, 4));
  EXPECT_EQ(circle.ClosestPoint({3, 0}), Vec2(2, 0));

  EXPECT_EQ(polygon.Bounds(), (Rect{0, 0, 3, 2}));
  EXPECT_TRUE(polygon.Contains({1, 0.5f})) << "hollows are filled";
}

TEST_F(PhysicsTest, APolygonWithManyCornersIsSolidAllAround) {
  std::vector<Vec2> corners;
  for (int i = 0; i < 24; ++i) corners.push_back(Vec2{1, 0}.Rotated(static_cast<float>(i) * 15));
  Make("disc", {0, 0}).Add<PolygonCollider>().SetPoints(corners);
  std::array<CastHit, 4> hits;
  for (const Vec2 corner : corners) {
    ASSERT_EQ(Physics::CastLine(corner * 3, {0, 0}, hits), 1);
    EXPECT_NEAR(hits[0].distance, 2, 0.01f);
  }
}

// --- Motion

TEST_F(PhysicsTest, BodiesFallComeToRestAndNoticeWhenTheGroundDisappears) {
  auto& ground = Box("ground", {0, -0.5f}, {10, 1});
  auto& box = Box("box", {0, 3});
  auto& body = BodyOf(box);
  Run(0.2f);
  EXPECT_NEAR(body.Velocity().y, -9.81f * 0.2f, 0.01f);
  Run(2);
  EXPECT_NEAR(PlaceOf(box).y, 0.5f, 0.02f);
  EXPECT_NEAR(body.Velocity().Length(), 0, 0.01f);
  ground.GetTransform().SetPosition(Vec2{20, 0});
  Run(0.2f);
  EXPECT_LT(body.Velocity().y, -1);
}

TEST_F(PhysicsTest, ForcesActForOneStepAndMassIsAsSet) {
  auto& box = Box("box", {0, 0});
  auto& body = BodyOf(box);
  body.SetGravityScale(0);
  body.SetMass(4);
  box.SetSize({3, 3});
  body.SetType(BodyType::Kinematic);
  body.SetType(BodyType::Dynamic);
  EXPECT_EQ(body.Mass(), 4);

  body.AddForce({100, 0});
  Run(3 * Step);
  EXPECT_NEAR(body.Velocity().x, 100.f / 4 * Step, 1e-4f);

  body.SetAngularVelocity(90);
  Run(1);
  EXPECT_NEAR(box.GetTransform().Rotation(), 90, 0.1f);
  body.AddTorque(10);
  Run(Step);
  EXPECT_GT(body.AngularVelocity(), 90.1f);
}

TEST_F(PhysicsTest, AVeryLightBodyCarriesHeavyOnes) {
  Box("ground", {0, -0.5f}, {10, 1});
  auto& light = Box("light", {0, 0.5f});
  BodyOf(light).SetMass(0);
  auto& heavy = Box("heavy", {0, 1.5f});
  BodyOf(heavy);
  Run(2);
  EXPECT_NEAR(PlaceOf(heavy).y, 1.5f, 0.1f);
  EXPECT_NEAR(PlaceOf(light).x, 0, 0.1f);
}

TEST_F(PhysicsTest, SettingATransformMovesBodiesAndTheirChildren) {
  auto& box = Box("box", {0, 0});
  auto& body = BodyOf(box);
  body.SetGravityScale(0);
  auto& child = Make("child", {0, 2}, &box.GetTransform()).Add<CircleCollider>();
  // A body below another one moves independently.
  auto& other = Make("other", {3, 0}, &box.GetTransform()).Add<Rigidbody>();
  other.SetGravityScale(0);
  body.SetVelocity({0, 1});
  Run(1);
  EXPECT_NEAR(PlaceOf(box).y, 1, 1e-3f);
  EXPECT_NEAR(PlaceOf(child).y, 3, 1e-3f);
  EXPECT_NEAR(PlaceOf(other).y, 0, 1e-3f);

  box.GetTransform().SetPosition(Vec2{10, 0});
  std::array<Ref<Collider>, 4> found;
  EXPECT_EQ(Physics::FindAt({10, 2}, found), 1);
  EXPECT_EQ(found[0], Ref<Collider>(child));
  EXPECT_NEAR(PlaceOf(other).x, 13, 1e-3f) << "carried along, as every child";
}

TEST_F(PhysicsTest, ConstraintsFreezeSingleDirections) {
  struct Case {
    int constraints;
    bool movesX, movesY, turns;
  };
  for (const auto& c : {Case{Freeze::None, true, true, true}, Case{Freeze::X, false, true, true},
                        Case{Freeze::Y, true, false, true}, Case{Freeze::X | Freeze::Y, false, false, true},
                        Case{Freeze::Rotation, true, true, false}, Case{Freeze::All, false, false, false}}) {
    auto& box = Box("box", {0, 0});
    auto& body = BodyOf(box);
    body.SetConstraints(c.constraints);
    box.GetTransform().SetPosition(Vec2{1, 1});
    for (int i = 0; i < 25; ++i) {
      body.AddForce({10, 0});
      body.AddTorque(1);
      Run(Step);
    }
    EXPECT_EQ(std::abs(PlaceOf(box).x - 1) > 0.1f, c.movesX) << c.constraints;
    EXPECT_EQ(std::abs(PlaceOf(box).y - 1) > 0.1f, c.movesY) << c.constraints;
    EXPECT_EQ(std::abs(box.GetTransform().Rotation()) > 1, c.turns) << c.constraints;
    box.GetObject().Destroy();
    Run(Step);
  }
}

// --- Messages

TEST_F(PhysicsTest, BothSidesReceiveATouchOnce) {
  auto& ground = Box("ground", {0, -0.5f}, {10, 1});
  auto& below = DiaryOf(ground);
  auto& object = Make("body", {0, 1.5f});
  auto& body = object.Add<Rigidbody>();
  auto& ofBody = object.Add<Diary>();
  auto& foot = Make("foot", {0, 1}, &object.GetTransform()).Add<BoxCollider>();
  auto& ofFoot = DiaryOf(foot);

  Run(1);
  EXPECT_THAT(below.Take(), ElementsAre("+foot"));
  EXPECT_THAT(ofBody.Take(), ElementsAre("+ground")) << "the body's object receives the messages of its colliders";
  EXPECT_THAT(ofFoot.Take(), ElementsAre("+ground"));
  ASSERT_EQ(ofFoot.points.size(), 2u);
  EXPECT_LT(Angle(ofFoot.points[0].normal, {0, 1}), 1);
  EXPECT_LT(Angle(below.points[0].normal, {0, -1}), 1);
  EXPECT_NEAR(ofFoot.points[0].position.y, 0, 0.1f);

  body.SetVelocity({0, 3});
  Run(0.2f);
  EXPECT_THAT(ofFoot.Take(), ElementsAre("-ground"));
  EXPECT_THAT(ofFoot.ids, ElementsAre(1, 1)) << "enter and exit have the same id";
}

TEST_F(PhysicsTest, AFrozenBodyFallsWhenItsBlockIsDestroyed) {
  auto& block = Box("block", {0, 0});
  auto& box = Box("box", {0, 1.1f});
  auto& body = BodyOf(box);
  auto& diary = DiaryOf(box);
  Run(0.5f);
  EXPECT_THAT(diary.Take(), ElementsAre("+block"));

  body.SetConstraints(Freeze::All);
  const Vec2 rest = PlaceOf(box);
  body.SetVelocity({5, 5});
  Run(0.5f);
  EXPECT_EQ(PlaceOf(box), rest);
  EXPECT_THAT(diary.Take(), IsEmpty()) << "freezing ends no touch";

  std::vector<std::string> events;
  diary.shared = &events;
  DiaryOf(block).shared = &events;
  block.GetObject().Destroy();
  _stage.Step(0);
  diary.shared = nullptr;
  EXPECT_THAT(events, ElementsAre("-box", "-block", "destroyed")) << "notified while the block still exists";
  body.SetConstraints(Freeze::None);
  Run(0.5f);
  EXPECT_LT(PlaceOf(box).y, rest.y - 0.5f);
}

TEST_F(PhysicsTest, AKinematicZoneAndAKinematicBodyMeetOnce) {
  auto& zone = Box("zone", {0, 0}, {2, 2}, true);
  BodyOf(zone, BodyType::Kinematic);
  auto& still = Box("still", {0, 0.5f}, {2, 2}, true);  // has no body: detects moving colliders, not static ones
  auto& block = Box("block", {0, 0.5f});
  auto& mover = Box("mover", {-3, 0});
  auto& body = BodyOf(mover, BodyType::Kinematic);
  auto& ofZone = DiaryOf(zone);
  auto& ofStill = DiaryOf(still);
  auto& ofBlock = DiaryOf(block);
  auto& ofMover = DiaryOf(mover);
  Run(Step);
  EXPECT_THAT(ofZone.Take(), testing::UnorderedElementsAre("+(still)", "+(block)"));
  ofStill.Take();
  ofBlock.Take();

  body.SetVelocity({3, 0});
  Run(1);
  EXPECT_THAT(ofZone.Take(), ElementsAre("+(mover)"));
  EXPECT_THAT(ofStill.Take(), ElementsAre("+(mover)"));
  Run(1);
  EXPECT_THAT(ofZone.Take(), ElementsAre("-(mover)"));
  EXPECT_THAT(ofMover.Take(), ElementsAre("+(zone)", "+(still)", "-(zone)", "-(still)"));
  EXPECT_THAT(ofBlock.Take(), IsEmpty());
}

TEST_F(PhysicsTest, EachColliderOfABodyEntersAZoneSeparately) {
  auto& zone = Box("zone", {0, 0}, {2, 2}, true);
  auto& diary = DiaryOf(zone);
  auto& box = Box("box", {0, 4});
  BodyOf(box);
  box.GetObject().Add<CircleCollider>().SetOffset({0, 0.5f});
  Run(2);
  EXPECT_THAT(diary.Take(), ElementsAre("+(box)", "+(box)", "-(box)", "-(box)"));
}

TEST_F(PhysicsTest, HoweverAColliderIsRemovedItsTouchesEnd) {
  struct Case {
    const char* name;
    std::function<void(BoxCollider&)> takeAway;
    std::function<void(BoxCollider&)> bringBack;
  };
  const Case cases[] = {
      {"disabled", [](auto& c) { c.SetEnabled(false); }, [](auto& c) { c.SetEnabled(true); }},
      {"inactive", [](auto& c) { c.GetObject().SetActive(false); }, [](auto& c) { c.GetObject().SetActive(true); }},
      {"unsimulated", [](auto& c) { c.Body()->SetSimulated(false); }, [](auto& c) { c.Body()->SetSimulated(true); }},
      {"body disabled", [](auto& c) { c.Body()->SetEnabled(false); }, [](auto& c) { c.Body()->SetEnabled(true); }},
  };
  auto& zone = Box("zone", {0, 0}, {2, 2}, true);
  auto& diary = DiaryOf(zone);
  auto& box = Box("box", {0, 0});
  BodyOf(box, BodyType::Kinematic);
  Run(Step);
  EXPECT_THAT(diary.Take(), ElementsAre("+(box)"));
  for (const auto& c : cases) {
    c.takeAway(box);
    EXPECT_THAT(diary.Take(), ElementsAre("-(box)")) << c.name;
    Run(Step);
    std::array<Ref<Collider>, 4> found;
    EXPECT_EQ(Physics::FindAt({0, 0}, found), 1) << c.name << ": queries do not find it either";
    c.bringBack(box);
    Run(Step);
    EXPECT_THAT(diary.Take(), ElementsAre("+(box)")) << c.name;
  }
  box.Body()->Destroy();  // the rest is ground, which a static zone does not detect
  Run(3 * Step);
  EXPECT_THAT(diary.Take(), ElementsAre("-(box)"));
  std::array<Ref<Collider>, 4> found;
  EXPECT_EQ(Physics::FindAt({0, 0}, found), 2);
}

TEST_F(PhysicsTest, ChangesThatKeepABodyTouchingSendNothing) {
  auto& ground = Box("ground", {0, -0.5f}, {10, 1});
  auto& box = Box("box", {0, 0.5f});
  auto& body = BodyOf(box);
  body.SetConstraints(Freeze::Rotation);
  auto& diary = DiaryOf(box);
  Run(0.3f);
  diary.Take();
  for (const auto type : {BodyType::Kinematic, BodyType::Dynamic}) {
    body.SetType(type);
    Run(0.1f);
  }
  body.SetMass(7);
  box.SetFriction(0.9f);
  box.GetObject().SetLayer(3);
  ground.GetTransform().SetLocalScale({2, 1});
  Run(0.1f);
  EXPECT_THAT(diary.Take(), IsEmpty());
}

TEST_F(PhysicsTest, AShotThatDisablesItselfHitsOnce) {
  auto& left = DiaryOf(Box("left", {-0.5f, 0}));
  auto& right = DiaryOf(Box("right", {0.5f, 0}));
  auto& shot = Box("shot", {0, 2}, {0.5f, 0.5f}, true);
  BodyOf(shot).SetVelocity({0, -5});
  auto& diary = DiaryOf(shot);
  diary.onTrigger = [&](Collider&) { shot.SetEnabled(false); };
  Run(1);
  const auto told = diary.Take();
  ASSERT_EQ(told.size(), 2u) << "one enter, and its exit";
  EXPECT_EQ(left.lines.size() + right.lines.size(), 2u);

  shot.GetTransform().SetPosition(Vec2{0, 2});  // back from the pool
  shot.SetEnabled(true);
  Run(1);
  EXPECT_EQ(diary.Take(), told);
}

TEST_F(PhysicsTest, HandlersCanDestroyTheObjectsTheyTouch) {
  auto& ground = Box("ground", {0, -0.5f}, {10, 1});
  for (int i = 0; i < 5; ++i) {
    auto& box = Box("box", {static_cast<float>(i) * 1.5f - 3, 1});
    BodyOf(box);
    DiaryOf(box).onEnter = [&](const Contact& contact) {
      contact.other.GetObject().Destroy();
      contact.own.GetObject().SetActive(false);
      Box("new", {0, 5});
      throw InvalidOperationError("a handler that fails");
    };
  }
  const LogCapture log;
  const Ref<Collider> ref = ground;
  Run(1);
  EXPECT_FALSE(ref);
  EXPECT_THAT(log.Texts(), testing::Each(HasSubstr("a handler that fails")));
  EXPECT_EQ(log.Texts().size(), 5u);
}

TEST_F(PhysicsTest, LayersAndIgnoredPairsPassThroughEachOther) {
  auto& floor = Box("floor", {0, -0.5f}, {10, 1});
  floor.GetObject().SetLayer(5);
  auto& box = Box("box", {0, 0.5f});
  box.GetObject().SetLayer(6);
  BodyOf(box);
  auto& diary = DiaryOf(box);
  Run(0.2f);
  EXPECT_THAT(diary.Take(), ElementsAre("+floor"));

  Physics::SetIgnored(box, floor);
  Run(0.2f);
  EXPECT_THAT(diary.Take(), ElementsAre("-floor"));
  EXPECT_LT(PlaceOf(box).y, 0.45f);
  std::array<CastHit, 4> hits;
  EXPECT_EQ(Physics::CastLine({3, 1}, {3, -2}, hits), 1) << "casts still find it";

  Physics::SetIgnored(box, floor, false);
  Run(Step);
  EXPECT_THAT(diary.Take(), ElementsAre("+floor"));
  Layers::SetTouching(5, 6, false);
  Run(Step);
  EXPECT_THAT(diary.Take(), ElementsAre("-floor"));
  Layers::SetTouching(5, 6, true);
}

// --- Joints

TEST_F(PhysicsTest, ASlidingGateOpensAndClosesWhereverItsParentStands) {
  auto& mechanic = Make("mechanic", {0, 0});
  auto& panel = Make("panel", {0, 0}, &mechanic.GetTransform()).Add<BoxCollider>();
  auto& body = BodyOf(panel);
  body.SetGravityScale(0);
  auto& slider = panel.GetObject().Add<SliderJoint>();
  slider.SetLimits(Vec2{-1, 0});
  mechanic.GetTransform().SetPosition(Vec2{4, 2});  // placed after it was made

  slider.SetMotorSpeed(-2);
  Run(0.25f);
  EXPECT_NEAR(PlaceOf(panel).x, 4.5f, 0.05f);
  slider.SetMotorSpeed(-1000);
  Run(0.2f);
  EXPECT_NEAR(PlaceOf(panel).x, 5, 0.02f);
  EXPECT_NEAR(PlaceOf(panel).y, 2, 0.02f);

  body.SetSimulated(false);
  mechanic.GetTransform().SetRotation(90);
  body.SetSimulated(true);
  slider.SetMotorSpeed(1000);
  Run(0.3f);
  EXPECT_NEAR(Distance(PlaceOf(panel), {4, 2}), 0, 0.03f);
  slider.SetMotorSpeed(-1000);
  Run(0.3f);
  EXPECT_NEAR(Distance(PlaceOf(panel), {4, 3}), 0, 0.03f) << "the line turns with the parent";

  auto& lift = mechanic.Add<Rigidbody>();
  lift.SetType(BodyType::Kinematic);
  lift.SetVelocity({0, 1});
  Run(1);
  EXPECT_NEAR(Distance(PlaceOf(panel), {4, 4}), 0, 0.05f) << "and moves with it";
}

TEST_F(PhysicsTest, JointsHoldTheirBodies) {
  // A wheel on a cart, a bob that hangs from the ceiling, a sidecar, and a fly that follows a point.
  auto& cart = BodyOf(Box("cart", {0, 0}));
  auto& wheel = Make("wheel", {0, -1}).Add<Rigidbody>();
  auto& axle = wheel.GetObject().Add<HingeJoint>();
  axle.SetConnectedBody(&cart);
  EXPECT_EQ(axle.ConnectedAnchor(), Vec2(0, -1));
  wheel.SetAngularVelocity(180);

  auto& bob = Make("bob", {10, 0}).Add<Rigidbody>();
  auto& string = bob.GetObject().Add<HingeJoint>();
  string.SetAnchor({0, 2});
  EXPECT_EQ(string.ConnectedAnchor(), Vec2(10, 2)) << "in the world";

  auto& side = BodyOf(Box("side", {3, 0}));
  auto& beside = side.GetObject().Add<RelativeJoint>();
  beside.SetConnectedBody(&cart);
  EXPECT_EQ(beside.LinearOffset(), Vec2(-3, 0));

  auto& fly = BodyOf(Box("fly", {20, 0}));
  fly.GetObject().Add<TargetJoint>().SetTarget({21, 1});

  cart.SetVelocity({2, 0});
  Run(1);
  EXPECT_NEAR(Distance(PlaceOf(wheel), PlaceOf(cart)), 1, 0.02f);
  EXPECT_GT(wheel.GetTransform().Rotation(), 90);
  EXPECT_NEAR(Distance(PlaceOf(bob), {10, 0}), 0, 0.02f);
  EXPECT_NEAR(Distance(PlaceOf(side), PlaceOf(cart)), 3, 0.1f);
  EXPECT_NEAR(Distance(PlaceOf(fly), {21, 1}), 0, 0.1f);

  cart.GetObject().Destroy();
  const float speed = wheel.Velocity().y;
  Run(0.2f);
  EXPECT_LT(wheel.Velocity().y, speed) << "keeps falling alone";
}

// --- Files and copies

TEST_F(PhysicsTest, BodiesAreReadFromFilesAndCopiesAreJointedAmongThemselves) {
  const auto json = Json::parse(R"({
    "name": "cart", "position": [5, 0],
    "Rigidbody": {"type": "kinematic", "mass": 3},
    "PolygonCollider": {"points": [{"x": -1, "y": 0}, {"x": 1, "y": 0}, {"x": 0, "y": 1}], "bounce": 0.5},
    "children": [{
      "name": "wheel", "position": [1, 0],
      "Rigidbody": {"gravity": 0}, "CircleCollider": {"radius": 0.25}, "HingeJoint": {"connected": "#cart"}
    }]
  })");
  auto& cart = ReadObject(json, "cart.json");
  EXPECT_EQ(cart.Get<Rigidbody>().Type(), BodyType::Kinematic);
  EXPECT_EQ(cart.Get<Collider>().Bounds(), (Rect{4, 0, 2, 1}));

  auto& copy = Instantiate(cart);
  copy.GetTransform().SetPosition(Vec2{5, 9});
  auto& wheel = copy.Child(0);
  EXPECT_EQ(wheel.Get<HingeJoint>().ConnectedBody(), &copy.Get<Rigidbody>());
  copy.Get<Rigidbody>().SetVelocity({2, 0});
  Run(1);
  EXPECT_NEAR(Distance(wheel.GetTransform().Position().XY(), {8, 9}), 0, 0.05f);
  EXPECT_EQ(cart.GetTransform().Position().x, 5);
}

// --- Mistakes

TEST_F(PhysicsTest, MistakesAreReportedAndDoNoHarm) {
  constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
  auto& box = Box("box", {0, 0});
  auto& body = BodyOf(box);
  EXPECT_THROW(body.SetVelocity({Nan, 0}), ArgumentError);
  EXPECT_THROW(body.AddForce({0, Nan}), ArgumentError);
  EXPECT_THROW(body.SetMass(-1), ArgumentError);

  const LogCapture log;
  Box("flat", {0, 0}, {1, 0});
  Box("thin", {0, 0}, {1, 0.001f});
  Make("empty", {0, 0}).Add<PolygonCollider>();
  Make("point", {0, 0}).Add<CircleCollider>().SetRadius(0);
  Box("growing", {0, 0}).GetTransform().SetLocalScale({0, 0});  // not a mistake: it may be about to appear
  Make("loose", {0, 0}).Add<HingeJoint>();
  Run(3 * Step);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"flat\" has no area"), HasSubstr("\"thin\" has no area"),
                                       HasSubstr("\"empty\" has no area"), HasSubstr("\"point\" has no area"),
                                       HasSubstr("HingeJoint on \"loose\" holds nothing")));

  auto& second = BodyOf(box);
  Run(3 * Step);
  EXPECT_THAT(log.Texts().back(), HasSubstr("\"box\" has two bodies"));
  body.Destroy();
  Run(3 * Step);
  EXPECT_LT(second.Velocity().y, 0) << "has taken over";

  box.GetTransform().SetPosition(Vec2{Nan, 0});
  Run(3 * Step);
  EXPECT_THAT(log.Texts().back(), HasSubstr("body \"box\" has left the world"));
  box.GetTransform().SetPosition(Vec2{0, 7});
  std::array<Ref<Collider>, 4> found;
  EXPECT_EQ(Physics::FindAt({0, 7}, found), 1) << "and may come back";
}

TEST(PhysicsUtil2D, ComputesTheHeightOfAFall) {
  EXPECT_FLOAT_EQ(PhysicsUtil2D::FallDistance(-9.81f), 4.905f);
  EXPECT_EQ(PhysicsUtil2D::FallDistance(3), 0);
}

}  // namespace
}  // namespace engine
