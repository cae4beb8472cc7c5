/*
 * Tests the life of objects and components by stepping a real stage and comparing the callbacks
 * that took place. Witness components append to the shared list `calls`, and Calls() returns that
 * list and empties it, so an expectation covers what happened since the list was last emptied.
 * Some tests call it without looking at the result, just to drop the noise of their preparation.
 * The Scene fixture adds a source that builds one witness per scene, and LogCapture shows which
 * errors were caught and logged. The tests of layer names and GUIDs need no stage.
 */
#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/layers.h"
#include "engine/objects/scene_util.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/objects/system.h"
#include "engine/streams/loop.h"
#include "engine/streams/subject.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> calls;

// Records its callbacks.
class Witness : public Component {
 public:
  explicit Witness(std::string name = "a") : name(std::move(name)) {}
  void Awake() override { calls.push_back(name + " awake"); }
  void OnEnable() override { calls.push_back(name + " on"); }
  void Start() override { calls.push_back(name + " start"); }
  void Update() override { calls.push_back(name + " update"); }
  void OnDisable() override { calls.push_back(name + " off"); }
  void OnDestroy() override { calls.push_back(name + " destroy"); }

  std::string name;
};

class Objects : public testing::Test {
 protected:
  // The stage of the previous test is destroyed after its body, and its witnesses may have added
  // calls by then.
  void SetUp() override { calls.clear(); }
  std::vector<std::string> Calls() { return std::exchange(calls, {}); }

  Stage stage;
};

TEST_F(Objects, WakeWhenCreatedAndStartBeforeTheirFirstUpdate) {
  auto& object = GameObject::Create("lamp");
  object.Add<Witness>();
  EXPECT_THAT(Calls(), ElementsAre("a awake", "a on"));
  stage.Step();
  EXPECT_THAT(Calls(), ElementsAre("a start", "a update"));
  // Destroy only marks the object. Nothing is called before the next step, which still gives it a
  // last update and destroys it afterwards.
  object.Destroy();
  EXPECT_THAT(Calls(), ElementsAre());
  stage.Step();
  EXPECT_THAT(Calls(), ElementsAre("a update", "a off", "a destroy"));
}

TEST_F(Objects, InactiveOnesWakeWhenFirstActivated) {
  auto& parent = GameObject::Create("room");
  parent.SetActive(false);
  auto& child = GameObject::Create("lamp", &parent.GetTransform());
  child.Add<Witness>();
  stage.Step();
  EXPECT_THAT(Calls(), ElementsAre());
  parent.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("a awake", "a on"));
  // Waking happens once in a lifetime, so the second activation brings only "on". There is no
  // "start" either, as no step has run since the first activation.
  parent.SetActive(false);
  parent.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("a off", "a on"));
}

TEST_F(Objects, HeldOnesWakeTogetherAndObjectsTheyCreateWakeAtOnce) {
  class Maker : public Component {
   public:
    void Awake() override {
      // The hold has ended when this runs, so the witness wakes inside Create and Add, before
      // "maker done", while the lamp still waits for its turn.
      GameObject::Create("made").Add<Witness>("made");
      calls.push_back("maker done");
    }
  };
  {
    const HoldWaking hold;
    GameObject::Create("maker").Add<Maker>();
    GameObject::Create("lamp").Add<Witness>("lamp");
    EXPECT_THAT(Calls(), ElementsAre());
  }
  EXPECT_THAT(Calls(), ElementsAre("made awake", "made on", "maker done", "lamp awake", "lamp on"));
}

TEST_F(Objects, OneFailingUpdateStopsNoOther) {
  class Failing : public Component {
    void Update() override { throw Error("no oil"); }
  };
  // The lantern is older, so it is updated first: an escaping exception would keep the lamp from
  // its update.
  GameObject::Create("lantern").Add<Failing>();
  GameObject::Create("lamp").Add<Witness>();
  LogCapture log;
  stage.Step();
  EXPECT_THAT(log.Texts(), ElementsAre(testing::AllOf(HasSubstr("Failing on \"lantern\""), HasSubstr("no oil"))));
  EXPECT_EQ(Calls().back(), "a update");
}

TEST_F(Objects, UpdateInTheOrderOfCreationEvenIfEnabledInBetween) {
  class Switch : public Component {
   public:
    void Update() override {
      for (auto* other : others) other->SetEnabled(true);
    }
    std::vector<Witness*> others;
  };
  auto& object = GameObject::Create("lamps");
  auto& older = object.Add<Witness>("older");
  auto& by = object.Add<Switch>();
  auto& younger = object.Add<Witness>("younger");
  object.Add<Witness>("last");
  // Gets the starts over with. A component enabled later without having started would have to wait
  // for its start and could not be updated in the same round.
  stage.Step();
  for (auto* witness : {&younger, &older}) witness->SetEnabled(false);
  // The disabled ones leave the update list here, so enabling them has to insert them again.
  stage.Steps(2);
  by.others = {&younger, &older};
  Calls();
  stage.Step();
  // Both are enabled during the update of the switch. The younger one comes after it in the order
  // of creation and is still updated in this round; the older one's place has passed, so it waits
  // for the next.
  EXPECT_THAT(Calls(), ElementsAre("younger on", "older on", "younger update", "last update"));
  stage.Step();
  EXPECT_THAT(Calls(), ElementsAre("older update", "younger update", "last update"));
}

TEST_F(Objects, NothingCanBeAddedToDestroyedOnes) {
  auto& room = GameObject::Create("room");
  auto& lamp = GameObject::Create("lamp");
  room.Destroy();
  lamp.Destroy();
  // The room was destroyed first, so it has already ended when the lamp's callbacks run. The first
  // two fail and are logged, and the third still runs.
  lamp.WhenEnded([&] { room.Add<Witness>(); });
  lamp.WhenEnded([&] { GameObject::Create("chair", &room.GetTransform()); });
  lamp.WhenEnded([&] { calls.push_back("the last one all the same"); });
  // Shows that the frame goes on as usual around the failures: one start, and an update in both
  // steps.
  GameObject::Create("passer").Add<Witness>("passer");
  Calls();
  LogCapture log;
  stage.Steps(2);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"room\" was destroyed"), HasSubstr("\"chair\" cannot be a child")));
  EXPECT_THAT(Calls(), ElementsAre("passer start", "passer update", "the last one all the same", "passer update"));
}

TEST_F(Objects, ReferencesEndWithTheirObjectAndNeverReferToAnother) {
  Ref<Witness> ref = GameObject::Create("lamp").Add<Witness>();
  const Ref<GameObject> object = ref->GetObject();
  ref->Destroy();
  EXPECT_TRUE(ref) << "alive until the end of the frame";
  stage.Step();
  EXPECT_FALSE(ref);
  // Use of an ended reference throws instead of reaching freed memory. Only the component was
  // destroyed, so the reference to its object remains valid.
  EXPECT_THROW(ref->name.clear(), MissingReferenceError);
  EXPECT_TRUE(ref == nullptr);
  EXPECT_TRUE(object);

  const auto dead = ref;
  // A new component may get the address of the dead one, so comparing bare addresses could match
  // by chance. The old reference must neither come alive again nor equal the new one.
  for (int i = 0; i < 10; ++i) {
    ref = GameObject::Create("other").Add<Witness>();
    EXPECT_FALSE(dead);
    EXPECT_FALSE(SameRef()(ref, dead));
  }
}

TEST_F(Objects, AChildDestroyedJustBeforeItsParentIsDestroyedOnce) {
  auto& room = GameObject::Create("room");
  auto& lamp = GameObject::Create("lamp", &room.GetTransform());
  lamp.Add<Witness>();
  stage.Step();
  Calls();
  // Both are queued, and the lamp is also part of the room's tree, so it could be reached twice.
  lamp.Destroy();
  room.Destroy();
  stage.Step();
  EXPECT_THAT(Calls(), ElementsAre("a update", "a off", "a destroy"));
}

TEST_F(Objects, DestroyCallbacksStillSeeTheWholeTree) {
  class Mourner : public Component {
    void OnDestroy() override {
      // A reference to the component itself must still work inside its own OnDestroy.
      const Ref<Component> self = *this;
      calls.push_back(self && GetObject().FindInChildren<Witness>(true) ? "whole" : "torn");
    }
  };
  auto& room = GameObject::Create("room");
  room.Add<Mourner>();
  GameObject::Create("lamp", &room.GetTransform()).Add<Witness>();
  Calls();
  room.Destroy();
  stage.Step(0);
  // The lamp is turned off before the first destroy callback runs, yet the room's callback still
  // finds it, because parents are destroyed before their children.
  EXPECT_THAT(Calls(), ElementsAre("a start", "a update", "a off", "whole", "a destroy"));
}

TEST_F(Objects, CallbacksDuringDestructionCanMoveAndWakeOthers) {
  class Chaos : public Component {
   public:
    void OnDisable() override { act(); }
    std::function<void()> act;
  };
  auto& room = GameObject::Create("room");
  auto& chaos = room.Add<Chaos>();
  auto& guest = GameObject::Create("guest", &room.GetTransform());
  auto& lamp = guest.Add<Witness>("lamp");
  auto& passer = GameObject::Create("passer");
  passer.Add<Witness>("passer");
  lamp.SetEnabled(false);
  // Runs while the room's tree is being switched off. The guest leaves too late and is destroyed
  // all the same, the passer is drawn in, and the lamp is turned on and has to be turned off
  // again.
  chaos.act = [&] {
    guest.GetTransform().SetParent(nullptr);
    passer.GetTransform().SetParent(&room.GetTransform());
    lamp.SetEnabled(true);
  };
  Calls();
  room.Destroy();
  stage.Step(0);
  // Order and further calls are left open, as the passer also gets its start and update.
  EXPECT_THAT(Calls(), testing::IsSupersetOf({"lamp on", "lamp off", "lamp destroy", "passer off", "passer destroy"}));
  // The guest was a root when it died, so the list of roots must have dropped it.
  EXPECT_THAT(Scenes::Active().Roots(), testing::IsEmpty());
}

TEST(LayersTest, MasksAreWrittenAsNames) {
  Layers::SetNames({"default", "blocks", "spirits"});
  const auto mask = Layers::Mask({"default", "spirits"});
  // Layers are numbered by their place in the list of names: "blocks" is 1 and "spirits" is 2. A
  // negative number is simply not in the mask.
  EXPECT_TRUE(mask.Has(2));
  EXPECT_FALSE(mask.Has(1));
  EXPECT_FALSE(mask.Has(-1));
  EXPECT_THAT(LayerMask::Names::Write(mask), ElementsAre("default", "spirits"));
  // A default mask is written as the single word "all", not as an empty list.
  EXPECT_THAT(LayerMask::Names::Write({}), ElementsAre("all"));
  LayerMask read;
  LayerMask::Names::Read({"blocks"}, read);
  EXPECT_EQ(read, Layers::Mask({"blocks"}));
  // A misspelt name is an error rather than a layer left out in silence.
  EXPECT_THROW(LayerMask::Names::Read({"blokcs"}, read), KeyMissingError);
  Layers::SetNames({"default"});
}

TEST_F(Objects, EndEverythingTheyOwn) {
  auto& lamp = GameObject::Create("lamp").Add<Witness>();
  int ended = 0;
  lamp.WhenEnded([&] { ++ended; });
  // Switching off is not an end: the callback waits for the destruction.
  lamp.GetObject().SetActive(false);
  EXPECT_EQ(ended, 0);
  lamp.GetObject().Destroy();
  stage.Step();
  EXPECT_EQ(ended, 1);
}

TEST_F(Objects, AreFoundByTypeInTreeOrder) {
  auto& room = GameObject::Create("room");
  auto& shelf = GameObject::Create("shelf", &room.GetTransform());
  GameObject::Create("lamp", &shelf.GetTransform()).Add<Witness>("first");
  GameObject::Create("lamp", &room.GetTransform()).Add<Witness>("second");
  // The search goes down each branch before the next one, so the deeper lamp on the shelf comes
  // before the lamp beside it.
  EXPECT_EQ(room.FindInChildren<Witness>()->name, "first");
  EXPECT_EQ(room.FindAllInChildren<Witness>().size(), 2u);
  EXPECT_EQ(Scenes::Find<Witness>()->name, "first");
  // The search through the parents begins with the object itself, hence "lamp" and not "shelf".
  EXPECT_EQ(shelf.Child(0).FindInParents<Transform>()->Name(), "lamp");
  // Hides the whole branch from searches, unless they ask for inactive objects with `true`.
  shelf.SetActive(false);
  EXPECT_EQ(room.FindInChildren<Witness>()->name, "second");
  EXPECT_EQ(room.FindInChildren<Witness>(true)->name, "first");
  EXPECT_THROW(room.Get<Witness>(), KeyMissingError);
}

TEST_F(Objects, TransformsConvertThereAndBackThroughMirroredAndTurnedParents) {
  auto& parent = GameObject::Create("parent").GetTransform();
  parent.SetLocalPosition({3, 4, 1});
  parent.SetLocalRotation(30);
  // The negative x mirrors the child's space, which together with the rotation makes the way back
  // harder than a plain shift.
  parent.SetLocalScale({-2, 0.5f});
  auto& child = GameObject::Create("child", &parent).GetTransform();
  child.SetLocalPosition({1, 1, 0});
  child.SetLocalRotation(45);
  EXPECT_EQ(child.ToLocal(child.ToWorld({0.3f, -2, 0})), Vec3(0.3f, -2, 0));

  const auto before = child.Position();
  // By default the world position is kept. With `false` the local values are kept instead, so the
  // former world position becomes the local one.
  child.SetParent(nullptr);
  EXPECT_EQ(child.Position(), before);
  child.SetParent(&parent, false);
  EXPECT_EQ(child.LocalPosition(), before) << "local values kept";
  // A parent below its own child would close a circle.
  EXPECT_THROW(parent.SetParent(&child), InvalidOperationError);

  child.SetPosition({7, 7, 0});
  const auto version = child.Version();
  // Moving only the parent must also change the version of the child, as its world position
  // depends on both.
  parent.SetLocalPosition({});
  EXPECT_NE(child.Version(), version);
  EXPECT_FALSE(child.Position() == Vec3(7, 7, 0));
}

class Scene : public Objects {
 protected:
  void SetUp() override {
    // Only "nowhere" is missing. "broken" exists but throws while it is built, after the old scene
    // is gone.
    Scenes::SetSource({[](const std::string& name) { return name != "nowhere"; },
                       [](engine::Scene& scene) {
                         if (scene.Name() == "broken") throw Error("half written");
                         GameObject::Create(scene.Name()).Add<Witness>(scene.Name());
                         calls.push_back("built");
                       }});
    Objects::SetUp();
  }
  // The source is global and would otherwise stay set for the tests that follow.
  void TearDown() override { Scenes::SetSource({}); }
};

TEST_F(Scene, ReplacesTheOldOneBeforeItWakesAndReportsCompletionLast) {
  GameObject::Create("old").Add<Witness>("old");
  stage.Step();
  Calls();
  Scenes::Load("map", [](bool isLoaded) { calls.push_back(isLoaded ? "done" : "failed"); });
  EXPECT_THAT(Calls(), ElementsAre());
  stage.Step();
  // The load comes before the updates of the step: the old witness gets no further update, while
  // the new one starts and updates in the same step.
  EXPECT_THAT(Calls(),
              ElementsAre("old off", "old destroy", "built", "map awake", "map on", "done", "map start", "map update"));
}

// Like a lamp that tries to light up once more when destroyed.
TEST_F(Objects, CannotBeEnabledDuringDestruction) {
  class Stubborn final : public Witness {
   public:
    using Witness::Witness;
    void OnDestroy() override {
      Witness::OnDestroy();
      SetEnabled(false);
      // Would bring another "on" and "off" if an ending component could still be woken.
      SetEnabled(true);
    }
  };
  auto& object = GameObject::Create("lamp");
  // Covers both ways to go: this one is destroyed alone in the first step, "b" later together with
  // its object.
  object.Add<Stubborn>().Destroy();
  object.Add<Stubborn>("b");
  stage.Step();
  object.Destroy();
  Calls();
  stage.Steps(2);
  EXPECT_THAT(Calls(), ElementsAre("b update", "b off", "b destroy"));
}

TEST_F(Scene, KeptObjectsSurviveUntilTheyAreMovedBack) {
  auto& window = GameObject::Create("window");
  const Ref<GameObject> ref = window;
  Scenes::Keep(window);
  for (const auto* name : {"a", "b"}) {
    Scenes::Load(name);
    stage.Step();
    EXPECT_TRUE(ref);
  }
  // Back in the active scene, the window goes with it at the next load.
  Scenes::MoveToActive(window);
  Scenes::Load("c");
  stage.Step();
  EXPECT_FALSE(ref);
}

TEST_F(Scene, AMissingOrBrokenOneIsReportedAndTheNextLoadWorks) {
  LogCapture log;
  std::vector<bool> results;
  for (const auto* name : {"nowhere", "broken", "map"}) {
    Scenes::Load(name, [&](bool isLoaded) { results.push_back(isLoaded); });
    stage.Step();
  }
  // A failed load must not block the next one, and each callback gets its own result.
  EXPECT_THAT(results, ElementsAre(false, false, true));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("nowhere"), HasSubstr("half written")));
}

TEST_F(Scene, OneFailingCallbackStopsNoOther) {
  LogCapture log;
  Scenes::Load("map", [](bool) { throw Error("no bed"); });
  stage.Step();
  // The callback failed after the load was complete, so the scene remains.
  EXPECT_EQ(Scenes::Active().Name(), "map");
  Owner owner;
  int saved = 0;
  Stage::Quitting().Subscribe(owner, [] { throw Error("no pen"); });
  Stage::Quitting().Subscribe(owner, [&] { ++saved; });
  stage.Quit();
  EXPECT_EQ(saved, 1);
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("no bed"), HasSubstr("no pen")));
}

class Recorder : public System {
  void ReadInput() override { Note("input"); }
  void PhysicsStep(float) override { Note("physics"); }
  void Animate() override { Note("animate"); }
  void Layout() override { Note("layout"); }
  void Draw() override { Note("draw"); }
  void Note(const char* step) {
    if (isNoting) calls.push_back(step);
  }

 public:
  // Off by default, so that the steps do not turn up in tests that compare the calls exactly.
  bool isNoting = false;
};
REGISTER_SYSTEM(Recorder, Basics);

TEST_F(Objects, AFrameRunsItsStepsInOrder) {
  Owner owner;
  const auto note = [&](Subject<Unit>& ticks, const char* name) {
    ticks.Subscribe(owner, [name](Unit) { calls.push_back(name); });
  };
  note(Loop::FixedUpdated(), "fixed");
  note(Loop::Updated(), "updated");
  note(Loop::LateUpdated(), "late");
  GameObject::Create("lamp").Add<Witness>();
  GetSystem<Recorder>().isNoting = true;
  Calls();
  stage.Step(0.04f);
  // A step of 0.04 holds two fixed rounds, each followed by physics, and the start comes before
  // them. The subscribers of the loop are called after the components' own updates.
  EXPECT_THAT(Calls(), ElementsAre("input", "a start", "fixed", "physics", "fixed", "physics", "a update", "updated",
                                   "animate", "late", "layout", "draw"));
  // Too short for a fixed round, and `false` leaves out the drawing.
  stage.Step(0.01f, false);
  EXPECT_THAT(Calls(), ElementsAre("input", "a update", "updated", "animate", "late", "layout"));
}

TEST_F(Objects, MoveAndChangeLayersAsTrees) {
  auto& root = GameObject::Create("root").GetTransform();
  auto& child = GameObject::Create("child", &root).GetTransform();
  auto& other = GameObject::Create("other").GetTransform();
  // The child is listed as well as its parent: moved by itself and then carried along, it would
  // end at (2, 4, 0).
  SceneUtil::OffsetRoots({&child, &root, &other}, {1, 2, 0});
  for (auto* moved : {&child, &root, &other}) EXPECT_EQ(moved->Position(), Vec3(1, 2, 0));

  LayerUtil::SetLayerRecursive(root.GetObject(), 5);
  EXPECT_EQ(child.GetObject().Layer(), 5);
}

TEST(SceneUtil, ReadsGuidsFromTheirBytes) {
  EXPECT_EQ(SceneUtil::GuidFromHex("00112233445566778899AABBCCDDEEFF"), "33221100-5544-7766-8899-aabbccddeeff");
  // The second has only 31 digits; the third has the right length, but "x" is no hex digit.
  for (const char* const bad : {"", "00112233445566778899aabbccddeef", "0x112233445566778899aabbccddeeff"}) {
    EXPECT_THROW(SceneUtil::GuidFromHex(bad), FormatError) << bad;
  }
}

}  // namespace
}  // namespace engine
