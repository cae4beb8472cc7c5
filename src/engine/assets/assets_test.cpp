/*
 * Exercises Assets end to end: prefabs, scenes, settings, folders, labels and loads by handle. A
 * test writes small files into a temporary content folder, asks Assets for them, and checks the
 * resulting objects and usually the captured log too. Files have to be written before they are
 * asked for. Loads by handle and scene loads finish only as the stage steps, so those tests step
 * it before they look at results.
 */
#include "engine/assets/assets.h"

#include <gmock/gmock.h>

#include "engine/assets/asset_type.h"
#include "engine/assets/component_type.h"
#include "engine/assets/content.h"
#include "engine/assets/instantiate.h"
#include "engine/assets/object_file.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// Keeps just the path it was made from and never opens the file, so empty files serve as pictures.
struct Picture : Object {
  explicit Picture(std::string f) : file(std::move(f)) {}
  std::string file;
};
REGISTER_ASSET_FILE(Picture, ".png .jpg", std::make_shared<Picture, const std::string&>);

class Door : public Component {
 public:
  static auto Fields() {
    return FieldList(Field("panel", &Door::panel), Field("lock", &Door::lock), Field("speed", &Door::speed),
                     Field("picture", &Door::picture), Field("key", &Door::key));
  }
  // Counting wake-ups tells a prefab, which stays at 0, from a living copy, which has 1.
  void Awake() override { ++woken; }

  Ref<Transform> panel;
  Ref<Door> lock;
  float speed = 1;
  Ref<Picture> picture;
  Ref<GameObject> key;  // a prefab
  int woken = 0;
};
REGISTER_COMPONENT(Door);

// The initial door of 1 also marks an asset that got nothing from a file; the files that set a
// door for Single use another number.
class Prices : public Asset {
 public:
  static auto Fields() { return FieldList(Field("door", &Prices::door), Field("next", &Prices::next)); }
  int door = 1;
  Ref<Prices> next;
};
REGISTER_ASSET(Prices);

// Members are destroyed in reverse order, so the owner ends its loads while the stage still
// exists, and the folder goes last.
struct AssetsTest : testing::Test {
  AssetsTest() { Content::SetFolder(folder.Path() + "/content"); }
  // The path contains "/content/", so a slash is found even for a bare name such as "a.png"; the
  // folder created is then content itself.
  void Write(const std::string& file, std::string_view text) {
    const std::string path = folder.Path() + "/content/" + file;
    Files::CreateFolder(path.substr(0, path.rfind('/')));
    Files::Write(path, text);
    Content::SetFolder(folder.Path() + "/content");
  }

  TemporaryFolder folder;
  Stage stage;
  Owner owner;
  LogCapture log;
};

// The panel has two Doors, which its name alone cannot tell apart, so the second carries the id
// "second" for "#second" to find. "#door" points back up at the root by its name, making the two
// locks a cycle.
constexpr const char* DoorFile = R"({
  "name": "door", "position": [3, 4], "rotation": 90, "scale": 2,  // comments are welcome
  "Door": {"panel": "#panel", "lock": "#second", "picture": "pictures/door", "speed": 0.5},
  "children": [
    {"name": "panel", "active": false, "Door": [{}, {"#": "second", "enabled": false, "lock": "#door"}]}
  ]
})";

TEST_F(AssetsTest, APrefabNamesItsPartsAndAssets) {
  Write("pictures/door.jpg", "");
  Write("props/door.json", DoorFile);
  Door* const prefab = Assets::Find<Door>("props/door");
  ASSERT_TRUE(prefab);
  EXPECT_EQ(prefab->woken, 0);
  EXPECT_TRUE(Scenes::FindAll<Door>(true).empty());

  Door& door = Instantiate(*prefab);
  EXPECT_EQ(door.woken, 1);
  // Two numbers for a position leave z at 0, and a single number for the scale counts for both
  // axes.
  EXPECT_EQ(door.GetTransform().LocalPosition(), Vec3(3, 4, 0));
  EXPECT_EQ(door.GetTransform().LocalScale(), (Vec2{2, 2}));
  EXPECT_EQ(door.speed, 0.5f);
  EXPECT_EQ(door.picture->file, Content::Folder() + "/pictures/door.jpg");
  GameObject& panel = door.GetObject().Child(0);
  // References within the prefab must lead to the copy's own parts, not back to those of the
  // prefab.
  EXPECT_EQ(door.panel.Get(), &panel.GetTransform());
  EXPECT_EQ(door.lock.Get(), panel.FindAll<Door>()[1]);
  EXPECT_EQ(door.lock->lock.Get(), &door);
  EXPECT_FALSE(door.lock->IsEnabled());
}

TEST_F(AssetsTest, ASceneBuiltFromItsFilePlacesPrefabsWithChangedFields) {
  Write("props/door.json", R"({"name": "door", "Door": {"speed": 3}, "children": [{"name": "panel"}]})");
  // "#right" is used before that object appears in the list, and "#left/panel" reaches a child
  // that comes from a prefab, so references can only be resolved once the objects exist. The left
  // door gives no speed and keeps the prefab's 3.
  Write("scenes/hall.json", R"({"objects": [
    {"name": "left", "prefab": "props/door", "Door": {"lock": "#right"}, "changes": {"panel": {"active": false}}},
    {"name": "right", "prefab": "props/door", "position": [5, 0], "Door": {"speed": 4, "panel": "#left/panel"}}
  ]})");
  Scenes::SetSource(Assets::SceneFiles());
  bool isLoaded = false;
  Scenes::Load("hall", [&](bool is) { isLoaded = is; });
  stage.Step();
  EXPECT_TRUE(isLoaded);
  EXPECT_THAT(log.Texts(), ElementsAre());
  ASSERT_EQ(Scenes::Active().Roots().size(), 2u);
  const auto doors = Scenes::FindAll<Door>();
  ASSERT_EQ(doors.size(), 2u);
  EXPECT_EQ(doors[0]->speed, 3);
  EXPECT_EQ(doors[0]->lock.Get(), doors[1]);
  EXPECT_FALSE(doors[0]->GetObject().Child(0).IsActiveSelf());
  EXPECT_EQ(doors[1]->speed, 4);
  EXPECT_EQ(doors[1]->panel.Get(), &doors[0]->GetObject().Child(0).GetTransform());
  EXPECT_EQ(doors[1]->woken, 1);
}

TEST_F(AssetsTest, ABrokenFileIsReportedInOneLineAndCreatesNothing) {
  // The files are named x0, x1 and so on by position, and the sixth case uses x0 as its prefab, so
  // the first case must stay first. The unfinished text in the seventh is 22 characters long,
  // hence the error at column 23, just past its end.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"name": "a", "children": [{"name": "b", "Dor": {}}]})", R"(b: no component "Dor")"},
      {R"({"name": "a", "Door": {"speed": "fast"}})", R"(a.Door.speed: expected a number, found "fast")"},
      {R"({"name": "a", "Door": {"panel": "#b"}})", R"(a.Door.panel: there is no object "b")"},
      {R"({"name": "a", "layer": "moon"})", R"(a.layer: no layer "moon")"},
      {R"({"name": "a", "postion": [1, 2]})", R"(a: objects have no "postion")"},
      {R"({"name": "a", "prefab": "x0"})", R"(a.prefab: x0.json: b: no component "Dor")"},
      {R"({"name": "a", "Door": )", "line 1, column 23: syntax error"},
      {R"({"type": "Price"})", R"(there is no type of asset called "Price")"},
      {R"({"type": "Prices", "door": true})", "door: expected a whole number, found true"},
  };
  int i = 0;
  for (const auto& [text, problem] : cases) {
    const std::string name = "x" + std::to_string(i++);
    Write(name + ".json", text);
    log.Clear();
    EXPECT_EQ(Assets::Find<GameObject>(name), nullptr);
    // The second request must fail as well without adding a line to the log.
    EXPECT_EQ(Assets::Find<GameObject>(name), nullptr);
    EXPECT_THAT(log.Texts(), ElementsAre(StartsWith(name + ".json: " + problem)));
  }
  stage.Step();
  EXPECT_EQ(Scenes::FindByName("a"), nullptr);

  Write("scenes/broken.json", R"({"objects": [{"name": "a", "Dor": {}}]})");
  Scenes::SetSource(Assets::SceneFiles());
  // Stands for the scene that is open; it has to survive, since a broken scene is noticed before
  // anything is unloaded.
  GameObject& old = GameObject::Create("old");
  log.Clear();
  Scenes::Load("broken");
  stage.Step();
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr(R"(scenes/broken.json: a: no component "Dor")")));
  EXPECT_EQ(Scenes::FindByName("old"), &old);
}

TEST_F(AssetsTest, MissingAndBrokenPartsAreLeftOut) {
  Write("broken.json", "");
  // A broken prefab drops only the child that uses it, along with that child's own children, so
  // "c" is the one left. Its key names the same broken file, which is not logged again, and its
  // panel names the dropped "a" and stays empty without a message.
  Write("hall.json", R"({"name": "hall", "children": [
    {"name": "a", "prefab": "broken", "Door": {"speed": 2}, "children": [{"name": "b"}]},
    {"name": "c", "Door": {"key": "broken", "picture": "../d", "panel": "#a", "lock": "#c", "speed": 3}}
  ]})");
  GameObject* const hall = Assets::Find<GameObject>("hall");
  ASSERT_TRUE(hall);
  ASSERT_EQ(hall->ChildCount(), 1);
  const Door& door = hall->Child(0).Get<Door>();
  EXPECT_EQ(door.speed, 3);
  EXPECT_EQ(door.lock.Get(), &door);
  EXPECT_FALSE(door.key || door.picture || door.panel);
  EXPECT_THAT(log.Texts(), ElementsAre(StartsWith("hall.json: a.prefab: broken.json: line 1, column 1: syntax error"),
                                       R"(hall.json: c.Door.picture: there is no Picture "../d")"));
}

// Unlike an unknown component or object property, an unknown field leaves the prefab usable.
TEST_F(AssetsTest, AMisspeltFieldIsReported) {
  Write("a.json", R"({"name": "a", "Door": {"sped": 2}})");
  EXPECT_TRUE(Assets::Find<GameObject>("a"));
  EXPECT_THAT(log.Texts(), ElementsAre(R"(a.json: a.Door: there is no field "sped")"));
}

TEST_F(AssetsTest, ASingleAssetIsTheOldestOneOrElseTheConfiguredOne) {
  EXPECT_EQ(Assets::Single<Prices>(), nullptr);
  Write("config/Prices.json", R"({"type": "Prices", "door": 7, "next": "config/Prices"})");
  {
    const Prices made;
    const Prices second;
    EXPECT_EQ(Assets::Single<Prices>(), &made);
  }
  // Both assets died with the block, which emptied the reference that Single remembers, so it
  // searches again and reaches the file.
  Prices* const configured = Assets::Single<Prices>();
  ASSERT_TRUE(configured);
  EXPECT_EQ(configured->Name(), "Prices");
  EXPECT_EQ(configured->door, 7);
  // The file refers to itself, which must give the same object rather than another load.
  EXPECT_EQ(configured->next.Get(), configured);
}

TEST_F(AssetsTest, SettingsFromABrokenFileHaveDefaultValues) {
  Write("config/Prices.json", "");
  EXPECT_EQ(Assets::Single<Prices>()->door, 1);
  EXPECT_EQ(Assets::Single<Prices>()->door, 1);
  EXPECT_THAT(log.Texts(), ElementsAre(StartsWith("config/Prices.json: line 1")));
}

TEST_F(AssetsTest, AFolderListsItsAssetsOfAType) {
  Write("shop/b.json", R"({"type": "Prices", "door": 2})");
  Write("shop/a/c.json", R"({"type": "Prices", "door": 1})");
  Write("shop/door.json", R"({"name": "door"})");
  // Shares its first letters with the folder but lies outside it. The prefab door.json is inside
  // but of another type, and "shop/a/c" sorts before "shop/b", giving 1, 2.
  Write("shopping.json", R"({"type": "Prices"})");
  std::vector<int> doors;
  for (const Prices* prices : Assets::FindAll<Prices>("shop")) doors.push_back(prices->door);
  EXPECT_THAT(doors, ElementsAre(1, 2));
}

TEST_F(AssetsTest, ALoadTakesAFrameAndIsUnloadedWithItsLastHandle) {
  Write("a.png", "");
  Assets::SetDelay(4);
  const auto handle = Assets::Load<Picture>(owner, "a");
  const auto other = Assets::Load<Picture>(owner, "a");
  int heard = 0;
  handle.Completed().Subscribe(owner, [&] { ++heard; });
  EXPECT_FALSE(handle.GetResult());
  stage.Step();
  // One of four frames has passed, so 1/4 is done; three more steps complete the load.
  EXPECT_EQ(handle.Percent(), 0.25f);
  EXPECT_EQ(handle.Status(), AssetStatus::Loading);
  stage.Steps(3);
  EXPECT_EQ(handle.Status(), AssetStatus::Succeeded);
  EXPECT_EQ(heard, 1);
  const Ref<Picture> picture = handle.GetResult();
  ASSERT_TRUE(picture);
  handle.Release();
  // A repeated release must not count twice, or it would use up the hold of the other handle and
  // unload the picture too early.
  handle.Release();
  EXPECT_TRUE(picture);
  other.Release();
  EXPECT_FALSE(picture);
}

TEST_F(AssetsTest, AFailedLoadThrowsEachTime) {
  Write("a.png", "");
  Assets::SetFailing("a");
  const auto failing = Assets::Load<Picture>(owner, "a");
  const auto missing = Assets::Load<Picture>(owner, "b");
  stage.Step();
  EXPECT_EQ(failing.Status(), AssetStatus::Failed);
  EXPECT_THROW(failing.GetResult(), IoError);
  EXPECT_THROW(failing.GetResult(), IoError);
  EXPECT_THROW(missing.GetResult(), KeyMissingError);
  Assets::SetFailing("a", false);
  // The failure is not remembered for the address: once it is no longer marked as failing, a new
  // load succeeds.
  const auto again = Assets::Load<Picture>(owner, "a");
  stage.Step();
  EXPECT_TRUE(again.GetResult());
}

// Takes the handle by value, so that the coroutine keeps its own while suspended; `files` is a
// reference and must outlive the task.
Task<> Await(Owner&, AssetListHandle<Picture> handle, std::vector<std::string>& files) {
  const auto pictures = co_await handle;
  for (const auto& picture : pictures) files.push_back(picture->file.substr(picture->file.rfind('/') + 1));
}

TEST_F(AssetsTest, LabelsAndAddressesLoadEachAssetOnce) {
  for (const char* file : {"a.png", "b.png", "c.png"}) Write(file, "");
  Write("d.json", R"({"name": "d"})");
  Write("labels.json", R"({"start": ["b", "d", "a"]})");
  std::vector<std::string> files;
  int count = 0;
  // The keys expand to a, then b, d, a, then c. The second "a" is skipped and "d" is no Picture,
  // which leaves three files and three calls.
  engine::Run(Await(owner, Assets::LoadAll<Picture>(owner, {"a", "start", "c"}, [&](Picture&) { ++count; }), files));
  stage.Step();
  EXPECT_THAT(files, ElementsAre("a.png", "b.png", "c.png"));
  EXPECT_EQ(count, 3);
}

TEST_F(AssetsTest, AnInstanceIsDestroyedWithItsOwner) {
  Write("props/door.json", R"({"name": "door", "Door": {}})");
  GameObject& parent = GameObject::Create("parent");
  const auto handle = Assets::Instantiate(owner, "props/door", &parent.GetTransform());
  stage.Step();
  const Ref<GameObject> instance = handle.GetResult();
  EXPECT_EQ(instance->Parent(), &parent);
  EXPECT_EQ(instance->Get<Door>().woken, 1);
  Assets::Instantiate(owner, "props/door");
  owner.Clear();  // during the second load
  // Steps past the point where the second load would have finished, to show that it creates no
  // door after its owner was cleared.
  stage.Steps(2);
  EXPECT_FALSE(instance);
  EXPECT_EQ(Scenes::Find<Door>(), nullptr);
}

}  // namespace
}  // namespace engine
