// Binds what a scene needs to show a map. content/maps/view.json has the board; the scene adds its camera.
#pragma once

#include "board/grid_board.h"
#include "engine/context/contexts.h"
#include "ui/gestures/camera_gesture_control.h"

namespace game {

class MapInstaller final : public engine::Installer {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("board", &MapInstaller::_board),
                             engine::Field("camera", &MapInstaller::_camera));
  }

  void Install(engine::Container& container) override;

 private:
  engine::Ref<board::GridBoard> _board;
  engine::Ref<ui::FocusCameraRig> _camera;  // goes where something happens
};

}  // namespace game
