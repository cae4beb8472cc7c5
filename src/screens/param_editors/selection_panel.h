// The panel for the thing in hand: a button for each action that it allows, and its parameters.
#pragma once

#include "screens/editors/level_editor_model.h"
#include "screens/param_editors/param_editor_panel.h"
#include "screens/param_editors/toggle_image_button.h"
#include "ui/framework/view.h"

namespace ui {

class SelectionPanelView final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using S = SelectionPanelView;
    return engine::FieldList(UiViewBase::Fields(), Field("first", &S::_firstButton), Field("second", &S::_secondButton),
                             Field("variant", &S::_variantButton), Field("variantNumber", &S::_variantNumber),
                             Field("flipX", &S::_flipXToggle), Field("flipY", &S::_flipYToggle),
                             Field("parameters", &S::_parametersToggle), Field("paramPanel", &S::_paramPanel),
                             Field("modes", &S::_modes), Field("arrange", &S::_arrangeToggle),
                             Field("shape", &S::_shapeToggle), Field("name", &S::_name));
  }

  void Construct(LevelEditorModel& editor);

 private:
  void BindOrientation(LevelEditorModel& editor);
  void BindMode(LevelEditorModel& editor);
  void BindParameters(LevelEditorModel& editor);
  void Show(const world::WorldEntity& object);

  engine::Ref<engine::Button> _firstButton, _secondButton;  // the first puts it down
  engine::Ref<engine::Button> _variantButton;
  engine::Ref<ToggleImageButton> _flipXToggle, _flipYToggle, _parametersToggle;
  engine::Ref<ParamEditorPanel> _paramPanel;
  engine::Ref<engine::GameObject> _modes;  // for things with something to edit in the world
  engine::Ref<ToggleImageButton> _arrangeToggle, _shapeToggle;
  engine::Ref<engine::Label> _name, _variantNumber;

  engine::Property<bool> _areParametersOpen;
};

}  // namespace ui
