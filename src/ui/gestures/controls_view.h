// The on-screen controls during play: a stick to walk, an area to swipe and tap, and one to press for a jump. They
// write to the model that the character reads, and are shown while it can act.
#pragma once

#include "foundation/models/reactive_state_model.h"
#include "ui/framework/view.h"
#include "ui/gestures/press_area.h"
#include "ui/gestures/swipe_area.h"
#include "ui/gestures/touch_stick.h"

namespace ui {

class ControlsView final : public UiViewBase {
 public:
  static auto Fields() {
    return engine::FieldList(UiViewBase::Fields(), engine::Field("stick", &ControlsView::_stick),
                             engine::Field("swipeArea", &ControlsView::_swipeArea),
                             engine::Field("pressArea", &ControlsView::_pressArea),
                             engine::Field("belowPressArea", &ControlsView::_belowPressArea));
  }

  void Construct(TouchInputEvents& touches, foundation::ReactiveStateModel& model, CameraRig& rig);

 private:
  engine::Ref<TouchStick> _stick;
  engine::Ref<SwipeArea> _swipeArea;
  engine::Ref<PressArea> _pressArea;
  engine::Ref<engine::GameObject> _belowPressArea;  // belongs to it while it slides down into place
};

}  // namespace ui
