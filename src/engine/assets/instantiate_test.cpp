/*
 * Checks how copies relate to their originals: which values carry over, where references lead and
 * when a copy wakes. The tests build small trees on the fixture's stage and copy them. One also
 * provokes a failure and counts the root objects to see that nothing is left.
 */
#include "engine/assets/instantiate.h"

#include <gmock/gmock.h>

#include "engine/assets/component_type.h"
#include "engine/base/errors.h"
#include "engine/data/property_type.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

// Has a field for each case of interest: a reference, a list of references, a property with a
// subscriber and a field marked NotSaved, which is copied all the same.
class Lamp : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("bulb", &Lamp::bulb), Field("others", &Lamp::others), Field("light", &Lamp::light),
                     Field("secret", &Lamp::secret, NotSaved));
  }
  void Awake() override { ++woken; }

  Ref<Transform> bulb;
  std::vector<Ref<Lamp>> others;
  Property<float> light{1};
  int secret = 0;
  int woken = 0;  // not a field: starts at 0 in every copy
};
REGISTER_COMPONENT(Lamp);

// Neither registered nor given fields, so it is copied without a field record.
class Switch : public Component {};

struct InstantiateTest : testing::Test {
  Stage stage;
  Owner listener;
};

TEST_F(InstantiateTest, CopiesTheTreeAndPointsIntoTheCopy) {
  GameObject& street = GameObject::Create("street");
  GameObject& lamp = GameObject::Create("lamp", &street.GetTransform());
  lamp.SetLayer(3);
  lamp.GetTransform().SetLocalPosition({1, 2, 3});
  lamp.GetTransform().SetLocalRotation(90);
  GameObject& bulb = GameObject::Create("bulb", &lamp.GetTransform());
  bulb.SetActive(false);
  Lamp& outside = street.Add<Lamp>();
  Lamp& original = lamp.Add<Lamp>();
  original.bulb = bulb.GetTransform();
  // One target inside the copied tree, one outside it and none: just the first may change in the
  // copy.
  original.others = {original, outside, nullptr};
  original.light.Set(0.5f);
  original.secret = 7;
  int heard = 0;
  original.light.Changes().Subscribe(listener, [&] { ++heard; });

  Lamp& copy = Instantiate(original);
  EXPECT_EQ(copy.Name(), "lamp");
  EXPECT_EQ(copy.GetObject().Layer(), 3);
  EXPECT_EQ(copy.GetTransform().Parent(), nullptr);
  EXPECT_EQ(copy.GetTransform().LocalPosition(), Vec3(1, 2, 3));
  EXPECT_EQ(copy.GetTransform().LocalRotation(), 90);
  GameObject& copiedBulb = copy.GetObject().Child(0);
  EXPECT_FALSE(copiedBulb.IsActiveSelf());
  EXPECT_EQ(copy.bulb.Get(), &copiedBulb.GetTransform());
  EXPECT_THAT(copy.others, testing::ElementsAre(Ref<Lamp>(copy), Ref<Lamp>(outside), Ref<Lamp>()));
  EXPECT_EQ(copy.secret, 7);
  EXPECT_EQ(copy.woken, 1);
  // The listener subscribed to the original, so changing the copy must not reach it.
  copy.light.Set(0.1f);
  EXPECT_EQ(heard, 0);
}

TEST_F(InstantiateTest, ACopyCanBePlacedInsideItsOriginal) {
  GameObject& nest = GameObject::Create("nest");
  GameObject& egg = GameObject::Create("egg", &nest.GetTransform());
  const GameObject& copy = Instantiate(nest, &egg.GetTransform());
  EXPECT_EQ(copy.Child(0).Name(), "egg");
  // The copy now hangs below the original egg, but the copied egg must not contain it.
  EXPECT_EQ(copy.Child(0).ChildCount(), 0);
}

TEST_F(InstantiateTest, ACopyOfAnInactiveTemplateWakesWhenItIsActivated) {
  GameObject& pattern = GameObject::Create("pattern");
  pattern.SetActive(false);
  // The parent is active, so the copied inactive flag alone keeps the lamp asleep.
  Lamp& copy = Instantiate(pattern.Add<Lamp>(), &GameObject::Create("parent").GetTransform());
  EXPECT_EQ(copy.woken, 0);
  copy.GetObject().SetActive(true);
  EXPECT_EQ(copy.woken, 1);
}

TEST_F(InstantiateTest, UnregisteredComponentsAreCopiedUnlessTheyHaveFields) {
  // Declares Fields without being registered, which makes Instantiate throw.
  struct Painted : Component {
    static auto Fields() { return FieldList(); }
  };
  GameObject& wall = GameObject::Create("wall");
  wall.Add<Switch>().SetEnabled(false);
  GameObject& copy = Instantiate(Instantiate(wall));
  EXPECT_FALSE(copy.Get<Switch>().IsEnabled());

  const auto count = Scenes::AllRoots().size();
  wall.Add<Painted>();
  EXPECT_THROW(Instantiate(wall), NotSupportedError);
  // The unfinished copy was marked for destruction; after the step it must no longer count as a
  // root.
  stage.Step();
  EXPECT_EQ(Scenes::AllRoots().size(), count);
}

}  // namespace
}  // namespace engine
