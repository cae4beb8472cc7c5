/*
 * Checks the scale animations by stepping a stage through time and comparing scale, activity and
 * the number of callbacks. The steps end just before or just after the moments at which a tween
 * should start, peak or finish, so they depend on the default durations.
 */
#include "foundation/views/tween_visibility.h"

#include <gtest/gtest.h>

#include "engine/objects/game_object.h"
#include "engine/objects/stage.h"

namespace foundation {
namespace {

using namespace engine;

struct TweenVisibilityTest : testing::Test {
  Stage stage;
  // Members are initialised in the order of declaration, so the object must stay above the
  // transform taken from it.
  GameObject& object = GameObject::Create("label");
  Transform& transform = object.GetTransform();
  int calls = 0;
  std::function<void()> count = [this] { ++calls; };
};

TEST_F(TweenVisibilityTest, ShowsObjectsOneAfterAnother) {
  object.SetActive(false);
  TweenVisibility::ScaleShow(object, count, 2);
  EXPECT_TRUE(object.IsActive());
  EXPECT_EQ(transform.LocalScale().x, 0);
  stage.Step(0.1f);
  EXPECT_EQ(transform.LocalScale().x, 0);  // delayed by two steps of 0.05 s
  // Now 0.2 s into a tween of 0.3 s, where the easing is already past full size.
  stage.Step(0.2f);
  EXPECT_GT(transform.LocalScale().x, 1);  // overshoots
  // The time reaches 0.41 s, just past the 0.1 s delay and the 0.3 s of scaling.
  stage.Step(0.11f);
  EXPECT_EQ(transform.LocalScale().x, 1);
  EXPECT_EQ(calls, 1);
}

TEST_F(TweenVisibilityTest, HidesOnlyVisibleObjects) {
  TweenVisibility::ScaleHide(transform, count);
  stage.Step(0.31f);
  EXPECT_EQ(transform.LocalScale().x, 0);
  EXPECT_TRUE(object.IsActive());
  EXPECT_EQ(calls, 1);

  // The scale is 0 here, so this call returns early and its callback is dropped.
  TweenVisibility::ScaleHide(transform, count);
  transform.SetLocalScale({1, 1});
  // Full size but inactive is the other case in which hiding does nothing.
  object.SetActive(false);
  TweenVisibility::ScaleHide(transform, count);
  stage.Step(1);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(transform.LocalScale().x, 1);
}

TEST_F(TweenVisibilityTest, ANewAnimationEndsTheOldOne) {
  TweenVisibility::ScaleHide(transform, count);
  stage.Step(0.2f);
  TweenVisibility::Pop(transform);
  // Long enough for the 0.5 s of Pop, and also past the time at which the first animation would
  // have called back.
  stage.Step(0.51f);
  EXPECT_EQ(transform.LocalScale().x, 1);
  EXPECT_EQ(calls, 0);
}

TEST_F(TweenVisibilityTest, StretchesUpwardsFirst) {
  int peaks = 0;
  TweenVisibility::Stretch(transform, [&] { ++peaks; }, count, 3);
  stage.Step(0.15f);
  EXPECT_FLOAT_EQ(transform.LocalScale().y, 1.3f);
  // The width starts 0.1 s late, so it is only 0.05 s into its growth when the height peaks.
  EXPECT_LT(transform.LocalScale().x, 1.3f);
  stage.Step(0.1f);
  EXPECT_FLOAT_EQ(transform.LocalScale().x, 1.3f);
  EXPECT_EQ(peaks, 1);
  EXPECT_EQ(calls, 0);
  // Brings the time to 0.56 s, just after the width has sprung back at 0.55 s.
  stage.Step(0.31f);
  EXPECT_EQ(transform.LocalScale(), Vec2(1, 1));
  EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace foundation
