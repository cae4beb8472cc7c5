// For whoever looks around in what is being built: arrow keys move its camera to the side, and so does what scrolls
// sideways. The longer one scrolls the faster it goes. Stands beside a CameraZoomPan.
#pragma once

#include "engine/objects/component.h"

namespace ui {

class DebugScrollCamera final : public engine::Component {
 public:
  static float SpeedAfter(float seconds, float before);  // as a factor; at exactly 1 s it stays as it was

  void Update() override;

 private:
  float _seconds = 0;  // for which somebody has scrolled
  float _still = 1;    // since the last time
  float _speed = 1;
};

}  // namespace ui
