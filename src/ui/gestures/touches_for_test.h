// Simulates fingers on a screen of 1000 x 500 pixels.
#pragma once

#include <gmock/gmock.h>

#include "engine/graphics/screen.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "engine/ui/canvas.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/touch_input.h"

namespace ui {

MATCHER_P2(IsAt, x, y, "") { return engine::Distance(engine::Vec2(arg), engine::Vec2(x, y)) < 0.001f; }

class TouchesTest : public testing::Test {
 protected:
  using Kind = engine::InputEvent::Kind;

  TouchesTest() {
    engine::Screen::SetSize({1000, 500});
    stage.Step();  // starts the input's tick
  }

  void Post(Kind kind, engine::Vec2 place, int finger = 1, float seconds = 0.1f) {
    engine::Input::Get().Post({kind, finger, place, 1, {}});
    stage.Step(seconds);
  }
  void Down(engine::Vec2 place, int finger = 1) { Post(Kind::TouchDown, place, finger); }
  void Move(engine::Vec2 place, int finger = 1) { Post(Kind::TouchMove, place, finger); }
  void Up(engine::Vec2 place, int finger = 1) { Post(Kind::TouchUp, place, finger); }
  void Tap(engine::Vec2 place) { Down(place), Up(place); }

  engine::Camera& MakeCamera(const char* name, float size) {
    auto& camera = engine::GameObject::Create(name).Add<engine::Camera>();
    camera.SetOrthographicSize(size);
    return camera;
  }
  // A world of 10 units in height and an overlay whose canvas has the units of the screen.
  void AddCameras() {
    rig.WorldCamera.Set(MakeCamera("world", 5));
    rig.OverlayCamera.Set(MakeCamera("overlay", 360));
  }

  engine::Stage stage;
  CameraRig rig;
  TouchInput& input = engine::GameObject::Create("touches").Add<TouchInput>();
  TouchInputEvents& touches = input.Events();
};

}  // namespace ui
