/*
 * Maps the anchors of a rectangle from the whole screen into the safe area, again for each area
 * the device reports while the component is enabled. Fit starts from the anchors kept in
 * _designed, not from the current ones, so repeated changes do not add up.
 */
#include "ui/framework/safe_area_fitter.h"

#include "engine/assets/component_type.h"
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/ui/rect_transform.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(SafeAreaFitter);

void SafeAreaFitter::OnEnable() {
  Device::Get().safeArea.Subscribe(_whileEnabled, [this](const Rect& safe) { Fit(safe); });
}

void SafeAreaFitter::Fit(const Rect& safe) {
  auto& rect = Get<RectTransform>();
  if (rect.AnchorMin() == rect.AnchorMax()) {
    Log::Warning("\"{}\" hangs on a single point: the safe area cannot limit it", Name());
    return;
  }
  if (!_designed) _designed = Rect::FromCorners(rect.AnchorMin(), rect.AnchorMax());
  Rect anchors = *_designed;
  if (_axes != SafeAreaAxes::Vertical) {
    // The safe area is given in fractions of the screen. With x = 0.05 and width = 0.9, anchors
    // from 0.5 to 1 become 0.5 to 0.95.
    anchors.x = safe.x + safe.width * anchors.x;
    anchors.width *= safe.width;
  }
  if (_axes != SafeAreaAxes::Horizontal) {
    anchors.y = safe.y + safe.height * anchors.y;
    anchors.height *= safe.height;
  }
  rect.SetAnchors(anchors.Low(), anchors.High());
}

}  // namespace ui
