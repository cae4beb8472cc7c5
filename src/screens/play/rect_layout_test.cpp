/*
 * Checks where RectLayout puts its children and how it turns and sizes them. The fixture gives
 * each test a fresh layout of radius 100 with five children; a test changes settings, calls
 * Arrange and reads the children's transforms. Angles does this for two of the tests, but not for
 * the centered child, since it demands a distance of 100 from the middle.
 */
#include "screens/play/rect_layout.h"

#include <gmock/gmock.h>

#include <cmath>
#include <functional>

#include "engine/objects/stage.h"

namespace ui {
namespace {

using namespace engine;

struct RectLayoutTest : testing::Test {
  RectLayoutTest() {
    layout.Radius = 100;
    for (int i = 0; i < 5; ++i) AddRect(layout, "child").SetSize({10, 10});
  }
  RectTransform& Child(int i) { return layout.GetObject().Child(i).Get<RectTransform>(); }

  // Where the first `count` children are; all others are off.
  std::vector<int> Angles(int count) {
    for (int i = 0; i < 5; ++i) layout.GetObject().Child(i).SetActive(i < count);
    layout.Arrange();
    std::vector<int> angles;
    for (int i = 0; i < count; ++i) {
      const Vec2 place = Child(i).Position();
      EXPECT_NEAR(place.Length(), 100, 0.01f);
      // atan2 yields -180 to 180 degrees; adding 360 before the remainder turns -90 into 270 and
      // leaves 90 as it is.
      angles.push_back((RoundToInt(std::atan2(place.y, place.x) * RadiansToDegrees) + 360) % 360);
    }
    return angles;
  }

  Stage stage;
  RectLayout& layout = GameObject::Create("ring").Add<RectTransform>().GetObject().Add<RectLayout>();
};

TEST_F(RectLayoutTest, SpreadsItsChildrenOverTheCircle) {
  const struct {
    int count;
    std::function<void(RectLayout&)> change;
    std::vector<int> angles;
  } cases[] = {
      {4, [](RectLayout&) {}, {0, 90, 180, 270}},
      {4, [](RectLayout& l) { l.Clockwise = true; }, {0, 270, 180, 90}},
      {4, [](RectLayout& l) { l.Clockwise = false, l.MaxAngle = 180; }, {0, 30, 60, 90}},
      {3, [](RectLayout& l) { l.MaxAngle = 360, l.StartAngle = 45; }, {45, 165, 285}},
      {3, [](RectLayout& l) { l.StartAngle = 0, l.MinAngle = 40; }, {40, 140, 240}},
      {1, [](RectLayout&) {}, {0}},
  };
  // The changes add up, because the cases share one layout: the fourth has to undo MaxAngle = 180.
  // The expected steps fit (MaxAngle - MinAngle - 360 / count) / (count - 1), as in (180 - 0 - 90)
  // / 3 = 30 for the third case and (360 - 40 - 120) / 2 = 100 for the fifth.
  for (const auto& [count, change, angles] : cases) {
    change(layout);
    EXPECT_EQ(Angles(count), angles);
  }
  EXPECT_EQ(layout.GetRect().Size(), Vec2(200, 200));
}

TEST_F(RectLayoutTest, ASingleChildCanStandInTheMiddle) {
  layout.CenterSingleChild = true;
  for (int i = 1; i < 5; ++i) Child(i).GetObject().SetActive(false);
  layout.Arrange();
  EXPECT_EQ(Child(0).Position(), Vec2());
}

TEST_F(RectLayoutTest, ChildrenCanTurnAndGrowWithTheCircle) {
  layout.RotateChildren = layout.ControlChildWidth = layout.ControlChildHeight = true;
  layout.ChildRotationOffset = -90;
  layout.ChildHeightFromRadius = true;
  Angles(4);
  // Child 2 of 4 stands at 180 degrees, and the offset of -90 leaves 90.
  EXPECT_FLOAT_EQ(Child(2).GetTransform().LocalRotation(), 90);
  EXPECT_EQ(Child(2).Size(), Vec2(90, 25));
  layout.ChildWidthFromRadius = true;
  layout.WidthRadiusFactor = 0.005f;
  layout.MaxWidthStep = 60;
  Angles(4);
  // The numbers fit the former width of 90, capped at 60 and multiplied by 100 * 0.005 = 0.5.
  EXPECT_EQ(Child(2).Size(), Vec2(30, 25));
}

}  // namespace
}  // namespace ui
