// A ring that fills around the finger during a long press.
#pragma once

#include "engine/ui/graphic.h"
#include "ui/gestures/camera_rig.h"
#include "ui/gestures/view_presenter.h"

namespace ui {

class HoldProgressMarker final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("progressRoot", &HoldProgressMarker::_progressRoot),
                             engine::Field("fillImage", &HoldProgressMarker::_fillImage));
  }

  void Construct(CameraRig& rig, TouchInputEvents& touches);

 private:
  engine::Ref<engine::GameObject> _progressRoot;
  engine::Ref<engine::Image> _fillImage;
};

}  // namespace ui
