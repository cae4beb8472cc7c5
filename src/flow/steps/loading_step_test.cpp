/*
 * Builds the loading scene from JSON in a temporary folder and watches the width of the bar and
 * the scene asked for. Fetching "lamp" first fails, which holds the bar at the end of its warm-up,
 * and then succeeds, which lets the step go on.
 */
#include "flow/steps/loading_step.h"

#include <gmock/gmock.h>

#include "app/saved/player_flags.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/ui/canvas.h"
#include "flow/area_context.h"
#include "flow/areas_for_test.h"
#include "flow/shutters/window_stack.h"
#include "flow/steps/level_progression.h"
#include "foundation/models/three_value_model.h"

namespace flow {
namespace {

using namespace engine;
using namespace foundation;

struct LoadingStepTest : testing::Test {
  LoadingStepTest() {
    // The bar is 200 wide, so the expected widths are the progress times 200. The fill gets no
    // size here and keeps its initial width of 100 until the step first sets it.
    Files::Write(folder.Path() + "/loading.json", R"({
      "name": "loading", "Canvas": {}, "LoadingStep": {"downloadKeys": ["lamp"], "progressFrame": "#bar", "progressFill": "#fill"},
      "children": [{"name": "bar", "RectTransform": {"size": [200, 20]}, "children": [{"name": "fill", "RectTransform": {}}]}]
    })");
    Files::Write(folder.Path() + "/lamp.json", R"({"name": "lamp"})");
    Content::SetFolder(folder.Path());
    container.Bind<ThreeValueModel>().From(app);
    container.Bind<FlowModel>().From(app.StartFlow());
    container.Bind<ui::WindowModel>();
    container.Bind<app::PlayerFlags>();
    container.Bind<WindowStack>();
    container.Bind<AreaContext>();
    container.Bind<LevelProgression>();
    // One loader serves all three names, so levels and maps come from the same list.
    for (const char* name : {"Local", "Tutorial", "Production"}) {
      container.Bind<app::AreaLoader>().Named(name).From(areas);
    }
    areas.Add("one");
    areas.listed = {"one"};
    app.Reference.Value()->Signals.Subscribe(test, [this](SceneId scene) { asked = scene; });
  }
  // The content folder is a static setting, which would otherwise still point to this fixture's
  // folder in the next test.
  ~LoadingStepTest() override { Content::SetFolder({}); }

  TemporaryFolder folder;
  LogCapture log;
  Stage stage;
  Owner test;
  ThreeValueModel app;
  TestAreas areas{"Tutorial"};
  // Neither way out of the step asks for Loading, so this value means that nothing was asked for
  // yet.
  SceneId asked = SceneId::Loading;
  Container container;
};

TEST_F(LoadingStepTest, FillsTheBarThenContinues) {
  // Set before the step exists, so that its first attempt already fails.
  Assets::SetFailing("lamp");
  MakeFromPrefab<LoadingStep>(container, *Assets::Find<GameObject>("loading"));
  const auto width = [&] { return Scenes::FindByName("fill")->Get<RectTransform>().FullSize().x; };
  stage.Steps(3);
  EXPECT_TRUE(app.Reference.Value()->StepsReady.Value());
  EXPECT_EQ(width(), 100) << "waits for the start of the program";

  app.Phase.Set(AppPhase::Running);
  float last = 0;
  for (int i = 0; i < 60; ++i) {
    stage.Step();
    EXPECT_GE(width(), last);
    last = width();
  }
  // The warm-up share of 0.3 times 200; a failed download adds nothing to it.
  EXPECT_FLOAT_EQ(last, 60) << "cannot be fetched";
  EXPECT_EQ(asked, SceneId::Loading);

  Assets::SetFailing("lamp", false);
  // Five steps of one second outlast the pause of three seconds before the next attempt.
  stage.Steps(5, 1);
  EXPECT_EQ(width(), 200);
  // This player hasn't finished the first levels, so TryStart leads there and the map isn't asked
  // for.
  EXPECT_EQ(asked, SceneId::Tutorial);
}

}  // namespace
}  // namespace flow
