/*
 * Runs the shutter's prefab on a stage with its own host, and follows one request from closing to
 * opening. One motion call is made by hand to show that a single half does not answer; the rest
 * comes from stepping the animation.
 */
#include "ui/framework/shutter_view.h"

#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/context/inject.h"
#include "engine/objects/stage.h"

namespace ui {
namespace {

using namespace engine;

// The game's own shutter.
TEST(ShutterView, ReportsOnceBothHalvesAreClosedAndOpensAgain) {
  Stage stage;
  KeyedHandlerHost host;
  Container container;
  container.Bind<KeyedHandlerHost>().From(host);
  auto& shutter = MakeFromPrefab<ShutterView>(container, *Assets::Find<GameObject>("windows/shutter_view"));
  const auto caption = [&] { return shutter.GetObject().FindInChildren<app::LocalizedKeyText>()->Key(); };
  int answers = 0;

  stage.Step();
  EXPECT_EQ(caption(), "shutter.openUpper");
  host.Effects.Add().Subscribe(shutter, [&] { ++answers; });
  shutter.OnMotionCall("FirstHalfClosed");
  stage.Step(0.2f);
  stage.Step(0.2f);
  EXPECT_EQ(answers, 0) << "one half alone";

  // Adds 0.4 seconds to the 0.4 already stepped, in which the other half closes too.
  for (int i = 0; i < 4; ++i) stage.Step(0.1f);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(caption(), "shutter.closed");
  // Another 1.2 seconds, enough to open again. The count must stay at 1 and the first caption must
  // return to its open text.
  for (int i = 0; i < 12; ++i) stage.Step(0.1f);
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(caption(), "shutter.openUpper");

  host.LoopingEffects.Publish({1, true});
  stage.Step();
  EXPECT_EQ(shutter.Get<Animator>().State(), "frame") << "it still changes the view in other ways";
}

}  // namespace
}  // namespace ui
