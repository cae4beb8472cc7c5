/*
 * Checks the controls from declaration to picture: placement, input, values written back, scripts,
 * errors and drawing. The tests show Sketch screens, step the stage so that passes run, and
 * compare what was recorded, captured or painted. A step comes before the first order, because
 * GuiRecord knows only what the last pass showed. Several steps in a row let the layout settle,
 * which works with the measures of the pass before.
 */
#include "engine/immediate/gui.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/graphics/screen.h"
#include "engine/immediate/gui_record.h"
#include "engine/input/input_script.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;

// A screen whose content the test provides.
class Sketch final : public GuiScreen {
 public:
  explicit Sketch(Gui::Content content) : _content(std::move(content)) {}
  void DrawGui() override { Gui::Area({0, 0, 300, 200}, _content); }

 private:
  Gui::Content _content;
};

class GuiTest : public testing::Test {
 protected:
  GuiTest() { Screen::SetSize({300, 200}); }

  Sketch& Show(Gui::Content content) { return GameObject::Create("sketch").Add<Sketch>(std::move(content)); }
  static Rect AreaOf(const std::string& text) {
    for (const auto& control : GuiRecord::Controls()) {
      if (control.text == text) return control.area;
    }
    return {};
  }

  Stage _stage;
};

TEST_F(GuiTest, ButtonsWithTheSameCaptionAreIndependent) {
  std::vector<int> pressed;
  Show([&] {
    if (Gui::Button("Go")) pressed.push_back(0);
    if (Gui::Button("Go")) pressed.push_back(1);
  });
  _stage.Step();
  GuiRecord::Press("Go", 1);
  // More steps than the press needs: it must count once, not in each pass.
  _stage.Steps(3);
  EXPECT_THAT(pressed, ElementsAre(1));

  // The same with the mouse, which presses in one frame and releases in the next.
  const Rect second = GuiRecord::Controls().at(1).area;
  const Vec2 place{second.Centre().x, 200 - second.Centre().y};
  for (const auto kind : {InputEvent::Kind::MouseMove, InputEvent::Kind::MouseDown, InputEvent::Kind::MouseUp}) {
    Input::Get().Post({kind, 0, place, 1, {}});
  }
  _stage.Steps(5);
  EXPECT_THAT(pressed, ElementsAre(1, 1));
}

TEST_F(GuiTest, AScrollViewShowsItsEndOnRequestAndFollowsTheUser) {
  std::vector<std::string> lines(30, "line");
  Vec2 position;
  Show([&] {
    Gui::ScrollView(position, {}, [&] {
      for (const auto& line : lines) Gui::Label(line);
    });
  });
  _stage.Steps(2);
  EXPECT_FALSE(GuiRecord::Controls().back().isVisible);
  lines.emplace_back("the last one");
  // The largest float asks for the end; the view is expected to write the real end back.
  position.y = 3.4028235e38f;
  _stage.Steps(3);
  EXPECT_TRUE(GuiRecord::Controls().back().isVisible);
  const float end = position.y;
  // 31 lines of 20 pixels take 620 even without gaps, and at most 200 are visible, so the end lies
  // well above 100.
  EXPECT_GT(end, 100);
  EXPECT_LT(end, 1000);

  // The wheel acts on what is under the pointer, so that moves into the view first.
  Input::Get().Post({InputEvent::Kind::MouseMove, 0, {100, 100}, 1, {}});
  Input::Get().Post({InputEvent::Kind::Scroll, 0, {0, 1}, 1, {}});
  _stage.Steps(3);
  EXPECT_LT(position.y, end);
  lines.clear();
  _stage.Steps(3);
  EXPECT_EQ(position.y, 0);
}

TEST_F(GuiTest, FreeSpaceGoesToFieldsOrElseToFlexibleSpace) {
  std::string text = "typed";
  Show([&] {
    Gui::Row([&] {
      Gui::Label("name");
      Gui::TextField(text);
      Gui::Button("ok");
    });
    Gui::Row([] {
      Gui::FlexibleSpace();
      Gui::Label("right");
    });
    Gui::FlexibleSpace();
    Gui::Button("low");
  });
  _stage.Steps(3);
  EXPECT_GT(AreaOf("typed").width, 150);
  // The right edge is 300 less a margin of 12; the lower one, 192, is 200 less 8.
  EXPECT_FLOAT_EQ(AreaOf("ok").High().x, 288);
  EXPECT_FLOAT_EQ(AreaOf("right").High().x, 288);
  EXPECT_FLOAT_EQ(AreaOf("low").High().y, 192);
}

TEST_F(GuiTest, GrowingTextsGetTheSpaceTheyNeed) {
  std::string text;
  Show([&] {
    Gui::Row([&] {
      Gui::Space(20);
      Gui::Column([&] { Gui::Label(text); });
    });
    Gui::Row([&] {
      Gui::FlexibleSpace();
      Gui::Label(text + "!");
    });
    Gui::Label("below");
  });
  _stage.Steps(3);
  const float oneLine = AreaOf("below").y;
  text = "a longer text";
  _stage.Steps(3);
  EXPECT_EQ(AreaOf("below").y, oneLine);
  text = "a text that is so long that even the whole width is not enough for it";
  _stage.Steps(3);
  // Both rows hold the long text and need one more line of 20 each, so the label below moves by
  // 40.
  EXPECT_EQ(AreaOf("below").y, oneLine + 2 * 20);
  EXPECT_LE(AreaOf(text).High().x, 288);
}

TEST_F(GuiTest, TextsSlidersAndChoicesAreWrittenBackAndCountAsChanges) {
  std::string text, secret = "abc";
  // Not a number: the slider has to cope with it, and the first pass must not report a change.
  float value = 0.0f / 0.0f;
  int chosen = 0;
  bool hasChanged = false;
  const std::vector<std::string> captions{"days", "hours"};
  Show([&] {
    Gui::TextField(text);
    Gui::PasswordField(secret);
    value = Gui::Slider(value, 1, 10);
    chosen = Gui::Choice(chosen, captions);
    hasChanged = Gui::HasChanged();
  });
  _stage.Step();
  EXPECT_FALSE(hasChanged);
  EXPECT_TRUE(GuiRecord::Shows("***"));
  EXPECT_FALSE(GuiRecord::Shows("abc"));
  // Each order with the result expected one step later, when HasChanged must be true for that pass
  // only; 99 is beyond the slider's range and ends at 10.
  const std::pair<std::function<void()>, std::function<bool()>> changes[] = {
      {[] { GuiRecord::Type(0, "hello"); }, [&] { return text == "hello"; }},
      {[] { GuiRecord::Slide(0, 99); }, [&] { return value == 10; }},
      {[] { GuiRecord::Press("hours"); }, [&] { return chosen == 1; }},
  };
  for (const auto& [change, hasHappened] : changes) {
    change();
    _stage.Step();
    EXPECT_TRUE(hasHappened());
    EXPECT_TRUE(hasChanged);
    _stage.Step();
    EXPECT_FALSE(hasChanged);
  }

  // And with the keyboard.
  InputScript script("tap 100 170\nwait 0.1\ntype , you\nwait 0.1", "typing");
  // 30 steps of 1/60 are half a second, enough for both waits of 0.1. The tap at y = 170 is 30
  // below the upper edge, in the text field.
  for (int i = 0; i < 30; ++i) {
    script.Step(1 / 60.f);
    _stage.Step();
  }
  EXPECT_THAT(text, testing::HasSubstr(", you"));
}

TEST_F(GuiTest, ScriptsUseScreensLikeUsers) {
  std::string text, log;
  Show([&] {
    if (Gui::Button("First")) log += "first, ";
    Gui::TextField(text);
    if (Gui::Button("Second")) log += "second with " + text;
    Gui::Label(log);
  });
  GuiRecord::AddScriptActions();
  InputScript script("click First\nfill 0 a text\nclick Second\nexpect with a text", "use");
  // The limit lets a script that waits forever fail the check below instead of hanging the test.
  for (int frame = 0; !script.IsOver() && frame < 100; ++frame) {
    script.Step(1 / 60.f);
    _stage.Step();
  }
  EXPECT_TRUE(script.IsOver());
  EXPECT_EQ(log, "first, second with a text");
}

TEST_F(GuiTest, ControlsThrowOutsideDrawGuiAndOneFailingScreenStopsNoOther) {
  EXPECT_THROW(Gui::Label("now"), InvalidOperationError);
  LogCapture log;
  // Throws inside a row and a scroll view, so the exception leaves both before their content is
  // complete, and the next screen must still be drawn.
  Show([] {
    Gui::Row([] {
      Vec2 position;
      Gui::ScrollView(position, {}, [] { throw Error("broken"); });
    });
  });
  Show([] { Gui::Label("fine"); });
  _stage.Steps(2);
  EXPECT_THAT(GuiRecord::Labels(), ElementsAre("fine"));
  EXPECT_THAT(log.Texts(), Contains(testing::HasSubstr("broken")));
  EXPECT_THROW(GuiRecord::Press("Go"), KeyMissingError);
}

TEST_F(GuiTest, APictureIsDrawnEvenIfItIsReleasedInTheSameFrame) {
  // Draw returns early without a current screen, so this test needs one in memory to have pixels
  // to count.
  Screen screen(Screen::Kind::Memory, {300, 200});
  auto picture = std::make_unique<Texture>(50, 50, Pixel{255, 0, 0, 255});
  bool isDropped = false;
  Show([&] {
    if (picture) Gui::Picture(*picture);
    // Released after its use in the pass: Draw still has a command for it, which DrawCommand must
    // skip.
    if (isDropped) picture.reset();
  });
  _stage.Steps(2);
  const auto countRed = [&] {
    const auto colors = screen.Picture()->Colors();
    return std::ranges::count(colors, Color(1, 0, 0));
  };
  // 50 by 50 pixels are 2500; up to 150 may differ.
  EXPECT_NEAR(static_cast<double>(countRed()), 2500, 150);
  isDropped = true;
  _stage.Step();
  EXPECT_EQ(countRed(), 0);
}

}  // namespace
}  // namespace engine
