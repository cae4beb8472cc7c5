// Reports the view of the virtual camera on the same object to the CameraRig, as that of its layer. It does so for as
// long as it exists, even while another virtual camera still drives the camera itself.
#pragma once

#include "ui/gestures/camera_rig.h"

namespace ui {

class CameraStateReporter final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("layer", &CameraStateReporter::_layer, engine::SavedAs<engine::ByName>));
  }

  void Construct(CameraRig& rig) { rig.Register(*this, _state, _layer); }

  void LateUpdate() override;

 private:
  CameraLayer _layer = CameraLayer::World;
  const std::shared_ptr<CameraStateHolder> _state = std::make_shared<CameraStateHolder>();
};

}  // namespace ui
