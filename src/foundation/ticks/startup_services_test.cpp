/*
 * Checks the order of the slots, what a failure in one of them does to the others, the state set
 * by the first scene, and when a flow becomes ready. The tests of the services create a Stage
 * first, because the static accessors find the system that comes with it.
 */
#include "foundation/ticks/startup_services.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/container/container.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;

TEST(StartupServices, TickInTheOrderOfTheirSlots) {
  Stage stage;
  std::string order;
  Owner owner;
  const auto note = [&](TickScheduler& slot, char name) { slot.Subscribe(owner, [&order, name] { order += name; }); };
  // Subscribed from last to first, so the expected order can come only from the slots.
  note(StartupServices::LateUpdateTick(), '6');
  note(StartupServices::UpdateTick3(), '5');
  note(StartupServices::UpdateTick2(), '4');
  note(StartupServices::UpdateTick1(), '3');
  note(StartupServices::FixedTick3(), '2');
  note(StartupServices::FixedTick2(), '1');
  note(StartupServices::FixedTick1(), '0');
  // Two fixed steps fit in this frame: slots 0 to 2 run twice, then the update and late update
  // slots once, which gives 012, 012, 3456.
  stage.Step(2 * Stage::FixedStep);
  EXPECT_EQ(order, "0120123456");
}

TEST(StartupServices, AFailingSlotSkipsLaterSlotsForOneTick) {
  Stage stage;
  LogCapture log;
  Owner owner;
  int first = 0, second = 0;
  StartupServices::UpdateTick1().Subscribe(owner, [&] {
    ++first;
    throw Error("broken");
  });
  StartupServices::UpdateTick2().Subscribe(owner, [&] { ++second; });
  // The subscriber has no error handler, so its error leaves the first slot's Tick and the second
  // slot is not reached.
  stage.Step();
  EXPECT_EQ(second, 0);
  stage.Steps(2);
  // The error finished the first slot's stream, so its subscriber ran just once. The chain itself
  // was restored, so the second slot counted both later steps.
  EXPECT_EQ(first, 1);
  EXPECT_EQ(second, 2);
}

TEST(StartupServices, TheFirstSceneSetsTheModel) {
  Stage stage;
  auto& app = StartupServices::AppState();
  EXPECT_EQ(app.Phase.Value(), AppPhase::Starting);
  // This source accepts every name and adds nothing to the scene.
  Scenes::SetSource({[](auto&) { return true; }, [](Scene&) {}});
  // The first name differs from its SceneId in case; the second matches none and is expected to
  // read as Loading.
  for (const auto& [name, id] : {std::pair("MAP", SceneId::Map), std::pair("unknown", SceneId::Loading)}) {
    Scenes::Load(name);
    stage.Step();
    StartupServices::OnSceneStarted();
    EXPECT_EQ(app.ActiveScene.Value(), id) << name;
  }
  EXPECT_EQ(app.Phase.Value(), AppPhase::Running);
  EXPECT_EQ(Clock::TargetFrameRate(), 60);
}

TEST(FlowModel, IsReadyOnceTheStepsAndTheWindowsAre) {
  ThreeValueModel app;
  Container scene;
  scene.Bind<ThreeValueModel>().From(app);
  scene.Bind<FlowModel>().From([](ThreeValueModel& a) -> FlowModel& { return a.StartFlow(); });
  FlowModel& flow = *scene.Find<FlowModel>();
  Owner owner;
  std::vector<SceneId> asked;
  flow.Signals.Subscribe(owner, [&](SceneId scene) { asked.push_back(scene); });
  flow.StepsReady.Set(true);
  // The steps alone are not enough; the external part must be ready too.
  EXPECT_FALSE(flow.IsReady().Value());
  flow.ExternalReady.Set(true);
  EXPECT_TRUE(flow.IsReady().Value());
  EXPECT_TRUE(flow.RaiseSignal(SceneId::Menu));
  EXPECT_THAT(asked, ElementsAre(SceneId::Menu));
  // The container hands out the very flow that the app model refers to, not a second one.
  EXPECT_EQ(app.Reference.Value().get(), &flow);
}

}  // namespace
}  // namespace foundation
