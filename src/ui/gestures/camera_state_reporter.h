// Makes the view of the virtual camera beside it that of the CameraRig, for as long as it is there: also while another
// one still drives the camera itself.
#pragma once

#include "ui/gestures/camera_rig.h"

namespace ui {

class CameraStateReporter final : public engine::Component {
 public:
  void Construct(CameraRig& rig) { rig.Register(*this, _state); }

  void LateUpdate() override;

 private:
  const std::shared_ptr<CameraStateHolder> _state = std::make_shared<CameraStateHolder>();
};

}  // namespace ui
