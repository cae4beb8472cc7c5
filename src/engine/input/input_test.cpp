/*
 * Checks how posted and SDL events become the state of each frame, how scripts play and fail, and
 * how frames are paced. The input tests queue events, call stage.Step, in which Input reads them,
 * and look at what it reports. Several events are often queued before one step, because the rules
 * about waiting show only then. Events pushed to SDL need its video to be initialised, as Input
 * does not poll SDL without it. The pacing test needs no input and simulates a display with plain
 * numbers.
 */
#include "engine/input/input.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/input/input_script.h"
#include "engine/input/program.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using Kind = InputEvent::Kind;
using testing::ElementsAre;

class Inputs : public testing::Test {
 protected:
  void Post(Kind kind, std::int64_t source, Vec2 position = {}) { input.Post({kind, source, position, 1, {}}); }
  // Pairs of id and phase can be compared by ElementsAre, while Touch declares no comparison.
  std::vector<std::pair<int, TouchPhase>> Touches() {
    std::vector<std::pair<int, TouchPhase>> touches;
    for (auto& touch : input.Touches()) touches.emplace_back(touch.id, touch.phase);
    return touches;
  }

  // Members are built in this order, so the stage exists before Input::Get is called.
  Stage stage;
  Input& input = Input::Get();
};

// The release is refused while the touch is in Began, and the second press while the finger is
// still listed. The touch is erased at the start of the third frame, which frees the id 0 again.
TEST_F(Inputs, ATapWithinOneFrameTakesTwoFrames) {
  for (const auto kind : {Kind::TouchDown, Kind::TouchUp, Kind::TouchDown}) Post(kind, 77);
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Began)));
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Ended)));
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Began)));
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Stationary)));
}

TEST_F(Inputs, ADragBeginsWhereItWasPressedHoweverSlowTheFrame) {
  Post(Kind::TouchDown, 1);
  stage.Step();
  Post(Kind::TouchDown, 2, {10, 10});
  Post(Kind::TouchMove, 2, {20, 10});
  Post(Kind::TouchMove, 1, {5, 5});
  // Refused in this frame, as finger 2 has just begun. The mouse events behind it wait, too,
  // although they have nothing to do with the finger.
  Post(Kind::TouchUp, 2, {30, 10});
  Post(Kind::MouseDown, 0, {40, 40});
  Post(Kind::MouseMove, 0, {50, 40});
  stage.Step();
  EXPECT_EQ(input.Touches()[0].position, Vec2(5, 5)) << "the other finger is not delayed";
  EXPECT_EQ(input.Touches()[1].position, Vec2(10, 10));
  // The move to (20, 10) is applied first and then the release, so the touch ends at (30, 10)
  // within this frame. The button goes down as well, which holds back the mouse move.
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Stationary), std::pair(1, TouchPhase::Ended)));
  EXPECT_EQ(input.Touches()[1].position, Vec2(30, 10));
  EXPECT_TRUE(input.IsMouseDown(0));
  EXPECT_EQ(input.MousePosition(), Vec2(40, 40));
  stage.Step();
  EXPECT_EQ(input.MousePosition(), Vec2(50, 40));
}

TEST_F(Inputs, AFingerThatGoesDownTwiceWasLiftedInBetween) {
  Post(Kind::TouchDown, 77);
  // The second step takes the touch out of Began; otherwise the next press would need one more
  // frame to cancel it.
  stage.Steps(2);
  Post(Kind::TouchDown, 77);  // the window missed the release
  Post(Kind::KeyDown, 'w');
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Cancelled)));
  // The cancelled touch is erased first, so the waiting press begins a new one, again with id 0,
  // and the key behind it follows.
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Began)));
  EXPECT_TRUE(input.IsKeyDown(Key('w'))) << "later events are handled, too";
}

struct InputsOfAWindow : Inputs {
  InputsOfAWindow() {
    // SDL reads the variable while it initialises video, so it must be set before. The dummy
    // driver needs no display.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SDL_InitSubSystem(SDL_INIT_VIDEO);
  }
  ~InputsOfAWindow() override {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    // Restores the environment, so that tests without a window do not depend on the order in which
    // they run.
    unsetenv("SDL_VIDEODRIVER");
  }
};

TEST_F(InputsOfAWindow, KeysAreLatinLettersOnEveryKeyboard) {
  struct Case {
    SDL_Scancode place;
    SDL_Keycode label;
    char letter;
  };
  // The Russian label lies above 127, so the place decides; the French one is Latin already, so
  // the label wins over the place Q.
  for (const Case& c : {Case{SDL_SCANCODE_E, 0x443, 'e'}, {SDL_SCANCODE_Q, 'a', 'a'}}) {  // Russian, French
    SDL_Event event{SDL_KEYDOWN};
    event.key.keysym.scancode = c.place;
    event.key.keysym.sym = c.label;
    SDL_PushEvent(&event);
    stage.Step();
    EXPECT_TRUE(input.IsKeyDown(Key(c.letter))) << c.letter;
  }
}

TEST_F(InputsOfAWindow, AKeyIsReleasedAfterTheLayoutHasChanged) {
  SDL_Event press{SDL_KEYDOWN}, release{SDL_KEYUP};
  press.key.keysym.scancode = release.key.keysym.scancode = SDL_SCANCODE_D;
  press.key.keysym.sym = 'd';
  // Only the place is the same as in the press. Taken by its label, this would release E and leave
  // D held.
  release.key.keysym.sym = 'e';
  SDL_PushEvent(&press);
  stage.Step();
  SDL_PushEvent(&release);
  stage.Step();
  EXPECT_FALSE(input.IsKeyHeld(Key('d')));
}

TEST_F(InputsOfAWindow, NothingStaysPressedWhileItIsAway) {
  SDL_Event press{SDL_MOUSEBUTTONDOWN}, leave{SDL_WINDOWEVENT};
  press.button.button = SDL_BUTTON_LEFT;
  leave.window.event = SDL_WINDOWEVENT_MINIMIZED;
  SDL_PushEvent(&press);
  // Both are read in one poll: the press is reported in the first frame, and the release that the
  // window's leaving adds waits for the second.
  SDL_PushEvent(&leave);
  stage.Step();
  EXPECT_TRUE(input.IsMouseDown(0));
  stage.Steps(2);
  EXPECT_FALSE(input.IsMouseHeld(0));
}

TEST_F(InputsOfAWindow, InputMethodsAreOnOnlyWhileTextIsExpected) {
  // The last round does not ask for text, so the wish of the round before must not linger.
  for (const bool isWanted : {false, true, false}) {
    if (isWanted) input.ListenToText();
    stage.Step();
    EXPECT_EQ(SDL_IsTextInputActive() == SDL_TRUE, isWanted);
  }
}

TEST_F(Inputs, TheSecondFingerKeepsItsNumberWhenTheFirstIsLifted) {
  Post(Kind::TouchDown, 500);
  Post(Kind::TouchDown, 600);
  stage.Step();
  Post(Kind::TouchUp, 500);
  Post(Kind::TouchMove, 600, {5, 5});
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(0, TouchPhase::Ended), std::pair(1, TouchPhase::Moved)));
  // The first touch is erased before this one begins, so its number 0 is free. The new touch is
  // still appended, which is why the numbers are not in ascending order below.
  Post(Kind::TouchDown, 700);
  stage.Step();
  EXPECT_THAT(Touches(), ElementsAre(std::pair(1, TouchPhase::Stationary), std::pair(0, TouchPhase::Began)));
}

TEST_F(Inputs, AKeyIsDownForOneFrameHoweverOftenItRepeats) {
  Post(Kind::KeyDown, 'w');
  stage.Step();
  EXPECT_TRUE(input.IsKeyDown(Key('w')));
  // The key is held already, so this is consumed without making it new again.
  Post(Kind::KeyDown, 'w');
  stage.Step();
  EXPECT_FALSE(input.IsKeyDown(Key('w')));
  EXPECT_TRUE(input.IsKeyHeld(Key('w')));
  Post(Kind::KeyUp, 'w');
  // Refused until the next frame, because the key has just been released in this one.
  Post(Kind::KeyDown, 'w');
  stage.Step();
  EXPECT_TRUE(input.IsKeyUp(Key('w')));
  stage.Step();
  EXPECT_TRUE(input.IsKeyDown(Key('w')));
}

TEST_F(Inputs, AScriptPlaysItsLinesInTime) {
  // The move starts in the same step as the press, but Input holds its first part, (20, 20), back.
  // The second step posts (30, 20), the third (40, 20) and the release, and then the wait stops
  // the script until the fourth.
  InputScript script("press 10 20  # begins\nmove 40 20 0.3\nrelease\nwait 0.1\nkey escape\n", "test");
  const auto step = [&] {
    // The script goes first, so that this frame already reads what it posts.
    script.Step(0.1f);
    stage.Step(0.1f);
  };
  step();
  EXPECT_EQ(input.Touches()[0].position, Vec2(10, 20));
  step();
  EXPECT_EQ(input.Touches()[0].position, Vec2(30, 20));
  step();
  EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Ended);
  EXPECT_EQ(input.Touches()[0].position, Vec2(40, 20));
  EXPECT_FALSE(input.IsKeyDown(Key::Escape));
  step();
  EXPECT_TRUE(input.IsKeyDown(Key::Escape));
  // The release of the key is still queued in Input; a script is over once its lines have run and
  // no wait is left.
  EXPECT_TRUE(script.IsOver());
}

TEST(Program, ShowsAllFramesEquallyLongOnEveryDisplay) {
  struct Display {
    // How many refreshes of the display a picture stays visible. At 144 Hz it is 2, which makes 72
    // frames per second.
    int refreshRate, pictures;  // for each frame
  };
  for (const Display& d : {Display{50, 1}, {60, 1}, {75, 1}, {120, 2}, {144, 2}, {165, 2}}) {
    const double period = 1.0 / d.refreshRate;
    double now = 0, last = 0;
    int shown = 0;
    for (int frame = 0; frame < 500; ++frame) {
      now += std::max(PauseBeforeFrame(now - last, 60, d.refreshRate), 0.0);
      last = now;
      // Drawing takes 1 to 4 milliseconds in turn, so the pause has to absorb uneven work.
      const double drawn = now + 0.001 * (1 + frame % 4);
      // The first refresh after the drawing. At 60 Hz a picture finished at 0.020 has passed 1.2
      // periods and appears at refresh 2.
      const int next = static_cast<int>(drawn / period) + 1;
      // The first two frames are left out, since the rhythm has yet to settle from the start at 0.
      if (frame > 1) EXPECT_EQ(next - shown, d.pictures) << d.refreshRate << " Hz, frame " << frame;
      shown = next;
      now = next * period + 0.0001;  // the display has kept it waiting
    }
  }
  // A frame lasts 1 / 50 = 0.02 seconds, of which 0.01 have passed.
  EXPECT_DOUBLE_EQ(PauseBeforeFrame(0.01, 50, 0), 0.01) << "without a display";
}

TEST_F(Inputs, AScriptFailsIfSomethingNeverHappens) {
  // The action stays registered for all later tests in this process, as the map is static.
  InputScript::AddAction("miracle", [](const std::string&) { return false; });
  InputScript script("miracle", "play.txt");
  // Adds up to exactly MaxWait, which is still allowed; the next second exceeds it.
  script.Step(InputScript::MaxWait);
  EXPECT_THROW(script.Step(1), FormatError);
}

TEST_F(Inputs, AScriptReportsTheLineThatItCannotRead) {
  // An unknown action, too few numbers, a word for a number and an unknown key. The empty first
  // line shows that blank lines are counted.
  for (const auto* text : {"\n jump 3", "\n tap 3", "\n tap here 7", "\n key pageup"}) {
    InputScript script(text, "play.txt");
    try {
      // Reading the text has not failed yet: a line is checked only when it runs.
      script.Step(0.1f);
      FAIL() << text;
    } catch (const FormatError& e) {
      EXPECT_THAT(e.what(), testing::StartsWith("play.txt:2:"));
    }
  }
}

}  // namespace
}  // namespace engine
