/*
 * Tests canvases and controls the way a player meets them: it builds controls, posts input events,
 * steps the stage, and compares hits, published values or pixels. The helpers of the fixture step
 * after each event, so its effect is there before the next one is sent. On the screen of 1280 x
 * 720, one canvas unit is one pixel, the center is (640, 360), and y grows upward. The numbers in
 * the tests are mostly offsets from that center.
 */
#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/graphics/screen.h"
#include "engine/input/input_script.h"
#include "engine/objects/scenes.h"
#include "engine/objects/stage.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

namespace engine {
namespace {

using testing::ElementsAre;

class Ui : public testing::Test {
 protected:
  // The position counts from the center of the parent to that of the box: {50, 0} in a centered
  // panel is (690, 360) on the screen.
  Image& AddBox(Component& parent, Vec2 position, Vec2 size) {
    auto& rect = AddRect(parent, "box");
    rect.SetAnchor({0.5f, 0.5f}).SetSize(size).SetPosition(position);
    return rect.GetObject().Add<Image>();
  }
  void Touch(InputEvent::Kind kind, Vec2 place) {
    Input::Get().Post({kind, 1, place, 1, {}});
    stage.Step();
  }
  void Tap(Vec2 place) {
    Touch(InputEvent::Kind::TouchDown, place);
    Touch(InputEvent::Kind::TouchUp, place);
  }

  // Comes before the stage and the canvas, which are initialized after it.
  const bool _isSized = (Screen::SetSize({1280, 720}), true);
  Stage stage;
  Canvas& canvas = GameObject::Create("canvas").Add<Canvas>();
};

TEST_F(Ui, RectanglesFollowTheirAnchorsAndTheirTransform) {
  auto& bar = AddRect(canvas, "bar");
  bar.SetAnchors({0, 1}, {1, 1}).SetPivot({0.5f, 1}).SetSize({-40, 80}).SetPosition({0, -20});
  // 1280 - 40 = 1240. The pivot is on the upper edge, 20 below the top of the screen: 720 - 20 =
  // 700.
  EXPECT_EQ(bar.FullSize(), Vec2(1240, 80));
  EXPECT_EQ(RectToScreen(bar, {0, 0}), Vec2(640, 700));

  // Moves the transform without telling the rectangle, which has to notice it when asked for its
  // position.
  bar.GetTransform().SetLocalPosition(bar.GetTransform().LocalPosition() + Vec3(5, 0, 0));
  EXPECT_EQ(bar.Position(), Vec2(5, -20));
  bar.SetPivot({0, 0}).SetAnchor({0, 0});
  EXPECT_EQ(bar.Position(), Vec2(5, -20)) << "anchors and pivot keep the position";
}

TEST_F(Ui, TheCanvasFitsEveryScreen) {
  // Wide, nearly square, small and upright. The canvas keeps at least 1280 units along the long
  // side and 720 along the short one: 2048 x 1536 becomes 1280 x 960, which explains the limit of
  // 961 below.
  for (const Vec2Int size : {Vec2Int{2532, 1170}, Vec2Int{2048, 1536}, Vec2Int{640, 360}, Vec2Int{1170, 2532}}) {
    Screen::SetSize(size);
    stage.Step();
    const Vec2 units = canvas.GetRect().FullSize();
    EXPECT_GE(Max(units.x, units.y), 1279.9f);
    EXPECT_GE(Min(units.x, units.y), 719.9f);
    EXPECT_LT(Min(units.x, units.y), 961) << "upright screens show things as large";
    // The upper right corner of the canvas has to meet that of the screen.
    EXPECT_LT(Distance(RectToScreen(canvas.GetRect(), canvas.GetRect().Area().High()), Vec2(size)), 0.05f);
  }
}

TEST_F(Ui, TheTopmostGraphicIsHitUnlessItTakesNoHits) {
  auto& below = AddBox(canvas, {}, {200, 200});
  auto& above = AddBox(canvas, {}, {100, 100});
  // Hits are sorted with the topmost first, and the later of two siblings is on top. front() needs
  // at least one hit, so the disabled canvas is checked with empty() instead.
  const auto top = [] { return HitsAt({640, 360}).front().graphic.Get(); };
  EXPECT_EQ(top(), &above);
  above.SetTakesHits(false);
  EXPECT_EQ(top(), &below);
  above.SetTakesHits(true);
  above.GetObject().Add<CanvasGroup>().SetBlocksHits(false);
  EXPECT_EQ(top(), &below);
  canvas.SetEnabled(false);
  EXPECT_TRUE(HitsAt({640, 360}).empty());
}

TEST_F(Ui, AFailingGraphicOrLayoutStopsNoOther) {
  class Broken final : public Graphic {
    void Draw(Painter& painter, const Rect& area, const Color&) override {
      // Throws with its clip still pushed. The clip spans x from 635 to 645, so if it stayed in
      // force, the red box would be missing at 670, where the picture is checked.
      painter.PushClip(area);
      throw Error("no color left");
    }
  };
  class BrokenLayout final : public LayoutGroup {
    void Place(const std::vector<RectTransform*>&) override { throw Error("no room left"); }
  };
  const Screen screen(Screen::Kind::Memory, {1280, 720});
  auto& broken = AddRect(canvas, "broken");
  broken.SetAnchor({0.5f, 0.5f}).SetSize({10, 10});
  broken.GetObject().Add<Broken>();
  broken.GetObject().Add<BrokenLayout>();
  AddBox(canvas, {}, {100, 100}).SetColor({1, 0, 0, 1});
  // A second canvas with a working layout, which has to get through the same frames.
  AddRect(GameObject::Create("other").Add<Canvas>(), "list").GetObject().Add<LinearLayout>();
  const LogCapture log;
  stage.Steps(3);
  EXPECT_EQ(screen.Picture()->Get(670, 360), Color(1, 0, 0));
  // Both fail in three steps, yet each is logged once. The layout comes first because placing
  // precedes drawing.
  EXPECT_THAT(log.Texts(), ElementsAre(testing::HasSubstr("no room left"), testing::HasSubstr("no color left")))
      << "once, not in each frame";
}

TEST_F(Ui, SmallButtonsAlsoRespondBesideTheirPicture) {
  auto& panel = AddBox(canvas, {}, {300, 300});
  auto& left = AddBox(panel, {0, 0}, {40, 40});
  auto& right = AddBox(panel, {50, 0}, {40, 40});
  left.GetObject().Add<Button>();
  right.GetObject().Add<Button>();
  const auto at = [](float x) { return HitsAt({640 + x, 360}).front().graphic.Get(); };
  // The pictures span 620 to 660 and 670 to 710. A point 14 units beside one still hits it, a
  // point 20 units away hits the panel. At 658 and 672 both buttons are within reach, and the one
  // whose picture is there wins.
  EXPECT_EQ(at(-40), &panel);
  EXPECT_EQ(at(-34), &left);
  EXPECT_EQ(at(18), &left) << "it is there, the other one only near it";
  EXPECT_EQ(at(32), &right);
  EXPECT_EQ(at(84), &right);
}

TEST_F(Ui, ClippingAlsoAppliesToHits) {
  auto& window = AddBox(canvas, {}, {100, 100});
  window.GetObject().Add<ClipArea>();
  // The box spans 640 to 840 but its window ends at 690. So 740 is on the box and still hits
  // nothing, while 680 hits both.
  AddBox(window, {100, 0}, {200, 50});
  EXPECT_TRUE(HitsAt({740, 360}).empty());
  EXPECT_EQ(HitsAt({680, 360}).size(), 2u);
}

TEST_F(Ui, ACanvasWithItsOwnOrderIsOnTop) {
  auto& popup = AddBox(AddBox(canvas, {}, {10, 10}), {}, {100, 100});
  auto& own = popup.GetObject().Add<Canvas>();
  auto& cover = AddBox(canvas, {}, {300, 300});
  // Without an order of its own, the inner canvas is drawn at its place in the hierarchy, below
  // the cover that was added later.
  EXPECT_EQ(HitsAt({640, 360}).front().graphic, Ref<Graphic>(cover));
  own.SetOwnOrder(true);
  own.SetSortingOrder(5);
  EXPECT_EQ(HitsAt({640, 360}).front().graphic, Ref<Graphic>(popup));
}

TEST_F(Ui, AButtonIsClickedWhenPressedAndReleasedOnIt) {
  auto& button = AddBox(canvas, {}, {100, 50}).GetObject().Add<Button>();
  // Lies over the middle of the button, so the taps there land on a child and still have to count
  // for the button.
  AddBox(button, {}, {20, 20});
  int clicks = 0;
  button.Clicked().Subscribe(button, [&] { ++clicks; });
  Tap({640, 360});
  EXPECT_EQ(clicks, 1);
  // Pressed inside but released at 900, beyond the right edge at 690, so this is no click.
  Touch(InputEvent::Kind::TouchDown, {640, 360});
  Touch(InputEvent::Kind::TouchMove, {900, 360});
  Touch(InputEvent::Kind::TouchUp, {900, 360});
  EXPECT_EQ(clicks, 1);
  button.SetInteractable(false);
  Tap({640, 360});
  // Enabled again so that the next tap is stopped by the group alone.
  button.SetInteractable(true);
  canvas.GetObject().Add<CanvasGroup>().SetInteractable(false);
  Tap({640, 360});
  EXPECT_EQ(clicks, 1);
}

TEST_F(Ui, ADragInAListScrollsItAndPressesNothing) {
  auto& area = AddBox(canvas, {}, {400, 400}).GetObject().Add<ScrollArea>();
  auto& content = AddRect(area, "content");
  area.SetContent(content);
  content.SetAnchors({0, 1}, {1, 1}).SetSize({0, 1000});
  // Covers the whole content, so the drag has to start on a button.
  auto& button = AddBox(content, {}, {400, 1000}).GetObject().Add<Button>();
  int clicks = 0;
  button.Clicked().Subscribe(button, [&] { ++clicks; });
  stage.Step();
  Touch(InputEvent::Kind::TouchDown, {640, 300});
  Touch(InputEvent::Kind::TouchMove, {640, 450});
  Touch(InputEvent::Kind::TouchUp, {640, 450});
  // The content is 1000 high in a window of 400, which leaves 600 to scroll; the drag covers 150
  // of them.
  EXPECT_FLOAT_EQ(area.Share(), 0.25f);
  EXPECT_EQ(clicks, 0);
  // Shares beyond the end are limited to 1.
  area.SetShare(5);
  EXPECT_EQ(area.Share(), 1);
}

TEST_F(Ui, ASliderPublishesOnlyChanges) {
  auto& slider = AddBox(canvas, {}, {200, 40}).GetObject().Add<Slider>();
  std::vector<float> values;
  slider.Changed().Subscribe(slider, [&](float value) { values.push_back(value); });
  slider.SetRange(0, 10, true);
  // The slider spans 540 to 740, so 661 is 121 / 200 of the way, about 6.05 in a range of 10, and
  // becomes 6. The next tap, at about 6.1, gives 6 again and publishes nothing.
  Tap({640 + 21, 360});
  Tap({640 + 22, 360});
  slider.SetValueSilently(3);
  // Raises the silent 3 to the new minimum, so 5 is published; 99 is then limited to 10.
  slider.SetRange(5, 10, true);
  slider.SetValue(99);
  EXPECT_THAT(values, ElementsAre(6, 5, 10));
}

TEST_F(Ui, AFieldReceivesTextUntilAPressElsewhere) {
  auto& field = AddBox(canvas, {}, {200, 40}).GetObject().Add<InputField>();
  field.SetMaxLength(5);
  const auto type = [&](const char* text) {
    Input::Get().Post({InputEvent::Kind::Text, 0, {}, 1, text});
    stage.Step();
  };
  // Nobody has tapped the field yet, so this text goes nowhere.
  type("lost");
  Tap({640, 360});
  // Five characters but six bytes in UTF-8: the maximum length counts characters. The field is
  // then full and refuses the exclamation mark.
  type("Höhle");
  type("!");
  EXPECT_EQ(field.Text().Value(), "Höhle");
  Input::Get().Post({InputEvent::Kind::KeyDown, 8, {}, 1, {}});
  stage.Step();
  EXPECT_EQ(field.Text().Value(), "Höhl");
  // No release was posted, so the key repeats: two more characters go within 0.75 seconds.
  stage.Steps(3, 0.25f);
  EXPECT_EQ(field.Text().Value(), "Hö") << "the key is still down";
  Tap({10, 10});
  type("x");
  EXPECT_EQ(field.Text().Value(), "Hö");
}

TEST_F(Ui, ADropdownOpensAListAndShowsTheChoice) {
  auto& dropdown = AddBox(canvas, {0, 100}, {200, 50}).GetObject().Add<Dropdown>();
  dropdown.SetOptions({"red", "green", "blue"});
  std::vector<int> choices;
  dropdown.Changed().Subscribe(dropdown, [&](int choice) { choices.push_back(choice); });
  Tap({640, 460});
  stage.Step();
  InputScript script("click blue", "test");
  script.Step(0);
  script.Step(0);  // the button has stopped moving
  stage.Steps(3);
  // Choices count from 0, so blue is 2.
  EXPECT_THAT(choices, ElementsAre(2));
  EXPECT_EQ(Scenes::FindAll<Button>().size(), 0u) << "closed again";

  // The first tap opens the list, the second one closes it from outside. While it is open there
  // are buttons, and something is hit even at the far point (100, 100); afterwards there is
  // neither.
  for (const Vec2 point : {Vec2{640, 460}, Vec2{100, 100}}) {
    Tap(point);
    stage.Steps(2);
    EXPECT_EQ(HitsAt({100, 100}).empty(), Scenes::FindAll<Button>().empty()) << "an open list blocks its surroundings";
  }
  EXPECT_EQ(Scenes::FindAll<Button>().size(), 0u) << "somebody has tapped elsewhere";
}

TEST_F(Ui, ScriptsWaitUntilATextCanBeRead) {
  auto& label = AddBox(canvas, {}, {200, 50}).GetObject().Get<Graphic>();
  auto& text = AddRect(label, "text").GetObject().Add<Label>();
  text.SetText("40 energy");
  auto& shutter = GameObject::Create("shutter").Add<Canvas>();
  shutter.SetSortingOrder(5);
  AddBox(shutter, {}, {300, 300});
  InputScript script("expect 40 energy", "test");
  // Steps the stage first, so that the script sees the latest state of the canvases.
  const auto isOver = [&] {
    stage.Step();
    script.Step(1);
    return script.IsOver();
  };
  EXPECT_FALSE(isOver()) << "covered";
  shutter.SetEnabled(false);
  text.GetObject().SetActive(false);
  EXPECT_FALSE(isOver()) << "hidden";
  text.GetObject().SetActive(true);
  EXPECT_TRUE(isOver());

  InputScript late("expect 50 energy", "test");
  try {
    // One step longer than the longest wait, so the script gives up within this call.
    late.Step(InputScript::MaxWait + 1);
    FAIL() << "it is not there";
  } catch (const FormatError& error) {
    EXPECT_THAT(error.what(), testing::HasSubstr("40 energy")) << "says what is there instead";
  }
}

TEST_F(Ui, LayoutsPlaceChildrenAndFitAroundThem) {
  auto& list = AddRect(canvas, "list");
  list.SetAnchor({0.5f, 1}).SetPivot({0.5f, 1}).SetSize({300, 10});
  auto& layout = list.GetObject().Add<LinearLayout>();
  layout.SetSpacing(10);
  layout.SetPadding({5, 5, 20, 20});
  layout.SetStretches(true);
  layout.SetFitsContent(true);
  std::vector<RectTransform*> rows;
  for (int i = 0; i < 3; ++i) rows.push_back(&AddBox(list, {}, {50, 40}).GetRect());
  // Inactive children take no room. With a fourth row the list would be 230 high.
  AddBox(list, {}, {50, 40}).GetObject().SetActive(false);
  stage.Step();
  // Three rows of 40, two gaps of 10 and 20 of padding at both ends make 180. Stretched rows are
  // 300 - 5 - 5 = 290 wide.
  EXPECT_EQ(list.FullSize(), Vec2(300, 180));
  EXPECT_EQ(rows[0]->FullSize(), Vec2(290, 40));
  // The first row starts 20 below the top of the screen at 720; the third ends 3 * 40 + 2 * 10 =
  // 140 further down.
  EXPECT_FLOAT_EQ(RectToScreen(*rows[0], rows[0]->Area().High()).y, 700);
  EXPECT_FLOAT_EQ(RectToScreen(*rows[2], rows[2]->Area().Low()).y, 560);
}

TEST_F(Ui, IsDrawnOverTheWorldWithTheAlphaOfItsGroup) {
  Screen::SetSize({64, 64});
  Screen screen(Screen::Kind::Memory, {64, 64});
  auto& box = AddRect(canvas, "box").GetObject().Add<Image>();
  box.SetColor({1, 0, 0, 1});
  box.GetObject().Add<CanvasGroup>().SetAlpha(0.5f);
  stage.Step();
  const auto color = screen.Picture()->Get(32, 32);
  // Pure red at an alpha of 0.5; the tolerance is for the rounding of color values.
  EXPECT_NEAR(color.r, 0.5f, 0.02f);
  EXPECT_EQ(color.g, 0);
}

TEST_F(Ui, TheContentOfAPressedPanelSinksWithIt) {
  Screen::SetSize({1280, 720});
  Screen screen(Screen::Kind::Memory, {1280, 720});
  auto& panel = AddRect(canvas, "button").GetObject().Add<Panel>();
  panel.SetColor({0, 0, 0, 1});
  panel.SetLook(16, 8);
  AddBox(panel, {0, 0}, {20, 20});
  for (const bool isPressed : {false, true}) {
    panel.SetPressed(isPressed);
    stage.Step();
    // The box spans y from 350 to 370, so 346 shows the black panel until the box sinks by more
    // than 4.
    EXPECT_EQ(screen.Picture()->Get(640, 360 - 14).r, isPressed ? 1 : 0);
  }
}

TEST_F(Ui, ButtonsLightUpOnlyUnderTheMouse) {
  Screen::SetSize({1280, 720});
  Screen screen(Screen::Kind::Memory, {1280, 720});
  auto& button = AddRect(canvas, "button").SetAnchor({0.5f, 0.5f}).SetSize({200, 80}).GetObject();
  button.Add<Panel>().SetColor({0, 0, 0, 1});
  button.Add<Button>();
  const auto isLitAfter = [&](InputEvent::Kind kind, Vec2 place) {
    Touch(kind, place);
    stage.Step();
    // The panel is black, so any red means that it is lit.
    return screen.Picture()->Get(640, 360).r > 0;
  };
  EXPECT_FALSE(isLitAfter(InputEvent::Kind::TouchDown, {640, 360}));
  EXPECT_TRUE(isLitAfter(InputEvent::Kind::MouseMove, {640, 360}));
  // The highlight has to go again once the mouse has left.
  EXPECT_FALSE(isLitAfter(InputEvent::Kind::MouseMove, {100, 100}));
}

}  // namespace
}  // namespace engine
