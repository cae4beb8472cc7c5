/*
 * Checks layout components by building controls below the fixture's canvas, letting the stage
 * step, and then reading the sizes of rectangles or the pixels of a screen in memory. Sizes and
 * pixels are read only after a step, because that is when the layouts get to place things. Several
 * tests repeat this with another screen size or an inactive child, to see that a layout follows
 * changes in both directions.
 */
#include "engine/ui/layout.h"

#include <gtest/gtest.h>

#include "engine/graphics/screen.h"
#include "engine/graphics/texture.h"
#include "engine/objects/stage.h"
#include "engine/ui/canvas.h"

namespace engine {
namespace {

class Layouts : public testing::Test {
 protected:
  template <class T>
  T& AddTo(Component& parent) {
    return AddRect(parent, "part").GetObject().Add<T>();
  }

  // Declared before the stage and the canvas because members are initialized in this order, so
  // both start with the screen size already set.
  const bool _isSized = (Screen::SetSize({1280, 720}), true);
  Stage stage;
  Canvas& canvas = GameObject::Create("canvas").Add<Canvas>();
};

TEST_F(Layouts, GrowWithTheirText) {
  auto& column = AddTo<LinearLayout>(canvas);
  // The anchors are one point, so the column is 300 wide on any screen. The height of 10 is only a
  // start that fitting has to replace, hence the check for more than 20 below.
  column.GetRect().SetAnchor({0.5f, 0.5f}).SetSize({300, 10});
  column.SetStretches(true);
  column.SetFitsContent(true);
  auto& label = AddTo<Label>(column);
  label.GetObject().Add<LayoutElement>().SetFitsText(true);

  label.SetText("Short");
  stage.Step();
  const float line = column.GetRect().FullSize().y;
  EXPECT_GT(line, 20);
  for (const Vec2Int screen : {Vec2Int{1280, 720}, Vec2Int{2532, 1170}}) {
    Screen::SetSize(screen);
    label.SetText("A text that is too long for a single line of this width");
    stage.Step();
    const Vec2 text = label.TextSize(300);
    EXPECT_LE(text.x, 300);
    // At least two lines are expected; 1.9 tolerates a height slightly below the double.
    EXPECT_GT(text.y, 1.9f * line);
    EXPECT_GE(column.GetRect().FullSize().y, text.y);
    EXPECT_LT(column.GetRect().FullSize().y, text.y + 1);
  }
}

TEST_F(Layouts, ChildrenShareARow) {
  auto& row = AddTo<LinearLayout>(canvas);
  row.GetRect().SetAnchor({0.5f, 0.5f}).SetSize({320, 50});
  row.SetWay(LayoutWay::Right);
  row.SetSpacing(20);
  row.SetShares(true);
  auto& left = AddRect(row, "left");
  auto& right = AddRect(row, "right");
  stage.Step();
  // (320 - 20) / 2 = 150. Without the left child, its width and the spacing both go to the right
  // one, which gets 320.
  EXPECT_EQ(left.FullSize().x, 150);
  left.GetObject().SetActive(false);
  stage.Step();
  EXPECT_EQ(right.FullSize().x, 320);
}

TEST_F(Layouts, RowsBecomeColumnsOnANarrowScreen) {
  auto& panel = AddTo<GridLayout>(canvas);
  panel.GetObject().Add<WidthLimit>();
  panel.GetRect().SetAnchor({0.5f, 0.5f}).SetSize({1020, 10});
  panel.SetCell({400, 100}, 20);
  panel.SetShares(true);
  panel.SetFitsContent(true);
  for (int i = 0; i < 2; ++i) AddRect(panel, "card");
  // Two cells and the gap need 400 + 20 + 400 = 820, which fits into 1020 but not into 688, so
  // there they stand in one column, 100 + 20 + 100 = 220 high. The last entry checks that the
  // panel gets its width back.
  for (const auto& [screen, size] : {std::pair(Vec2Int{1280, 720}, Vec2{1020, 100}),
                                     {Vec2Int{720, 1280}, Vec2{688, 220}},
                                     {Vec2Int{1280, 720}, Vec2{1020, 100}}}) {
    Screen::SetSize(screen);
    stage.Steps(2);
    EXPECT_EQ(panel.GetRect().FullSize(), size);
  }
}

TEST_F(Layouts, TiledImagesKeepTheSizeOfTheirPicture) {
  Screen screen(Screen::Kind::Memory, {1280, 720});
  const auto texture = std::make_shared<Texture>(2, 4, Pixel{255, 255, 255, 255});
  // The upper half of the texture is black. Tiled over a height of 8, rows 2, 3, 6 and 7 are
  // black; stretched, it would be rows 4 to 7.
  for (const int y : {2, 3}) {
    for (const int x : {0, 1}) texture->Set(x, y, {0, 0, 0, 1});
  }
  Sprite sprite(texture);
  auto& image = AddTo<Image>(canvas);
  image.GetRect().SetAnchor({0, 0}).SetPivot({0, 0}).SetSize({2, 8});
  image.SetSprite(sprite);
  image.SetMode(ImageMode::Tiled);
  stage.Step();
  const auto picture = screen.Picture();
  for (const int y : {0, 1, 4, 5}) EXPECT_EQ(picture->Get(0, y).r, 1) << y;
  for (const int y : {2, 3, 6, 7}) EXPECT_EQ(picture->Get(0, y).r, 0) << y;
}

}  // namespace
}  // namespace engine
