// The small components that artists add to objects, configured as from a file.
#include <gmock/gmock.h>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/data/json.h"
#include "engine/objects/stage.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "foundation/models/object_factory.h"
#include "foundation/models/prefab_factory.h"
#include "foundation/views/animator_behaviours.h"
#include "foundation/views/circular_joint_mover.h"
#include "foundation/views/looping_tween_behaviour.h"
#include "foundation/views/parallax_offset.h"
#include "foundation/views/rolling_rotation.h"
#include "foundation/views/view_size_gate.h"

namespace foundation {
namespace {

using namespace engine;

// Gives each test a stage and one object in it, to which Add attaches a component with its fields
// read from JSON, as a file would set them.
struct BehavioursTest : testing::Test {
  template <class T>
  T& Add(const std::string& fields) {
    // The hold lasts until the return, so the fields are filled in before the component wakes.
    const HoldWaking hold;
    T& component = object.Add<T>();
    FromJson(fields, component);
    return component;
  }

  // Sets the only field of this type.
  template <class T, class V>
  static void SetField(T& component, const V& value) {
    // Called with each entry of the field list. Only a member whose type is exactly V is assigned;
    // the branch for other types is compiled away, so V must match the declaration.
    const auto set = [&](const auto& field) {
      if constexpr (std::is_same_v<decltype(field.member), V T::*>) component.*field.member = value;
    };
    T::Fields()(set);
  }

  // Declared before the object, because members are initialised in this order and the object needs
  // a stage to be created in.
  Stage stage;
  GameObject& object = GameObject::Create("thing");
  Transform& transform = object.GetTransform();
};

TEST_F(BehavioursTest, AShakingObjectSwingsAroundItsPosition) {
  transform.SetLocalPosition({3, 4, 0});
  Add<ShakeTween>(R"({"vertical": true, "playOnStart": true, "randomStart": false, "amplitude": 1, "duration": 2})");
  // A step of no length lets playOnStart take effect without moving time on.
  stage.Step(0);
  const float start = transform.LocalPosition().y - 4;
  // The amplitude is the whole width of the swing, so 1 means half a unit to either side.
  EXPECT_FLOAT_EQ(std::abs(start), 0.5f);
  // Each step is half of the two-second cycle and leads to the opposite side. From a start of 0.5
  // the heights are 3.5, 4.5 and 3.5.
  for (const float sign : {-1.f, 1.f, -1.f}) {
    stage.Step(1);
    EXPECT_NEAR(transform.LocalPosition().y, 4 + sign * start, 0.001f);
    EXPECT_EQ(transform.LocalPosition().x, 3);
  }
  object.SetActive(false);
  object.SetActive(true);
  stage.Step(1);
  // If the shake went on, this half cycle would have brought it back to 4 + start.
  EXPECT_NEAR(transform.LocalPosition().y, 4 - start, 0.001f);  // stopped until it is played again
}

TEST_F(BehavioursTest, AShakeContinuesWithNewSettings) {
  auto& shake = Add<ShakeTween>(R"({"randomStart": false, "amplitude": 1, "duration": 2})");
  shake.Play();
  shake.Restart({.IsVertical = true, .Amplitude = 4});
  // The change from horizontal to vertical must also take back the old shift in x. The new
  // amplitude of 4 puts y at 2 to one side.
  EXPECT_EQ(transform.LocalPosition().x, 0);
  EXPECT_EQ(std::abs(transform.LocalPosition().y), 2);
}

TEST_F(BehavioursTest, ALoopCanStartAnywhere) {
  Add<ShakeTween>(R"({"playOnStart": true, "amplitude": 1, "duration": 2})");
  stage.Step(0);
  const float start = transform.LocalPosition().x;
  stage.Step(2);  // back after one cycle
  // A random start lies between the two ends of the swing, which are 0.5 away from the middle.
  EXPECT_LT(std::abs(start), 0.5f);
  EXPECT_NEAR(transform.LocalPosition().x, start, 0.001f);
}

TEST_F(BehavioursTest, AGateHidesObjectsThatDoNotFitTheView) {
  auto& gate = Add<ViewSizeGate>(R"({"hideBelow": true, "hideAbove": true, "minSize": 10, "maxSize": 20})");
  Subject<Rect> views;
  gate.Bind(views);
  // One side within the limits is enough here: 9 by 11 and 21 by 19 are shown, while 9 by 9 and 21
  // by 21 are hidden. The last size checks that a hidden object comes back.
  for (const auto& [width, height, isShown] :
       {std::tuple(9.f, 9.f, false), {9.f, 11.f, true}, {21.f, 19.f, true}, {21.f, 21.f, false}, {15.f, 15.f, true}}) {
    views.Publish({0, 0, width, height});
    EXPECT_EQ(object.IsActive(), isShown) << width << " x " << height;
  }
}

TEST_F(BehavioursTest, ARollingObjectTurnsAsFastAsItMoves) {
  auto& body = object.Add<Rigidbody>();
  // A kinematic body keeps the velocity it is given, with no forces to change it.
  body.SetType(BodyType::Kinematic);
  Add<RollingRotation>(R"({"radius": 0.5})");
  for (const float speed : {1.f, -1.f}) {
    body.SetVelocity({speed, 0});
    transform.SetRotation(0);
    stage.Step(0.01f);
    // At speed 1 the body covers 0.01 units in this step. Divided by the radius of 0.5, that is a
    // turn of 0.02 radians.
    EXPECT_NEAR(transform.Rotation(), speed * -0.02f * RadiansToDegrees, 0.001f);  // rolling right is clockwise
  }
}

TEST_F(BehavioursTest, AMoverLeadsABodyAroundACircle) {
  auto& rider = GameObject::Create("rider");
  // Without gravity, only the joint moves the rider.
  rider.Add<Rigidbody>().SetGravityScale(0);
  auto& joint = rider.Add<TargetJoint>();
  transform.SetPosition({5, 0, 0});
  SetField(object.Add<CircularJointMover>(), Ref(joint));
  stage.Step(0);
  // The circle has its centre at the mover, (5, 0), and a radius of 1, so angle zero is at (6, 0).
  EXPECT_EQ(rider.GetTransform().Position(), Vec3(6, 0, 0));
  stage.Steps(25, Stage::FixedStep);  // game time starts at 10 s, a whole number of turns
  // A quarter turn from (6, 0) leads to the point above the centre, which shows that the motion is
  // anticlockwise.
  EXPECT_LT(Distance(joint.Target(), {5, 1}), 0.1f);
}

TEST_F(BehavioursTest, AParallaxMovesByAFractionOfTheCamera) {
  auto& parallax = Add<ParallaxOffset>(R"({"reapplyOnDemand": true})");
  transform.SetPosition({10, 0, 0});
  Property<Vec3> camera{Vec3{20, 10, 0}};
  parallax.Reapply();  // no view point yet
  parallax.Bind(camera);
  // Binding alone does not move the object; the steps that follow do.
  EXPECT_EQ(transform.Position(), Vec3(10, 0, 0));
  stage.Steps(2);
  // The camera is (10, 10) away from the object, and 0.6 of that is added to (10, 0).
  EXPECT_EQ(transform.Position(), Vec3(16, 6, 0));

  transform.SetPosition({0, 0, 0});  // by hand: later offsets count from here
  camera.Set({10, 0, 0});
  // Counted from the position set by hand, 0.6 of the camera's distance of 10 is 6. No step is
  // needed this time.
  EXPECT_EQ(transform.Position(), Vec3(6, 0, 0));

  Subject<Vec3> other;
  parallax.Init(other, 2, ParallaxOffset::Axis::Y, 2);
  parallax.Reapply();
  // The new source has published nothing yet, so there is no view point to apply and the object
  // stays.
  EXPECT_EQ(transform.Position(), Vec3(6, 0, 0));
  other.Publish({10, 10, 0});
  // The earlier offset is taken back, so x returns to 0. With Axis::Y only the height gets a new
  // one.
  EXPECT_EQ(transform.Position(), Vec3(0, -3, 0));

  parallax.Init(other, 3, ParallaxOffset::Axis::Both, 1);
  EXPECT_THROW(parallax.SetTarget({1, 1, 0}), KeyMissingError);
  // The failed call must leave the object where the last view point put it.
  EXPECT_EQ(transform.Position(), Vec3(0, -3, 0));
}

TEST_F(BehavioursTest, AnAnimationCanDisableItsObject) {
  auto& deactivate = object.Add<DeactivateOnState>();
  // A call with another name must leave the object active.
  deactivate.OnMotionCall("Step");
  EXPECT_TRUE(object.IsActive());
  deactivate.OnMotionCall("Deactivate");
  EXPECT_FALSE(object.IsActive());
}

TEST_F(BehavioursTest, AnimatorsStartAtDifferentTimes) {
  AnimatorController controller;
  controller.states["idle"].motion.length = 1;
  controller.states["idle"].motion.loops = true;
  controller.start = "idle";
  auto& animator = object.Add<Animator>();
  animator.SetController(controller);
  // The value must be a vector of references, the declared type of the field, or SetField would
  // assign nothing.
  SetField(object.Add<AnimatorRandomStart>(), std::vector{Ref(animator)});
  // No time passes in this step, so progress above zero can come only from the random start.
  stage.Step(0);
  EXPECT_GT(animator.Progress(), 0);
}

// Records what the container passes to Construct, so the test can see that a created copy received
// it.
struct Gate : Component {
  void Construct(int& given) { number = given; }
  int number = 0;
};
REGISTER_COMPONENT(Gate);

TEST_F(BehavioursTest, AFactoryPassesTheServices) {
  int seven = 7;
  Container container;
  container.Bind<int>().From(seven);
  container.Bind<ObjectFactory<Gate>>();
  auto& gates = *container.Find<ObjectFactory<Gate>>();
  auto& prefab = GameObject::Create("prefab");
  prefab.Add<Gate>();
  Gate& made = gates.Create(prefab, &transform);
  EXPECT_EQ(made.number, 7);
  // The second argument of Create becomes the parent of the new object.
  EXPECT_EQ(made.GetTransform().Parent(), &transform);
  // Without a prefab there is nothing to copy, and the factory refuses the call.
  EXPECT_THROW(gates.Create(nullptr), ArgumentAbsentError);
}

// Its Construct takes one value from the container, the number, and one from the caller of Create,
// the text.
struct Sign : Component {
  void Construct(int& number, const std::string& given) { text = given + std::to_string(number); }
  std::string text;
};
REGISTER_COMPONENT(Sign);

TEST_F(BehavioursTest, APrefabFactoryPassesTheArgumentsOfItsCaller) {
  int seven = 7;
  auto& prefab = GameObject::Create("prefab");
  prefab.Add<Sign>();
  Container container;
  container.Bind<int>().From(seven);
  // Fills the installer's prefab reference, which SetField finds by its type.
  SetField(object.Add<PrefabFactoryInstaller<Sign, std::string>>(), Ref(prefab));
  // Called by hand here; it binds the factory that the next line asks the container for.
  object.Get<PrefabFactoryInstaller<Sign, std::string>>().Install(container);
  // "level " comes from this call and 7 from the container.
  EXPECT_EQ((container.Get<PrefabFactory<Sign, std::string>>().Create("level ").text), "level 7");
}

}  // namespace
}  // namespace foundation
