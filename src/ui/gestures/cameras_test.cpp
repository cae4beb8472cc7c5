/*
 * Tests the camera rig, the bridge that turns touches into world events, and the controls that
 * move the camera, on a simulated stage. The fixture adds the cameras and connects the bridge to
 * touches and rig; AddControl then puts a control on the world camera's object and gives it a
 * level. A test posts touches or input, steps the stage so that the late updates run, and reads
 * the camera's place and size. With a screen of 1000 by 500 pixels and an orthographic size of 5,
 * one unit of the world is 50 pixels.
 */
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "engine/ui/graphic.h"
#include "ui/gestures/camera_gesture_control.h"
#include "ui/gestures/camera_size_gate.h"
#include "ui/gestures/camera_state_reporter.h"
#include "ui/gestures/debug_scroll_camera.h"
#include "ui/gestures/pointer_world_bridge.h"
#include "ui/gestures/touches_for_test.h"
#include "ui/gestures/world_anchored_element.h"

namespace ui {
namespace {

using namespace engine;
using testing::ElementsAre;

class Cameras : public TouchesTest {
 protected:
  Cameras() {
    AddCameras();
    bridge.Construct(touches, rig);
  }

  template <class T>
  T& AddControl(const Rect& cells) {
    auto& control = rig.WorldCamera.Value()->GetObject().Add<T>();
    Inject(control);
    bounds.Value.Set(cells);
    stage.Steps(3);
    return control;
  }
  void Inject(CameraGestureControl& control) {
    // The cast picks the Construct of the base, which takes the bounds; the next call is the
    // control's own, with the bridge's events and the touches.
    static_cast<CameraBoundsBase&>(control).Construct(bounds);
    control.Construct(bridge.GetComponentHandle(), touches);
  }
  Vec2 Place() const { return rig.WorldCamera.Value()->GetTransform().Position().XY(); }
  float Size() const { return rig.WorldCamera.Value()->OrthographicSize(); }

  PointerWorldBridge& bridge = GameObject::Create("bridge").Add<PointerWorldBridge>();
  foundation::RectModel bounds;
};

// --- The rig

TEST_F(Cameras, AnOverlayPointIsAboveItsPointInTheWorld) {
  rig.WorldCamera.Value()->GetTransform().SetPosition({3, 0, 0});
  // The point is one unit right of and above the camera, so 50 pixels from the middle (500, 250)
  // both ways. On the overlay, 1440 by 720 units, the same 0.05 of the width and 0.1 of the height
  // are 72.
  EXPECT_EQ(rig.WorldToScreen({4, 1}), Vec2(550, 300));
  EXPECT_EQ(rig.ScreenToWorld({550, 300}), Vec2(4, 1));
  EXPECT_THAT(rig.WorldToOverlay({4, 1}), IsAt(72, 72));
  EXPECT_EQ(rig.VisibleWorldRect(), Rect(-7, -5, 20, 10));

  auto& canvas = GameObject::Create("windows").Add<Canvas>();
  canvas.SetCamera(rig.OverlayCamera.Value());
  rig.InterfaceRoot.Set(canvas.GetRect());
  stage.Steps(2);
  EXPECT_FLOAT_EQ(rig.Scale().Value(), 72);  // 720 units of the canvas are as high as 10 of the world

  rig.OverlayCamera.Value()->GetObject().Destroy();
  stage.Steps(2);
  EXPECT_EQ(rig.WorldToOverlay({4, 1}), Vec2());
  EXPECT_FALSE(rig.IsScreenPointInRect(canvas.GetRect(), {500, 250}));
  EXPECT_EQ(rig.Scale().Value(), 100);
}

TEST_F(Cameras, TheViewIsThatOfTheLastHolder) {
  std::vector<float> sizes;
  rig.View().Subscribe(rig, [&](const CameraView& view) { sizes.push_back(view.orthographicSize); });
  rig.WorldCamera.Value()->SetOrthographicSize(6);
  stage.Step();
  {
    Owner owner;
    const auto holder = std::make_shared<CameraStateHolder>();
    rig.Register(owner, holder);
    holder->OrthographicSize.Set(7);
  }
  // 5 comes on subscribing, 6 from the camera, 1 is the new holder's default, 7 its change, and
  // the second 6 the rig's own holder after the owner has ended.
  EXPECT_THAT(sizes, ElementsAre(5, 6, 1, 7, 6));
  EXPECT_EQ(rig.GetWorldHolder(1).OrthographicSize.Value(), 6);
  EXPECT_ANY_THROW(rig.GetWorldHolder(2));
}

TEST_F(Cameras, TheViewFollowsAVirtualCameraThatReports) {
  auto& object = GameObject::Create("view");
  object.Add<VirtualCamera>().SetOrthographicSize(3);
  auto& reporter = object.Add<CameraStateReporter>();
  reporter.Construct(rig);
  std::vector<float> sizes;
  rig.View().Subscribe(rig, [&](const CameraView& view) { sizes.push_back(view.orthographicSize); });
  auto& controls = GameObject::Create("controls");
  controls.Add<VirtualCamera>().SetOrthographicSize(8);
  auto& other = controls.Add<CameraStateReporter>();
  // The layer must be read before Construct, which registers the holder under it.
  FromJson(R"({"layer": "overlay"})", other);
  other.Construct(rig);
  stage.Step();
  EXPECT_EQ(sizes.back(), 3) << "the controls have a different view";
  // Number 1 is the overlay's built-in holder, which no camera updates, so the reporter's is
  // number 2.
  EXPECT_EQ(rig.GetHolder(CameraLayer::Overlay, 1).OrthographicSize.Value(), 1);
  EXPECT_EQ(rig.GetHolder(CameraLayer::Overlay, 2).OrthographicSize.Value(), 8);
  controls.Destroy();
  object.Destroy();
  stage.Step();
  EXPECT_EQ(sizes.back(), rig.WorldCamera.Value()->OrthographicSize());
}

TEST_F(Cameras, SmallTextsOnTheGroundAreHiddenFromFarAway) {
  auto& texts = GameObject::Create("texts");
  auto& gate = texts.Add<CameraSizeGate>();
  FromJson(R"({"hideAbove": true, "maxSize": 14})", gate);
  gate.Construct(rig);
  // The visible heights are 10, 16 and 12 against the limit of 14; the widths, 20 and more, do not
  // count. The last case shows that the gate still reacts while its object is inactive.
  for (const auto& [size, isSeen] : {std::pair(5.f, true), {8.f, false}, {6.f, true}}) {
    rig.WorldCamera.Value()->SetOrthographicSize(size);
    stage.Step();
    EXPECT_EQ(texts.IsActive(), isSeen) << size;
  }
  texts.Destroy();
}

TEST_F(Cameras, AnElementStaysAboveItsPointInTheWorld) {
  auto& element = GameObject::Create("marker").Add<WorldAnchoredElement>();
  auto& transform = element.GetTransform();
  transform.SetLocalRotation(10);
  Subject<Vec3> old;
  Property<Vec3> position{{1, 0, 0}};
  Property<float> angle{90};
  element.Bind(old, rig);
  // The second Bind replaces the first, so what old publishes below must not move the element. The
  // angle is added to the element's own rotation of 10.
  element.Bind(position, rig, angle);
  old.Publish({5, 5, 0});
  EXPECT_THAT(transform.Position().XY(), IsAt(72, 0));
  EXPECT_FLOAT_EQ(transform.LocalRotation(), 100);
  angle.Set(0);
  EXPECT_FLOAT_EQ(transform.LocalRotation(), 10);
  rig.WorldCamera.Value()->GetTransform().SetPosition({1, 1, 0});
  stage.Step();
  EXPECT_THAT(transform.Position().XY(), IsAt(0, -72));
}

TEST_F(Cameras, TheWorldReceivesTouches) {
  std::vector<std::string> log;
  auto& events = bridge.GetComponentHandle();
  const auto note = [&](const char* name) {
    return [&log, name](const auto& sample) { log.push_back(name + std::to_string(RoundToInt(sample.position.x))); };
  };
  events.PointerDown.Subscribe(events, note("down"));
  events.PointerUp.Subscribe(events, note("up"));
  events.Tapped.Subscribe(events, note("tap"));
  events.Dragged.Subscribe(events, [&](const DragRecord& drag) {
    log.push_back("drag" + std::to_string(RoundToInt(drag.from.x)) + std::to_string(RoundToInt(drag.to.x)));
  });
  Tap({550, 250});
  EXPECT_THAT(std::exchange(log, {}), ElementsAre("down1", "up1", "tap1"));
  Down({550, 250});
  Move({650, 250});
  // Once the finger moves far enough, the press ends with an up at its start, and a drag begins
  // there: first from 1 to 1, then from 1 to 3.
  EXPECT_THAT(std::exchange(log, {}), ElementsAre("down1", "up1", "drag11", "drag13"));
  Up({650, 250});
  EXPECT_THAT(std::exchange(log, {}), ElementsAre("drag33"));
  rig.WorldCamera.Set(nullptr);
  Tap({550, 250});
  EXPECT_THAT(log, testing::IsEmpty());
}

// --- Moving them

TEST_F(Cameras, TheLevelStaysUnderTheFinger) {
  auto& control = AddControl<RectGestureCamera>({0, 0, 40, 20});
  EXPECT_EQ(Place(), Vec2(19.5f, 9.5f));  // the middle between the first and the last cell
  Down({500, 250});
  Move({600, 200});
  stage.Step();
  // The finger went 100 pixels right and 50 down, which is 2 and 1 units; the camera goes the
  // opposite way.
  EXPECT_THAT(Place(), IsAt(17.5f, 10.5f));
  Up({600, 200});
  stage.Steps(30);
  EXPECT_LT(Place().x, 17);  // it glides on

  control.Locked.Set(true);
  const Vec2 before = Place();
  Down({500, 250});
  Move({600, 200});
  EXPECT_EQ(Place(), before);
}

TEST_F(Cameras, TheViewReturnsFromBeyondItsBounds) {
  auto& control = AddControl<RectGestureCamera>({0, 0, 40, 20});
  control.MoveTarget({-3.5f, 10});  // 3 units outside
  stage.Steps(2);
  // Cells are centred on whole numbers, so the level begins at -0.5. Goal pulls back 0.8 of the 3
  // units and leaves a fifth.
  EXPECT_NEAR(Place().x, -0.5f - 3 * 0.2f, 0.001f);
  Down({500, 250});
  Move({520, 250});
  Up({520, 250});
  stage.Steps(60);
  EXPECT_NEAR(Place().x, -0.5f, 0.01f);
}

TEST_F(Cameras, APinchZoomsWithinTheLimitsOfTheLevel) {
  auto& control = AddControl<RectGestureCamera>({0, 0, 40, 20});
  EXPECT_EQ(control.MinSize(), 2.5f);
  EXPECT_EQ(control.MaxSize(), 10);
  Down({300, 250});
  Down({700, 250}, 2);
  Move({600, 250}, 2);  // closer by a tenth of the screen
  stage.Step();
  EXPECT_NEAR(Size(), 6.5f, 0.001f);
  // Fingers 10 pixels apart ask for more than the limit, so the size stops at 10.
  Move({310, 250}, 2);
  stage.Step();
  EXPECT_NEAR(Size(), 10, 0.001f);
  control.ResetZoom();
  stage.Steps(30);
  EXPECT_NEAR(Size(), 5, 0.001f);

  Input::Get().Post({InputEvent::Kind::Scroll, 0, {0, 2}, 1, {}});  // the wheel, away from the player
  stage.Steps(60);
  EXPECT_NEAR(Size(), 3.87f, 0.01f);

  bounds.Value.Set({0, 0, 2, 2});
  // Here 2 by 2 cells would fit a size of 1, which the default of 5 outweighs.
  EXPECT_EQ(control.MaxSize(), 5) << "zooming out of a small level never zooms in";
}

TEST_F(Cameras, PlayersCannotZoomIfTheSceneForbidsIt) {
  auto& control = rig.WorldCamera.Value()->GetObject().Add<RectGestureCamera>();
  FromJson(R"({"zooms": false})", control);
  // Inject comes after the JSON, so zooms is already false when the control is connected. The
  // fingers move as in the pinch test, which reaches 6.5.
  Inject(control);
  bounds.Value.Set({0, 0, 40, 20});
  Down({300, 250});
  Down({700, 250}, 2);
  Move({600, 250}, 2);
  stage.Steps(3);
  EXPECT_EQ(Size(), 5);
}

TEST_F(Cameras, EachLevelIsFirstShownFromItsMiddle) {
  auto& control = AddControl<RectGestureCamera>({0, 0, 40, 20});
  control.MoveTarget({35, 2});
  control.SetZoom(10, 0.001f);
  stage.Steps(10);
  bounds.Value.Set({0, 0, 39, 20});
  stage.Steps(3);
  EXPECT_THAT(Place(), IsAt(35, 2)) << "it has only shrunk";

  // An empty rectangle ends the level, so the next one starts afresh: its middle is (0 + 9) / 2 =
  // 4.5, and the zoom of 10 returns to the default.
  bounds.Value.Set({});
  stage.Steps(30);
  bounds.Value.Set({0, 0, 10, 10});
  stage.Steps(3);
  EXPECT_THAT(Place(), IsAt(4.5f, 4.5f));
  EXPECT_NEAR(Size(), 5, 0.01f);
}

TEST_F(Cameras, APauseDuringADragBreaksNothing) {
  auto& control = AddControl<RectGestureCamera>({0, 0, 40, 20});
  // No game time passes during the drag, so there is no speed to glide on with: the view ends 100
  // pixels, or 2 units, from 19.5.
  Clock::SetTimeScale(0);
  Down({500, 250});
  Move({600, 250});
  Up({600, 250});
  Clock::SetTimeScale(1);
  stage.Steps(3);
  EXPECT_EQ(Place(), control.Target());
  EXPECT_NEAR(Place().x, 17.5f, 0.01f);
}

TEST_F(Cameras, TheMapMovesToTheFocusOnceThatStaysTheSame) {
  auto& control = AddControl<FocusCameraRig>({0, 0, 10, 10});
  Property<Vec2> cells{{4, 4}};
  control.Bind(cells);
  const auto at = [](float cell) { return Vec2(0, cell * 0.53055555f); };
  control.Refresh();
  EXPECT_EQ(control.Target(), at(4));
  // Each change restarts the wait. At 0.35 seconds after the last one the target is still the old;
  // at 0.55 it has moved.
  for (const float cell : {5.f, 6.f, 7.f}) {
    cells.Set({cell, cell});
    control.Refresh();
    stage.Step(0.1f);
  }
  stage.Step(0.25f);
  EXPECT_EQ(control.Target(), at(4));
  stage.Steps(2, 0.1f);
  EXPECT_EQ(control.Target(), at(7));
}

TEST_F(Cameras, AVirtualCameraStaysInTheLevelAndJumpsWithItsTarget) {
  auto& camera = rig.WorldCamera.Value()->GetObject();
  auto& target = GameObject::Create("figure").GetTransform();
  auto& follower = GameObject::Create("follower").Add<VirtualCamera>();
  follower.SetFollow(target);
  follower.GetObject().Add<CameraSnapOnJump>();
  auto& confiner = camera.Add<RectConfinerBounds>();
  confiner.Construct(bounds);
  confiner.BindCameraSource(Return(Ref<VirtualCamera>(follower)));
  bounds.Value.Set({0, 0, 40, 20});
  stage.Steps(2);
  // The figure is at the origin, but a view of 20 by 10 must not show anything left of or below
  // -0.5, so its middle cannot be lower than (9.5, 4.5).
  EXPECT_EQ(Place(), Vec2(9.5f, 4.5f));
  target.SetPosition({20, 10, 0});
  stage.Steps(2);
  EXPECT_EQ(Place(), Vec2(20, 10));
}

TEST_F(Cameras, ArrowKeysAndScrollingMoveTheView) {
  AddControl<RectGestureCamera>({0, 0, 100, 20}).GetObject().Add<DebugScrollCamera>();
  const auto after = [&](InputEvent event) {
    const float before = Place().x;
    Input::Get().Post(std::move(event));
    stage.Step(0.25f);
    return Place().x - before;
  };
  const InputEvent scroll{InputEvent::Kind::Scroll, 0, {-1, 0}, 1, {}};
  EXPECT_NEAR(after(scroll), 1, 0.001f);
  for (int i = 0; i < 8; ++i) after(scroll);
  EXPECT_NEAR(after(scroll), 4, 0.001f) << "faster the longer it takes";
  stage.Step(0.5f);
  EXPECT_NEAR(after({InputEvent::Kind::KeyDown, static_cast<int>(Key::Left), {}, 1, {}}), -3, 0.001f);
  // A key still held would go on moving the view and spoil the check below.
  Input::Get().Post({InputEvent::Kind::KeyUp, static_cast<int>(Key::Left), {}, 1, {}});

  auto& list = AddRect(GameObject::Create("canvas").Add<Canvas>(), "list");
  list.SetAnchors({0, 0}, {1, 1}).SetSize({}).GetObject().Add<Panel>();
  stage.Step();
  EXPECT_EQ(after(scroll), 0) << "scrolling a list moves nothing behind it";
}

}  // namespace
}  // namespace ui
