/*
 * Tests the stack with shutters moved by hand, then with real AnimatedWindows on a stage whose
 * time the test advances. The tasks run as far as they can within each call, so the states can be
 * checked directly after a Set, Publish or Step. The captured log shows whether a fallback was
 * taken.
 */
#include "flow/shutters/window_stack.h"

#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/context/inject.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "flow/shutters/animated_window.h"
#include "flow/shutters/shutter_for_test.h"
#include "flow/shutters/window_factory.h"

namespace flow {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using enum StackWindowState;

struct WindowStackTest : testing::Test {
  LogCapture log;
  WindowStack stack;
  Stage stage;  // destroys its windows before the stack, as the program does
  TestShutter old, next;
};

TEST_F(WindowStackTest, ClosesOnceTheShutterIsReadyAndOpensTheSameLayer) {
  stack.Register(old, 0);
  old.state.Set(Hiding);
  const auto closing = stack.AwaitLayerStateAsync(0);
  EXPECT_EQ(old.state.Value(), Hiding) << "waits for the end";
  old.state.Set(Hidden);
  EXPECT_EQ(old.state.Value(), Showing);
  EXPECT_FALSE(closing.IsDone());
  // Ends the wait in ShowAsync, which sets Shown and lets the closing task finish.
  old.isMoved.Publish();
  ASSERT_TRUE(closing.IsDone());

  stack.Register(next, 0);  // of the new scene; the old one still covers the screen
  WindowStack::LayerHandle layer = nullptr;
  Owner test;
  // The closing task is already done, so awaiting it here stores the handle at once.
  engine::Run([](Owner&, auto task, auto* result) -> Task<> { *result = co_await task; }(test, closing, &layer));
  const auto opening = stack.AwaitStateAsync(layer);
  EXPECT_EQ(old.state.Value(), Hiding);
  // The old shutter is still at the head of the list, so the new one is not touched.
  EXPECT_EQ(next.state.Value(), Hidden);
  old.isMoved.Publish();
  EXPECT_TRUE(opening.IsDone());
  EXPECT_THAT(log.Texts(), testing::IsEmpty());
}

TEST_F(WindowStackTest, RemovesALeftoverShutter) {
  stack.Register(old, 0);
  stack.Register(next, 0);
  const auto closing = stack.AwaitLayerStateAsync(0);
  // Two shutters are registered before the closing starts, so the older one is dropped and hidden
  // while the newer one closes.
  EXPECT_EQ(old.state.Value(), Hiding);
  EXPECT_EQ(next.state.Value(), Showing);
  EXPECT_EQ(log.Count(LogLevel::Warning), 1);
}

TEST_F(WindowStackTest, ContinuesWithoutAShutter) {
  stack.Register(old, 1);
  stack.Register(next, 1);
  stack.Unregister(old, 1);  // the second one has taken its place
  const auto closing = stack.AwaitLayerStateAsync(1);
  EXPECT_EQ(next.state.Value(), Showing);
  // Empties layer 1 while the shutter is still Showing. The layer's state falls back to Hidden, so
  // the next call has nothing to wait for.
  stack.Unregister(next, 1);

  EXPECT_TRUE(stack.AwaitLayerStateAsync(1).IsDone());
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("no shutter on layer 1")));
  // The layer number is checked before the window is stored anywhere.
  EXPECT_THROW(stack.Register(old, 2), ArgumentError);
}

TEST_F(WindowStackTest, AShutterSurvivesOneSceneChange) {
  // This source accepts every scene name and adds nothing to the scene.
  Scenes::SetSource({[](const std::string&) { return true; }, [](Scene&) {}});
  Ref<AnimatedWindow> shutter = GameObject::Create("shutter").Add<AnimatedWindow>();
  shutter->Attach(stack, 0);
  const auto first = shutter->ShowAsync(false);
  const auto second = shutter->ShowAsync(false);
  EXPECT_EQ(shutter->State().Value(), Showing);
  EXPECT_FALSE(second.IsDone()) << "waits for the one in progress";
  // Longer than the default 0.2 seconds of a show. The first call then sets Shown, which also
  // releases the second.
  stage.Step(0.3f);
  EXPECT_TRUE(first.IsDone() && second.IsDone());

  Scenes::Load("map");
  stage.Step();
  // ShowAsync has kept the object, so loading "map" does not destroy it.
  ASSERT_TRUE(shutter);
  const auto hiding = shutter->HideAsync(false);
  // Once hidden, the shutter moves into "map", and so it is destroyed when "level" replaces that
  // scene.
  stage.Step(0.3f);
  EXPECT_TRUE(hiding.IsDone());
  Scenes::Load("level");
  stage.Step();
  EXPECT_FALSE(shutter);
}

// With the game's own shutters.
TEST_F(WindowStackTest, AnUnknownShutterIsReplacedByTheDefault) {
  Container container;
  container.Bind<WindowStack>().From(stack);
  auto& factory = MakeFromPrefab<WindowFactory>(container, *Assets::Find<GameObject>("shutters/factory"));
  EXPECT_EQ(factory.Create("iron", 0).Name(), "iron");
  EXPECT_THAT(log.Texts(), testing::IsEmpty());
  // There is no "velvet" prefab, so this is the default, whose name is "iron".
  EXPECT_EQ(factory.Create("velvet", 1).Name(), "iron");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("\"velvet\"")));
}

}  // namespace
}  // namespace flow
