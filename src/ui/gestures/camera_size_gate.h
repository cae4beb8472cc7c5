// A ViewSizeGate for what the world camera shows, such as for small texts on the ground, which only clutter the view
// from far away.
//
//   "CameraSizeGate": {"hideAbove": true, "maxSize": 14}
#pragma once

#include "foundation/views/view_size_gate.h"
#include "ui/gestures/camera_rig.h"

namespace ui {

class CameraSizeGate final : public foundation::ViewSizeGate {
 public:
  void Construct(CameraRig& cameras) {
    Bind(cameras.View().Select([&cameras](const CameraView&) { return cameras.VisibleWorldRect(); }));
  }
};

}  // namespace ui
