/*
 * Checks the progression without running a scene: the signals of a started flow are collected in a
 * list, and the test itself sets the active scene, the readiness and the movement of the shutter.
 * The stage is not stepped, since the tasks continue within these calls and their results can be
 * checked right after.
 */
#include "flow/steps/level_progression.h"

#include <gmock/gmock.h>

#include "app/saved/player_flags.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/shutters/shutter_for_test.h"
#include "flow/shutters/window_stack.h"
#include "foundation/models/three_value_model.h"

namespace flow {
namespace {

using namespace engine;
using foundation::SceneId;
using testing::ElementsAre;
using testing::IsEmpty;

struct LevelProgressionTest : testing::Test {
  LevelProgressionTest() {
    // "gone" is listed but not added, so it can't be loaded and has to be skipped.
    levels.listed = {"one", "gone", "two"};
    levels.Add("one");
    levels.Add("two");
    app.StartFlow().Signals.Subscribe(test, [this](SceneId scene) { asked.push_back(scene); });
  }
  // Empties the list as it is read, so each expectation sees only the signals since the last one.
  std::vector<SceneId> Asked() { return std::exchange(asked, {}); }

  TemporaryFolder folder;
  LogCapture log;
  Stage stage;
  Owner test;
  std::vector<SceneId> asked;
  foundation::ThreeValueModel app;
  app::PlayerFlags player;
  TestAreas levels{"Tutorial"}, maps{"Production"}, own{"Local"};
  AreaContext areas{Named<app::AreaLoader, "Local">(own)};
  WindowStack windows;
  LevelProgression progression{app,
                               player,
                               areas,
                               windows,
                               Named<app::AreaLoader, "Tutorial">(levels),
                               Named<app::AreaLoader, "Production">(maps)};
};

TEST_F(LevelProgressionTest, ContinuesWithTheLevelThatThePlayerHadReached) {
  player.LevelIndex.Set(1);  // it is missing: the next one is shown
  EXPECT_TRUE(progression.TryStart());
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Tutorial));
  EXPECT_EQ(areas.PendingArea->GetId(), "two");
  EXPECT_EQ(areas.Loader, &levels);
  EXPECT_EQ(player.LevelIndex.Value(), 2);
}

TEST_F(LevelProgressionTest, ReplacesTheLevelBehindTheShutterOfTheScene) {
  TestShutter shutter;
  windows.Register(shutter, 1);
  progression.TryStart();
  // Drops the request for the tutorial scene, so that the last check can show that replacing a
  // level asks for no scene.
  Asked();
  app.ActiveScene.Set(SceneId::Tutorial);
  auto& flow = *app.Reference.Value();
  flow.ExternalReady.Set(true);
  // The tutorial scene is active now, so index 2, "two", is published in place.
  player.LevelIndex.Set(2);
  EXPECT_EQ(areas.PendingArea->GetId(), "one") << "still seen";
  // Lets ReplaceLevelAsync go on to publish, which also changes PendingArea.
  shutter.isMoved.Publish();
  EXPECT_EQ(areas.PendingArea->GetId(), "two");
  EXPECT_EQ(shutter.state.Value(), StackWindowState::Shown);
  // ExternalReady is already set, so this completes the readiness that the shutter waits for.
  flow.StepsReady.Set(true);
  EXPECT_EQ(shutter.state.Value(), StackWindowState::Hiding);
  EXPECT_THAT(Asked(), IsEmpty());
  windows.Unregister(shutter, 1);
}

TEST_F(LevelProgressionTest, EndsOnTheFirstMapForGood) {
  player.LevelIndex.Set(2);
  progression.TryStart();
  Asked();
  // The index goes from 2 to 3, the size of the list, which ends the levels.
  progression.Advance();
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Map));
  EXPECT_EQ(areas.CurrentArea, maps.map);
  EXPECT_EQ(areas.Code, SceneId::Menu);
  EXPECT_FALSE(progression.TryStart());

  progression.Reset();
  EXPECT_THAT(Asked(), ElementsAre(SceneId::Loading));
  // Reset has cleared Finished and the index, so the start succeeds again, from "one".
  EXPECT_TRUE(progression.TryStart());
  EXPECT_EQ(areas.PendingArea->GetId(), "one");
}

}  // namespace
}  // namespace flow
