/*
 * Shows the progress of a long press, which a ViewPresenter measures from the touch events, as a
 * filling image placed where the press started.
 */
#include "ui/gestures/hold_progress_marker.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(HoldProgressMarker);

void HoldProgressMarker::Construct(CameraRig& rig, TouchInputEvents& touches) {
  const auto hold = foundation::ZerrelExtensions::FromComponent<ViewPresenter>(*this);
  hold->Bind(touches);
  hold->Progress.Subscribe(*this, [this](float progress) {
    _fillImage->SetFillAmount(progress);
    // Hidden at exactly 0 and 1, so neither an idle nor a completed press leaves a ring.
    _progressRoot->SetActive(progress > 0 && progress < 1);
  });
  hold->Started.Subscribe(*this, [this, &rig](const PointerSample& request) {
    GetTransform().SetPosition(Vec3(rig.OverlayScreenToWorld(request.position), GetTransform().Position().z));
  });
}

}  // namespace ui
