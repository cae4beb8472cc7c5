/*
 * Checks the delay of the greeting and that a touch dismisses it for good.
 */
#include "screens/map/character_notice_window.h"

#include "foundation/models/three_value_model.h"
#include "screens/map/screens_for_test.h"

namespace ui {
namespace {

TEST_F(ScreensTest, TheCharacterGreetsOnceTheSceneIsVisible) {
  foundation::ThreeValueModel app;
  run.container.Bind<foundation::ThreeValueModel>().From(app);
  Make<CharacterNoticeWindow>("windows/greeting");
  Wait(2);
  EXPECT_FALSE(IsOpen());

  auto& flow = app.StartFlow();
  flow.StepsReady.Set(true);
  flow.ExternalReady.Set(true);
  // Still within the one-second throttle; the next wait brings the total to 1.7 seconds, enough to
  // open.
  Wait(0.9f);
  EXPECT_FALSE(IsOpen()) << "the shutter is about to open";
  Wait(0.8f);
  EXPECT_TRUE(IsOpen());
  Press("visitor");
  Wait(1.5f);
  EXPECT_FALSE(IsOpen()) << "it stays away";
}

}  // namespace
}  // namespace ui
