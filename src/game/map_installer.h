// Binds what a scene needs to show a map. content/map_parts/view.json has the board; the scene adds its camera.
#pragma once

#include "board/grid_board.h"
#include "game/scene_installers.h"
#include "ui/gestures/camera_gesture_control.h"

namespace game {

class SceneInstallerD : public SceneInstallerBase {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("board", &SceneInstallerD::_board),
                             engine::Field("camera", &SceneInstallerD::_camera));
  }

  void Install(engine::Container& container) override;

 private:
  engine::Ref<board::GridBoard> _board;
  engine::Ref<ui::FocusCameraRig> _camera;  // goes where something happens
};

}  // namespace game
