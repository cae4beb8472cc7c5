/*
 * Tests the on-screen controls, the long press and two small components by posting touches and
 * reading what comes out. OnScreenControls loads the view from assets, connects it to touches, a
 * model and the rig, and checks the model: the stick writes direction and offset, while swipes,
 * taps and the jump button write commands. LongPress does the same for a hold marker, whose
 * requests its own subscription answers. Commands are shared objects, so a test tells a kept
 * command from a new one by comparing pointers.
 */
#include <nlohmann/json.hpp>

#include "engine/assets/assets.h"
#include "engine/assets/instantiate.h"
#include "engine/assets/object_file.h"
#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "ui/gestures/aspect_scaler.h"
#include "ui/gestures/controls_view.h"
#include "ui/gestures/hold_progress_marker.h"
#include "ui/gestures/material_parameters.h"
#include "ui/gestures/player_hands.h"
#include "ui/gestures/touches_for_test.h"

namespace ui {
namespace {

using namespace engine;
using namespace foundation;

// On this screen 144 units of the canvas are 100 pixels.
class OnScreenControls : public TouchesTest {
 protected:
  OnScreenControls() {
    AddCameras();
    auto& canvas = GameObject::Create("windows").Add<Canvas>();
    view = &Instantiate(*Assets::Find<GameObject>("windows/controls_view"), &canvas.GetTransform()).Get<ControlsView>();
    view->Get<RectTransform>().StretchToParent();
    // Visible comes before Construct and a step follows, so the view is already open when a test
    // begins.
    model.Visible.Set(true);
    view->Construct(touches, model, rig);
    stage.Step();
  }

  template <class T>
  bool IsCommand() const {
    return dynamic_cast<T*>(model.Command.Value().get()) != nullptr;
  }
  Ref<GameObject> Stick() const { return view->GetObject().FindInChildren<TouchStick>()->GetObject().Child(0); }

  ReactiveStateModel model;
  ControlsView* view;
};

TEST_F(OnScreenControls, PlayersSeeTheControlsTheyUse) {
  const GameObject& sign = view->GetObject().FindInChildren<HandsSwitch>()->GetObject().Child(0);
  const auto post = [this](InputEvent::Kind kind, Key key = Key::None) {
    Input::Get().Post({kind, static_cast<std::int64_t>(key), {}, 1, {}});
    stage.Step();
  };
  EXPECT_FALSE(sign.IsActive());  // the device has a keyboard
  post(InputEvent::Kind::TouchDown);
  EXPECT_TRUE(sign.IsActive());
  post(InputEvent::Kind::TouchUp);
  stage.Step();
  EXPECT_TRUE(sign.IsActive());
  post(InputEvent::Kind::KeyDown, Key('d'));
  EXPECT_FALSE(sign.IsActive());
}

TEST_F(OnScreenControls, TheStickSteersWhereTheFingerPulls) {
  struct Case {
    Vec2 pull;  // in radii
    Direction direction;
    Vec2 offset;
  };
  EXPECT_FALSE(Stick()->IsActive());
  // A part of 0.19 or 0.1 counts as zero. The longer part gives the direction, up wins the tie at
  // 0.5, and the offset ends at one radius.
  for (const auto& [pull, direction, offset] : {Case{{0.19f, -0.19f}, Direction::None, {}},
                                                {{0.5f, 0.1f}, Direction::Right, {0.5f, 0}},
                                                {{-0.5f, 0.4f}, Direction::Left, {-0.5f, 0.4f}},
                                                {{0.5f, 0.5f}, Direction::Up, {0.5f, 0.5f}},
                                                {{0, -0.6f}, Direction::Down, {0, -0.6f}},
                                                {{1.5f, 0}, Direction::Right, {1, 0}}}) {
    Down({240, 250});
    Move({250, 250});  // the stick appears here
    EXPECT_TRUE(Stick()->IsActive());
    // The radius is 120 canvas units, or 120 / 1.44 = 83.3 pixels.
    Move(Vec2{250, 250} + pull * (120 / 1.44f));
    EXPECT_EQ(model.Direction.Value(), direction);
    EXPECT_THAT(model.Offset.Value(), IsAt(offset.x, offset.y));
    Up({250, 250});
    EXPECT_EQ(model.Direction.Value(), Direction::None);
    EXPECT_EQ(model.Offset.Value(), Vec2());
    EXPECT_FALSE(Stick()->IsActive());
  }
}

TEST_F(OnScreenControls, AQuickPullSteersAtOnce) {
  Down({200, 250});
  // One move both begins the drag and steers. Were the stick's middle put where the finger is now,
  // the pull would be zero.
  Move({300, 250});
  EXPECT_EQ(model.Direction.Value(), Direction::Right);
}

TEST_F(OnScreenControls, PullingTheStickUpJumpsOnTheGround) {
  const auto pull = [this](Vec2 way) { Move(Vec2{250, 250} + way * (120 / 1.44f)); };
  // At sensitivity 0 a pull up jumps and leaves the direction as it is; at 2, further down, it
  // steers up.
  model.VerticalSensitivity.Set(0);
  Down({240, 250});
  pull({});
  pull({0.7f, 0.6f});
  EXPECT_FALSE(IsCommand<UpCommand>());
  pull({0.5f, 0.75f});
  const auto jump = model.Command.Value();
  EXPECT_TRUE(IsCommand<UpCommand>());
  EXPECT_EQ(model.Direction.Value(), Direction::Right) << "over an edge";
  pull({0, 0.9f});
  EXPECT_EQ(model.Direction.Value(), Direction::Right);
  pull({0.5f, 0.5f});
  pull({0.5f, 0.75f});
  // The same pointer means no second jump: falling back to 0.5 does not end the first, falling to
  // 0 does.
  EXPECT_EQ(model.Command.Value(), jump) << "the finger has barely moved";
  pull({0.5f, 0});
  EXPECT_TRUE(IsCommand<NoCommand>());

  model.VerticalSensitivity.Set(2);
  pull({0.5f, 0.85f});
  EXPECT_EQ(model.Direction.Value(), Direction::Up) << "it flies";
  const auto flight = model.Command.Value();
  model.VerticalSensitivity.Set(0);
  pull({0.5f, 0.86f});
  EXPECT_EQ(model.Command.Value(), flight) << "no other jump once it is over";
}

TEST_F(OnScreenControls, TheStickFollowsOneFingerAndStaysInItsArea) {
  Down({10, 250});
  Move({30, 250});
  EXPECT_EQ(model.Direction.Value(), Direction::Left);  // its middle cannot be so near to the edge
  // The second finger must neither steer nor, when lifted, release the stick.
  Down({300, 250}, 2);
  Move({400, 250}, 2);
  EXPECT_EQ(model.Direction.Value(), Direction::Left);
  Up({400, 250}, 2);
  EXPECT_EQ(model.Direction.Value(), Direction::Left);
  view->GetObject().SetActive(false);
  // Hiding the view releases the stick, yet the first finger still owns it: its next move after
  // the view returns steers again.
  EXPECT_EQ(model.Direction.Value(), Direction::None);
  Move({31, 250});
  EXPECT_EQ(model.Direction.Value(), Direction::None);
  view->GetObject().SetActive(true);
  Move({30, 250});
  EXPECT_EQ(model.Direction.Value(), Direction::Left) << "it has never let go";
}

TEST_F(OnScreenControls, SensitivityDeterminesHowFarTheFingerMustPull) {
  const LogCapture log;
  // Each pull lies just above its threshold and 0.02 less lies below, so the limits are near 0.8,
  // 0.2 and 0.05. Index 3 behaves like 1, and the test expects one log entry in total.
  for (const auto& [index, pull] : {std::pair(0, 0.81f), {1, 0.21f}, {2, 0.06f}, {3, 0.21f}}) {
    model.HorizontalSensitivity.Set(index);
    Down({240, 250});
    Move({250, 250});
    Move({250 + (pull - 0.02f) * 120 / 1.44f, 250});
    EXPECT_EQ(model.Direction.Value(), Direction::None) << index;
    Move({250 + pull * 120 / 1.44f, 250});
    EXPECT_EQ(model.Direction.Value(), Direction::Right) << index;
    Up({250, 250});
  }
  EXPECT_EQ(log.Texts().size(), 1u);
}

TEST_F(OnScreenControls, SwipesAndTapsAreCommands) {
  const auto swipe = [this](Vec2 way) {
    Down({700, 250});
    Move(Vec2{700, 250} + way);
  };
  swipe({5, 20});
  EXPECT_TRUE(IsCommand<UpCommand>());
  Up({700, 270});
  EXPECT_TRUE(IsCommand<NoCommand>());
  swipe({5, -20});
  EXPECT_TRUE(IsCommand<DownCommand>());
  Up({700, 230});
  // At equal parts the horizontal one wins, unlike with the stick.
  swipe({-20, 20});
  EXPECT_TRUE(IsCommand<LeftCommand>());
  Up({680, 270});
  swipe({20, 0});
  EXPECT_TRUE(IsCommand<RightCommand>());
  Up({720, 250});

  Tap({700, 250});
  EXPECT_TRUE(IsCommand<TapCommand>());
  swipe({12, 0});  // a drag, but too short for a swipe
  Up({712, 250});
  // The command is still that of the tap before, as the short drag has set none.
  EXPECT_TRUE(IsCommand<TapCommand>());
}

TEST_F(OnScreenControls, ASwipeBetweenTwoFramesIsNotATap) {
  std::shared_ptr<UpCommand> jump;
  // The swipe is reported and ended within the same Up, so the property afterwards holds
  // NoCommand; the subscription catches the jump in between.
  model.Command.Subscribe(*view, [&jump](const GestureCommand& command) {
    if (auto up = std::dynamic_pointer_cast<UpCommand>(command)) jump = up;
  });
  Down({700, 250});
  Up({700, 300});
  EXPECT_TRUE(jump);
  EXPECT_TRUE(IsCommand<NoCommand>());
}

TEST_F(OnScreenControls, ALongPressIsNotATap) {
  for (const auto& [seconds, isTap] : {std::pair(0.6f, true), {0.61f, false}}) {
    // The reset keeps the result of the case before from counting. A press of 0.6 seconds is still
    // a tap.
    model.Command.Set(NoCommand::Shared());
    Down({700, 250});
    Post(Kind::TouchUp, {700, 250}, 1, seconds);
    EXPECT_EQ(IsCommand<TapCommand>(), isTap);
  }
}

TEST_F(OnScreenControls, ATapOnTheStickCounts) {
  for (const Vec2 place : {Vec2{100, 100}, Vec2{300, 480}}) {
    model.Command.Set(NoCommand::Shared());
    Tap(place);
    EXPECT_TRUE(IsCommand<TapCommand>()) << place.x;
  }
}

TEST_F(OnScreenControls, ThePressAreaHoldsTheJump) {
  Down({950, 50});
  // The press itself jumps, without waiting for the finger to lift, and lasts through the steps.
  EXPECT_TRUE(IsCommand<UpCommand>());
  stage.Steps(10);
  EXPECT_TRUE(IsCommand<UpCommand>());
  Move({700, 250});  // slides off
  EXPECT_TRUE(IsCommand<NoCommand>());
}

TEST_F(OnScreenControls, AJumpCountsWhileTheButtonSlidesIn) {
  // The button is still moving when the finger lands, so several heights must hit. After 20 steps
  // it has moved under the resting finger, and the jump must go on.
  for (const float height : {35.f, 85.f, 130.f}) {
    model.Visible.Set(false);
    stage.Steps(10, 0.05f);
    model.Visible.Set(true);
    while (view->State().State.Value() != WindowState::Opening) stage.Step();
    Post(Kind::TouchDown, {912, height}, 1, 0.01f);
    EXPECT_TRUE(IsCommand<UpCommand>()) << height;
    stage.Steps(20);
    EXPECT_TRUE(IsCommand<UpCommand>()) << height;
    Up({912, height});
  }
  Tap({912, 15});
  EXPECT_TRUE(IsCommand<TapCommand>()) << "below the button, once it has arrived";
}

TEST_F(OnScreenControls, AreShownWhileTheCharacterCanAct) {
  std::vector<WindowState> states;
  view->State().State.Subscribe(*view, [&](WindowState state) { states.push_back(state); });
  model.Visible.Set(false);
  // One short step hidden must not close the view, so the list goes from Opened straight to the
  // lasting close.
  stage.Step(0.05f);
  model.Visible.Set(true);  // too short to be seen
  stage.Steps(10, 0.05f);
  model.Visible.Set(false);
  stage.Steps(10, 0.05f);
  using enum WindowState;
  EXPECT_THAT(states, testing::ElementsAre(Opened, Closing, Closed));
}

// --- Long press

class LongPress : public TouchesTest {
 protected:
  LongPress() {
    AddCameras();
    auto& marker = Instantiate(*Assets::Find<GameObject>("windows/hold_marker")).Get<HoldProgressMarker>();
    marker.Construct(rig, touches);
    ring = marker.GetObject().Child(0);
    fill = ring->Child(0).Get<Image>();
    hold = ZerrelExtensions::FromComponent<ViewPresenter>(marker);
    // The presenter asks through a gate whether a press may count; opensAtOnce answers at once,
    // and lastGate lets a test answer late.
    hold->Gates.Subscribe(*hold, [this](const auto& gate) {
      if (opensAtOnce) gate.Publish(true);
      lastGate = gate;
    });
    hold->Completed.Subscribe(*hold, [this] { ++completed; });
    hold->Enabled.Set(true);
  }

  Ref<GameObject> ring;
  Ref<Image> fill;
  std::shared_ptr<ViewPresenter> hold;
  ZerrelPairItem<PointerSample, bool> lastGate;
  bool opensAtOnce = true;
  int completed = 0;
};

TEST_F(LongPress, CompletesOnceAfterThreeQuartersOfASecond) {
  Down({550, 250});
  EXPECT_THAT(ring->GetTransform().Position().XY(), IsAt(72, 0));
  // Half full at 0.3 seconds, not complete at 0.6, complete once by 1.6 although the finger stays
  // down.
  stage.Steps(3, 0.1f);
  EXPECT_NEAR(fill->FillAmount(), 0.5f, 0.001f);
  EXPECT_TRUE(ring->IsActive());
  stage.Steps(3, 0.1f);
  EXPECT_EQ(completed, 0);
  stage.Steps(10, 0.1f);
  EXPECT_EQ(completed, 1);
  EXPECT_FALSE(ring->IsActive());
}

TEST_F(LongPress, EndsWithTheFingerAndWithADrag) {
  Down({500, 250});
  stage.Steps(3, 0.1f);
  Up({500, 250});
  EXPECT_FALSE(ring->IsActive());
  Down({500, 250});
  stage.Steps(3, 0.1f);
  Move({550, 250});
  EXPECT_FALSE(ring->IsActive());
  stage.Steps(10, 0.1f);
  Up({550, 250});

  opensAtOnce = false;
  Down({500, 250});
  Up({500, 250});
  // A yes that arrives after the finger has lifted must start nothing.
  lastGate.Publish(true);  // the press is already over
  hold->Enabled.Set(false);
  opensAtOnce = true;
  // Disabled, the hold ignores a press even with the gate open at once.
  Down({500, 250});
  stage.Steps(10, 0.1f);
  EXPECT_EQ(completed, 0);
}

// --- Small things

TEST(AspectScaler, InterpolatesBetweenItsBreakpoints) {
  Stage stage;
  // The aspect 1.75 is midway between 1.5 and 2, so the scale is midway between 0.8 and 1. Beyond
  // the breakpoints, at 1.2 and 2.4, the nearest one's scale holds.
  Screen::SetSize({1750, 1000});
  auto& object = ReadObject(ParseJson(R"({"name": "logo", "AspectScaler": {"breakpoints": [
      {"aspect": 2, "scale": 1}, {"aspect": 1.5, "scale": 0.8}]}})"),
                            "logo");
  EXPECT_FLOAT_EQ(object.GetTransform().LocalScale().y, 0.9f);
  Screen::SetSize({1200, 1000});
  stage.Step();
  EXPECT_FLOAT_EQ(object.GetTransform().LocalScale().x, 0.8f);
  EXPECT_FLOAT_EQ(object.Get<AspectScaler>().Evaluate(2.4f), 1);
}

TEST(MaterialParameters, ReachTheRendererWhenTheyChange) {
  Stage stage;
  auto& object = ReadObject(ParseJson(R"({"name": "glow", "SpriteRenderer": {}, "MaterialParameters": {}})"), "glow");
  auto& values = object.Get<Renderer>().Values();
  EXPECT_EQ(values.GetFloat("number2"), 15);
  // Index 1 is number2: the names count from one.
  object.Get<MaterialParameters>().Numbers[1] = 3;
  values.SetFloat("number3", 7);
  stage.Step();
  EXPECT_EQ(values.GetFloat("number2"), 3);
  // Nothing changes in Numbers before this step, so a value written straight to the renderer must
  // survive it.
  values.SetFloat("number3", 7);
  stage.Step();
  EXPECT_EQ(values.GetFloat("number3"), 7);  // not applied without a change
}

}  // namespace
}  // namespace ui
