// What can be done with the thing in hand: buttons below, and a grip over the thing itself that moves it.
#pragma once

#include "engine/ui/controls.h"
#include "ui/editors/level_editor_model.h"
#include "ui/framework/view.h"
#include "ui/gestures/world_anchored_element.h"

namespace ui {

class SelectionPanelView final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SelectionPanelView;
    return engine::FieldList(UiViewBase::Fields(), Field("first", &S::_firstButton), Field("second", &S::_secondButton),
                             Field("flipX", &S::_flipXButton), Field("flipY", &S::_flipYButton),
                             Field("name", &S::_name));
  }

  void Construct(LevelEditorModel& editor);

 private:
  engine::Ref<engine::Button> _firstButton, _secondButton, _flipXButton, _flipYButton;  // the first puts it down
  engine::Ref<engine::Label> _name;
};

class SelectionMoverView final : public WorldAnchoredElement, public engine::TakesDrag {
 public:
  void Construct(LevelEditorModel& editor, CameraRig& cameras);

  void OnBeginDrag(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;

 private:
  LevelEditorModel* _editor = nullptr;
  CameraRig* _cameras = nullptr;
  engine::Vec2 _grip;  // from the finger to the thing
};

}  // namespace ui
