// For looking around in an editor: arrow keys and sideways scrolling move the camera to the side, faster the longer it
// goes on. Belongs on the same object as a CameraZoomPan.
#pragma once

#include "engine/objects/component.h"

namespace ui {

class DebugScrollCamera final : public engine::Component {
 public:
  static float SpeedAfter(float seconds, float before);  // as a factor; at exactly 1 s it stays as it was

  void Update() override;

 private:
  float _seconds = 0;  // spent scrolling
  float _still = 1;    // since the last time
  float _speed = 1;
};

}  // namespace ui
