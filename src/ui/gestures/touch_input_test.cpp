/*
 * Feeds simulated fingers, mouse events and wheel turns into the gesture input and compares what
 * it publishes, in order, with lists of short texts. The fixture subscribes to the streams once
 * and turns each event into a line of the log; Take hands out the log and empties it, so an
 * expectation sees only what came since the last Take. Each posted event is followed by one frame,
 * so time passes only through posting and stepping. The last test checks the finger filter alone,
 * without a stage.
 */
#include "ui/gestures/touch_input.h"

#include <fmt/format.h>

#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "ui/gestures/finger_filter.h"
#include "ui/gestures/touches_for_test.h"

namespace ui {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

// Records what the input publishes.
class Gestures : public TouchesTest {
 protected:
  Gestures() {
    const auto note = [this](const Stream<PointerSample>& samples, const char* name) {
      samples.Subscribe(touches, [this, name](const PointerSample& s) { Note("{} {}", name, s.pointerId); });
    };
    note(touches.PointerDown, "down");
    note(touches.PointerUp, "up");
    note(touches.Tapped, "tap");
    note(touches.DoubleTapped, "double");
    const auto noteDrag = [this](const DragRecord& d) {
      // Indexed by the number of the phase, so the order here must be that of PointerPhase.
      static constexpr std::array Names{"begin", "drag", "end"};
      // Only the horizontal part of a step is noted, which is why the tests move fingers sideways.
      Note("{} {} by {}", Names[static_cast<std::size_t>(d.phase)], d.pointerId, d.to.x - d.from.x);
    };
    touches.Dragged.Subscribe(touches, noteDrag);
    touches.CentroidDragged.Subscribe(touches, noteDrag);
    touches.PinchBegan.Subscribe(touches, [this](const PinchTouches& p) { Note("pinch {}", p.Distance()); });
    touches.PinchMoved.Subscribe(touches, [this](const PinchTouches& p) { Note("pinched {}", p.Distance()); });
    touches.PinchEnded.Subscribe(touches, [this] { Note("no pinch"); });
    touches.Scrolled.Subscribe(touches, [this](float notches) { Note("scroll {}", notches); });
  }

  template <class... A>
  void Note(fmt::format_string<A...> text, A&&... values) {
    log.push_back(fmt::format(text, std::forward<A>(values)...));
  }
  std::vector<std::string> Take() { return std::exchange(log, {}); }

  // Over the left tenth of the screen.
  GameObject& AddControl() {
    // On the screen of 1000 pixels the control covers x from 0 to 100: the tests press it at 50
    // and miss it at 101.
    auto& canvas = GameObject::Create("canvas").Add<Canvas>();
    auto& control = AddRect(canvas, "control");
    control.SetAnchors({0, 0}, {0.1f, 1}).SetSize({});
    control.GetObject().Add<Panel>();
    stage.Step();
    return control.GetObject();
  }

  std::vector<std::string> log;
};

TEST_F(Gestures, AShortStillPressIsATap) {
  struct Case {
    float moved, seconds;
    bool isTap;
  };
  // The limits from both sides: 9.9 pixels and 0.3 s still make a tap, while 10 pixels are a drag
  // and 0.31 s is too long. The pause of a second after each case keeps two taps from counting as
  // a double one.
  for (const auto& [moved, seconds, isTap] : {Case{9.9f, 0.3f, true}, {10, 0.1f, false}, {0, 0.31f, false}}) {
    Down({500, 250});
    Post(Kind::TouchUp, {500 + moved, 250}, 1, seconds);
    EXPECT_EQ(Take().back() == "tap 0", isTap) << moved << " " << seconds;
    stage.Step(1);
  }
}

TEST_F(Gestures, TwoTapsCloseTogetherAreADoubleTap) {
  // The second tap may land a little beside the first: 21 pixels away still counts as the same
  // place, 23 does not.
  for (const auto& [apart, second] : {std::pair(21, "double 0"), {23, "tap 0"}}) {
    Tap({500, 250});
    stage.Steps(2, 0.1f);
    Tap({500.f + static_cast<float>(apart), 250});  // 0.4 s later
    EXPECT_THAT(Take(), ElementsAre("down 0", "up 0", "tap 0", "down 0", "up 0", second));
    Tap({500, 250});  // starts counting again
    EXPECT_EQ(Take().back(), "tap 0");
    stage.Step(1);
  }
}

TEST_F(Gestures, AFingerDragsOnceItHasMovedFarEnough) {
  Down({500, 250});
  Move({509, 250});
  EXPECT_THAT(Take(), ElementsAre("down 0"));
  Move({510, 250});
  // The drag begins at the place of the press and catches up in the same frame, so the 10 pixels
  // that served to recognise it are not lost. 12 is the id of the middle of all fingers.
  EXPECT_THAT(Take(), ElementsAre("begin 0 by 0", "drag 0 by 10", "begin 12 by 0", "drag 12 by 10"));
  stage.Step();
  // A finger that rests keeps publishing steps of 0 in each frame until it is lifted.
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "drag 12 by 0"));
  Up({600, 250});
  // The jump from 510 to 600 on lifting is not published as movement: the end is a step of 0.
  EXPECT_THAT(Take(), ElementsAre("up 0", "end 0 by 0", "end 12 by 0"));
}

TEST_F(Gestures, ASecondFingerPinchesWithoutMovingTheMiddle) {
  Down({400, 250});
  Move({450, 250});
  Take();
  Down({650, 250}, 2);
  // The middle jumps from 450 to 550 when the second finger lands, but no step of 100 is published
  // for it. The pinch starts with the distance 650 - 450 = 200.
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "down 1", "pinch 200"));
  Move({670, 250}, 2);
  // One finger moves by 20, so the middle moves by half of that, and the distance grows to 670 -
  // 450 = 220.
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "begin 1 by 0", "drag 1 by 20", "drag 12 by 10", "pinched 220"));
  Up({670, 250}, 2);
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "up 1", "end 1 by 0", "drag 12 by 0"));
  stage.Step();
  // The pinch outlasts the lifted finger by one frame. The middle's jump back to the first finger
  // is again not published.
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "no pinch"));
  Down({300, 250}, 2);
  Down({300, 250}, 3);  // a third one is ignored
  Take();
  Up({300, 250}, 3);
  // The distance is still 450 - 300 = 150, between the first two fingers.
  EXPECT_THAT(Take(), ElementsAre("drag 0 by 0", "drag 12 by 0", "pinched 150"));
}

TEST_F(Gestures, ARestingThumbDoesNotTapDuringAZoom) {
  stage.Step(1);
  // The first finger is down for only 4 * 0.02 = 0.08 s and does not move, which alone would make
  // it a tap.
  Post(Kind::TouchDown, {400, 250}, 1, 0.02f);
  Post(Kind::TouchDown, {650, 250}, 2, 0.02f);
  Post(Kind::TouchMove, {700, 250}, 2, 0.02f);
  Post(Kind::TouchUp, {700, 250}, 2, 0.02f);
  Post(Kind::TouchUp, {400, 250}, 1, 0.02f);
  EXPECT_THAT(Take(), testing::Not(testing::Contains(testing::StartsWith("tap"))));
}

TEST_F(Gestures, APressOnAControlBelongsToIt) {
  auto& control = AddControl();
  Down({50, 250});
  // Leaving the control does not free the finger: neither this move nor its release at 500 is
  // published.
  Move({500, 250});
  Down({700, 250}, 2);  // no pinch: the first finger is the control's
  EXPECT_THAT(Take(), ElementsAre("down 1"));
  Up({700, 250}, 2);
  Up({500, 250});
  EXPECT_THAT(Take(), ElementsAre("up 1", "tap 1"));

  Down({500, 250});
  Move({300, 250});
  Move({50, 250});
  Take();
  Move({40, 250});  // a drag goes on above it
  EXPECT_THAT(Take(), testing::Contains("drag 0 by -10"));
  Up({40, 250});

  Down({101, 250});
  // Short and only 2 pixels long, but it ends on the control, which begins at 100.
  Up({99, 250});
  EXPECT_EQ(Take().back(), "up 0");  // the end of a press is always published, but this was no tap

  Layers::SetNames({"default", "touchable"});
  control.SetLayer(Layers::Find("touchable"));
  stage.Step(1);
  Tap({50, 250});
  EXPECT_EQ(Take().back(), "tap 0");
}

TEST_F(Gestures, TheMouseIsAFingerWithAWheel) {
  auto& control = AddControl();
  Post(Kind::MouseDown, {50, 250}, 0);
  Post(Kind::MouseMove, {500, 250}, 0);
  Post(Kind::MouseUp, {500, 250}, 0);
  EXPECT_THAT(Take(), IsEmpty());
  control.Destroy();

  Post(Kind::MouseDown, {500, 250}, 0);
  Post(Kind::MouseUp, {500, 250}, 0);
  EXPECT_THAT(Take(), ElementsAre("down 0", "up 0", "tap 0"));
  Post(Kind::Scroll, {0, -2});
  EXPECT_THAT(Take(), ElementsAre("scroll -2"));
}

TEST_F(Gestures, ThereAreNoGesturesWhileThePlayerTypes) {
  auto& field = GameObject::Create("field");
  Down({500, 250});
  EventSystem::Get().Select(field);
  Up({500, 250});
  Post(Kind::Scroll, {0, 1});
  EXPECT_THAT(Take(), ElementsAre("down 0"));
  field.SetActive(false);
  stage.Step(1);
  // The release is held back while the field is selected and published once the field is inactive,
  // without a tap. The turn of the wheel is dropped.
  EXPECT_THAT(Take(), ElementsAre("up 0"));  // the finger that was lifted in the meantime
}

TEST(FingerFilter, FollowsTheFirstFingerThatStartsInItsArea) {
  IndexedRef filter([](const DragRecord& drag) { return drag.to.x > 0; });
  const auto passes = [&](int finger, PointerPhase phase, float x = 1) {
    return filter(DragRecord{finger, phase, {}, {x, 0}});
  };
  EXPECT_FALSE(passes(0, PointerPhase::Began, -1));
  // A finger that began outside stays excluded, even when it moves into the area. The one that is
  // followed passes outside it, too, and blocks the others until its drag has ended.
  EXPECT_FALSE(passes(0, PointerPhase::Moved));
  EXPECT_TRUE(passes(1, PointerPhase::Began));
  EXPECT_FALSE(passes(0, PointerPhase::Began));
  EXPECT_TRUE(passes(1, PointerPhase::Moved, -1));
  EXPECT_TRUE(passes(1, PointerPhase::Ended));
  EXPECT_TRUE(passes(0, PointerPhase::Began));
}

}  // namespace
}  // namespace ui
