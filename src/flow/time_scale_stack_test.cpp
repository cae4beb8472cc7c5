/*
 * Tests the stack against the real clock, a scene state and a mixer with one channel. After()
 * steps the stage and reads the scale that the tweens have reached by then.
 */
#include "flow/time_scale_stack.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/objects/stage.h"
#include "flow/scenes/scene_load_state.h"

namespace flow {
namespace {

using namespace engine;

struct TimeScaleStackTest : testing::Test {
  // The time scale is global and would otherwise carry over into the next test.
  ~TimeScaleStackTest() override { Clock::SetTimeScale(1); }
  float After(float seconds) {
    stage.Step(seconds);
    return Clock::TimeScale();
  }

  Stage stage;
  SceneLoadState scenes;
  engine::AudioMixer mixer{{{"effects", 1}}, {{"normal", {}}, {"paused", {{"effects", 0}}}}};
  TimeScaleStack stack{scenes, &GameObject::Create("sounds").Add<app::AudioMixerRouter>()};
  Owner window;
};

TEST_F(TimeScaleStackTest, TheNewestRequestApplies) {
  const auto slow = stack.Push(window, 0.5f);
  // The way from 1 to 0.5 takes 0.25 seconds, so half of it is done after 0.125.
  EXPECT_FLOAT_EQ(After(0.125f), 0.75f) << "it changes gradually";
  EXPECT_EQ(After(1), 0.5f);
  const auto pause = stack.Push(window, 0);
  EXPECT_EQ(After(1), 0);
  // Not the newest, so the pause stays in force.
  slow->Release();
  EXPECT_EQ(After(1), 0);
  pause->Scale.Set(0.2f);
  EXPECT_EQ(After(1), 0.2f);
  pause->Release();
  pause->Release();
  EXPECT_EQ(After(1), 1);
}

TEST_F(TimeScaleStackTest, APauseEndsWithItsWindowAndWithTheScene) {
  {
    Owner dialog;
    stack.Push(dialog, 0);
    EXPECT_EQ(After(1), 0);
  }
  EXPECT_EQ(After(1), 1);
  stack.Push(window, 0);
  // Two requests are open here: if the scene change released just the newest, the older pause
  // would hold the scale at 0.
  stack.Push(window, 0.5f);
  After(1);
  scenes.SetLoadState(LoadState::Begun);
  EXPECT_EQ(After(1), 1);
}

TEST_F(TimeScaleStackTest, TheWorldIsSilentDuringAPause) {
  const auto pause = stack.Push(window, 0);
  After(1);
  EXPECT_EQ(mixer.Volume("effects"), 0);
  pause->Release();
  After(1);
  EXPECT_EQ(mixer.Volume("effects"), 1);
}

}  // namespace
}  // namespace flow
