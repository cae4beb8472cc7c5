/*
 * Checks how a camera converts between world, viewport and screen, and how virtual cameras steer
 * it. The tests share a fixture with one plain camera. The later ones add virtual cameras, change
 * a target or a setting, step the stage and then read where the plain camera went.
 */
#include <gtest/gtest.h>

#include "engine/graphics/screen.h"
#include "engine/graphics/virtual_camera.h"
#include "engine/objects/stage.h"
#include "engine/objects/transform.h"

namespace engine {
namespace {

class Cameras : public testing::Test {
 protected:
  Cameras() { Screen::SetSize({200, 100}); }
  // The size belongs to Screen, not to the fixture, so it must not stay at 200 x 100 for later
  // tests.
  ~Cameras() override { Screen::SetSize({1280, 720}); }

  Vec2 Place() const { return camera.GetTransform().Position().XY(); }

  Stage stage;
  Camera& camera = GameObject::Create("camera").Add<Camera>();
};

TEST_F(Cameras, ConvertBetweenWorldViewportAndScreen) {
  // Half the height is 5 units, so the screen shows 20 x 10 units at ten pixels each, centred on
  // (1, 2).
  camera.SetOrthographicSize(5);
  camera.GetTransform().SetPosition({1, 2, -10});
  EXPECT_EQ(camera.WorldToScreen({1, 2}), Vec2(100, 50));
  EXPECT_EQ(camera.WorldToScreen({-9, -3}), Vec2(0, 0)) << "the lower left corner";
  EXPECT_EQ(camera.WorldToViewport({11, 7}), Vec2(1, 1));
  EXPECT_EQ(camera.View(), Rect(-9, -3, 20, 10));

  // Turning brings in rounding, so the way there and back is compared with a tolerance.
  camera.GetTransform().SetRotation(30);
  for (const Vec2Int size : {Vec2Int{1280, 720}, Vec2Int{333, 1999}}) {
    Screen::SetSize(size);
    const Vec2 there = camera.WorldToScreen({3.25f, -1.5f});
    EXPECT_LT(Distance(camera.ScreenToWorld(there), {3.25f, -1.5f}), 0.0001f);
    EXPECT_LT(Distance(camera.ViewportToWorld(camera.WorldToViewport({3, 4})), {3, 4}), 0.0001f);
  }
}

TEST_F(Cameras, FollowSmoothlyAndJumpWhenEnabledAgain) {
  auto& target = GameObject::Create("target").GetTransform();
  auto& view = GameObject::Create("view").Add<VirtualCamera>();
  view.SetFollow(target);
  target.SetPosition({10, 0, 0});
  stage.Step();
  EXPECT_EQ(Place(), Vec2(10, 0)) << "immediately the first time";

  target.SetPosition({20, 0, 0});
  stage.Step(0.02f);
  EXPECT_GT(Place().x, 10);
  EXPECT_LT(Place().x, 15);
  // The same 0.02 seconds that covered less than half the way before now cover all of it.
  view.SetEnabled(false);
  view.SetEnabled(true);
  stage.Step(0.02f);
  EXPECT_EQ(Place(), Vec2(20, 0));
}

TEST_F(Cameras, StayWithinTheirBounds) {
  auto& target = GameObject::Create("target").GetTransform();
  auto& view = GameObject::Create("view").Add<VirtualCamera>();
  view.SetFollow(target);
  view.SetOrthographicSize(2);  // sees 8 x 4
  // The centre keeps half a view, 4 x 2, from the edges: beyond the corner that gives 20 - 4 = 16
  // and 0 + 2 = 2. Where the bounds are narrower than the view, it takes their middle: 6 / 2 = 3.
  const struct {
    const char* what;
    Vec2 size, target, expected;
  } cases[] = {{"inside", {20, 10}, {10, 5}, {10, 5}},
               {"beyond a corner", {20, 10}, {30, -7}, {16, 2}},
               {"too narrow", {6, 10}, {5, 5}, {3, 5}},
               {"too small", {2, 2}, {9, -4}, {1, 1}}};
  for (const auto& c : cases) {
    view.SetBounds({{0, 0}, {0, c.size.y}, c.size, {c.size.x, 0}});
    target.SetPosition(c.target);
    view.Cut();
    stage.Step();
    EXPECT_LT(Distance(Place(), c.expected), 0.05f) << c.what << ": " << Place().x << ", " << Place().y;
  }
}

TEST_F(Cameras, FollowTheMostRecentlyEnabledVirtualCamera) {
  auto& first = GameObject::Create("first").Add<VirtualCamera>();
  auto& second = GameObject::Create("second").Add<VirtualCamera>();
  second.GetTransform().SetPosition({7, 0, 0});
  second.SetOrthographicSize(9);
  stage.Step();
  EXPECT_EQ(Place(), Vec2(7, 0));
  EXPECT_EQ(camera.OrthographicSize(), 9);
  second.SetEnabled(false);
  stage.Step();
  EXPECT_EQ(Place(), first.Position().XY());
}

}  // namespace
}  // namespace engine
