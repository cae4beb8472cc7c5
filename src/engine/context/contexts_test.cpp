/*
 * Loads small scenes from a temporary folder and checks the order in which services and components
 * come and go, then tests injection into copies of prefabs. Services and components append to the
 * shared `diary`, which the fixture clears before each test, so ElementsAre pins both what
 * happened and in which order.
 */
#include "engine/context/contexts.h"

#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/content.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> diary;

struct Camera : Component {};
REGISTER_COMPONENT(Camera);

struct Flow final : Owner, Initializable {
  // Recording the camera's name shows which scene's camera the service received.
  explicit Flow(Named<Camera, "World"> camera) { diary.push_back("flow sees " + camera->Name()); }
  ~Flow() override { diary.push_back("flow gone"); }
  void Initialize() override { diary.push_back("flow ready"); }
};

struct CameraInstaller : Installer {
  static auto Fields() { return FieldList(Field("world", &CameraInstaller::world)); }
  void Install(Container& container) override {
    container.Bind<Camera>().Named("World").From(*world);
    container.Bind<Flow>().NonLazy();
  }
  Ref<Camera> world;
};
REGISTER_COMPONENT(CameraInstaller);

struct Step : Component {
  void Construct(Flow& f) {
    flow = &f;
    diary.push_back("step constructed");
  }
  // The text depends on whether Construct ran first, so a wrong order shows up in the diary.
  void Awake() override { diary.push_back(flow ? "step awake" : "step awake with nothing"); }
  void OnDestroy() override { diary.push_back("step gone"); }
  Flow* flow = nullptr;
};
REGISTER_COMPONENT(Step);

struct ContextsTest : testing::Test {
  ContextsTest() {
    diary.clear();
    Files::CreateFolder(folder.Path() + "/scenes");
    for (const std::string name : {"map", "play"}) {
      // Doubled braces are fmt's escape for single ones. For "map", the camera is named "map eye"
      // and the installer refers to it as "#map eye".
      Files::Write(folder.Path() + "/scenes/" + name + ".json", fmt::format(R"({{"objects": [
        {{"name": "step", "Step": {{}}}},
        {{"name": "{} eye", "Camera": {{}}}},
        {{"name": "installers", "CameraInstaller": {{"world": "#{} eye"}}}}
      ]}})",
                                                                            name, name));
    }
    // This scene has a Step but no installer, so nothing binds the Flow that Step::Construct asks
    // for.
    Files::Write(folder.Path() + "/scenes/broken.json", R"({"objects": [{"name": "step", "Step": {}}]})");
    Content::SetFolder(folder.Path());
    Scenes::SetSource(Contexts::WithContainers(Assets::SceneFiles()));
  }
  TemporaryFolder folder;
  Stage stage;
};

TEST_F(ContextsTest, EachSceneGetsItsOwnServicesBeforeItWakes) {
  Scenes::Load("map", [](bool isLoaded) { diary.push_back(isLoaded ? "done" : "failed"); });
  stage.Step();
  EXPECT_THAT(diary, ElementsAre("flow sees map eye", "flow ready", "step constructed", "step awake", "done"));
  diary.clear();
  Scenes::Load("play");
  stage.Step();
  // The old component goes before the service it points to, and both are gone before the next
  // scene's services are created.
  EXPECT_THAT(diary, ElementsAre("step gone", "flow gone", "flow sees play eye", "flow ready", "step constructed",
                                 "step awake"));
  diary.clear();
  stage.Quit();
  EXPECT_THAT(diary, ElementsAre("step gone", "flow gone"));
}

TEST_F(ContextsTest, NothingWakesInASceneThatLacksAService) {
  const LogCapture log;
  Scenes::Load("broken", [](bool isLoaded) { diary.push_back(isLoaded ? "done" : "failed"); });
  stage.Step();
  // Neither "step constructed" nor "step awake" may appear: the failure has to come before any
  // waking.
  EXPECT_THAT(diary, ElementsAre("failed"));
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"step\": engine::(anonymous namespace)::Step: "
                                                 "engine::(anonymous namespace)::Flow is not bound")));
  EXPECT_TRUE(Scenes::Active().Roots().empty());
}

struct Area {
  int number;
};
struct Entry : Component {
  void Construct(const Area& a, Container& c) {
    number = a.number;
    container = &c;
    ++constructed;
  }
  // Fails the test if the component wakes before Construct or after more than one call of it.
  void Awake() override { EXPECT_EQ(constructed, 1); }
  int number = 0, constructed = 0;
  Container* container = nullptr;
};
REGISTER_COMPONENT(Entry);

TEST(Inject, CreatesObjectsFromPrefabsWithArguments) {
  Stage stage;
  GameObject& prefab = GameObject::Create("entry");
  prefab.SetActive(false);
  prefab.Add<Entry>();
  Container container;
  const Area area{7};
  // The container binds no Area; the 7 can only come from the argument given here.
  Entry& entry = MakeFromPrefab<Entry>(container, prefab, nullptr, area);
  EXPECT_EQ(entry.number, 7);
  EXPECT_EQ(entry.container, &container);
  Inject(entry.GetObject(), container);  // does nothing the second time, although no Area is bound now
  entry.GetObject().SetActive(true);

  const auto count = Scenes::AllRoots().size();
  // The prefab has no Step, so the lookup throws before a copy is made and the number of roots
  // stays the same.
  EXPECT_THROW(MakeFromPrefab<Step>(container, prefab), Error);
  EXPECT_EQ(Scenes::AllRoots().size(), count);
  EXPECT_THROW((container.Bind<Step>().From(InPrefab<Step>(nullptr)), container.Get<Step>()), MissingReferenceError);
}

TEST(Inject, ObjectsThatLackAServiceNeverWake) {
  Stage stage;
  GameObject& shelf = GameObject::Create("shelf");
  shelf.SetActive(false);
  // The prefab itself is active and sleeps only because of its shelf. A copy without a parent has
  // no such cover, so injection must hold it back.
  GameObject& prefab = GameObject::Create("entry", &shelf.GetTransform());
  prefab.Add<Entry>();
  Container container;
  EXPECT_THROW(MakeFromPrefab<Entry>(container, prefab), KeyMissingError);
  stage.Step();
  // Only the shelf is left. Had the copy woken, Entry::Awake would have failed the test, with
  // `constructed` still 0.
  EXPECT_EQ(Scenes::AllRoots().size(), 1u);
}

}  // namespace
}  // namespace engine
