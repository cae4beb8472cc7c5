/*
 * Tests whole scene changes by means of a diary, in which the fake scene source and the shutter
 * write down what happens in order. Go plays the frames and hands over the entries made since the
 * last call, so each expectation covers one stretch of time. Scenes come from a source that loads
 * any name except those in the missing set.
 */
#include "flow/scenes/scene_loader.h"

#include <gmock/gmock.h>

#include <set>

#include "engine/base/log.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "flow/scenes/scene_list.h"
#include "flow/scenes/scene_load_state.h"
#include "flow/shutters/shutter_for_test.h"
#include "flow/shutters/window_stack.h"

namespace flow {
namespace {

using namespace engine;
using namespace foundation;
using testing::ElementsAre;
using testing::IsEmpty;

struct SceneLoaderTest : testing::Test {
  SceneLoaderTest() {
    Scenes::SetSource({[this](const std::string& name) { return !missing.contains(name); },
                       [this](Scene& scene) {
                         diary.push_back(scene.Name());
                         // Each real scene brings its own flow, as in the game, but that is not
                         // fully ready until Go sets StepsReady. The transition scene has none.
                         if (scene.Name() != "transition") app.StartFlow().ExternalReady.Set(true);
                       }});
    // Layer 0 is the one that the loader waits for.
    windows.Register(shutter, 0);
    shutter.state.Changes().Subscribe(test, [this](StackWindowState state) {
      if (state == StackWindowState::Shown) diary.push_back("closed");
      if (state == StackWindowState::Hidden) diary.push_back("open");
    });
    app.StartFlow();
    // Gives the loader a scene to return to when a change fails.
    app.ActiveScene.Set(SceneId::Menu);
    loader.Construct(app, windows, scenes, state);
  }
  // Some frames, in which the shutter moves and the scene gets ready.
  std::vector<std::string> Go(bool isReady = true) {
    // Enough frames for a whole change, as the shutter needs a signal for each of its moves.
    for (int i = 0; i < 12; ++i) {
      shutter.isMoved.Publish();
      if (isReady) app.Reference.Value()->StepsReady.Set(true);
      stage.Step();
    }
    // Leaves the diary empty for the next call.
    return std::exchange(diary, {});
  }
  // Looks up the flow anew each time, as a loaded scene replaces it.
  void Ask(SceneId scene) { app.Reference.Value()->RaiseSignal(scene); }

  LogCapture log;
  Stage stage;
  Owner test;
  ThreeValueModel app;
  WindowStack windows;
  SceneList scenes;
  SceneLoadState state;
  TestShutter shutter;
  std::set<std::string> missing;
  std::vector<std::string> diary;
  SceneLoader& loader = GameObject::Create("loader").Add<SceneLoader>();
  // Loading a scene would otherwise destroy the loader's object in the middle of its work. The
  // comma expression runs the call as soon as the loader exists.
  const int kept = (Scenes::Keep(loader.GetObject()), 0);
};

TEST_F(SceneLoaderTest, ChangesScenesBehindTheShutterOneAfterAnother) {
  Ask(SceneId::Map);
  Ask(SceneId::Level);
  Ask(SceneId::Map);
  Ask(SceneId::Level);
  // There is no "open" yet: StepsReady is not set, so the shutter stays closed over the map.
  EXPECT_THAT(Go(false), ElementsAre("closed", "transition", "map")) << "waits until it is ready";
  EXPECT_EQ(app.ActiveScene.Value(), SceneId::Map);
  Go();
  EXPECT_THAT(Go(), IsEmpty()) << "each once";
  EXPECT_EQ(app.ActiveScene.Value(), SceneId::Level);
  EXPECT_EQ(shutter.state.Value(), StackWindowState::Hidden);
}

TEST_F(SceneLoaderTest, ReturnsFromAMissingSceneAndHandlesTheNextRequest) {
  missing = {"map"};
  Ask(SceneId::Map);
  // The missing map leaves no entry. The second "transition" belongs to the way back to the menu.
  EXPECT_THAT(Go(), ElementsAre("closed", "transition", "transition", "menu", "open"));
  EXPECT_THAT(log.Texts(), testing::Contains("there is no scene \"map\""));
  Ask(SceneId::Level);
  EXPECT_THAT(Go(), ElementsAre("closed", "transition", "level", "open"));

  app.ActiveScene.Set(SceneId::Loading);
  Ask(SceneId::Map);
  Go();
  EXPECT_EQ(app.ActiveScene.Value(), SceneId::Menu) << "loading would request the map again, endlessly";
}

TEST_F(SceneLoaderTest, ASceneThatNeverGetsReadyIsShownAfterATimeout) {
  Ask(SceneId::Map);
  Go(false);
  // One second more than the loader's longest wait of 30.
  stage.Step(31);
  EXPECT_THAT(Go(false), ElementsAre("open"));
  EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

TEST_F(SceneLoaderTest, AListedSceneIsLoadedFromItsAddress) {
  // The transition scene is not listed, so it is still loaded under its own name.
  scenes.Scenes = {{SceneId::Map, "maps/first"}};
  Ask(SceneId::Map);
  EXPECT_THAT(Go(), ElementsAre("closed", "transition", "maps/first", "open"));
}

}  // namespace
}  // namespace flow
