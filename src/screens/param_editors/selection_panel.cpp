/*
 * Connects the buttons of the panel to the editor model and fits them to the selected object.
 * Presses go to the model as commands or a new mode, and the toggles and the variant number change
 * when the model's streams do. Each change of selection first closes the parameters, then either
 * runs Show and opens the window or closes it. Whether the parameters are open is the panel's own
 * state, kept in _areParametersOpen.
 */
#include "screens/param_editors/selection_panel.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "screens/editors/catalog_model.h"

namespace ui {

using namespace engine;
using foundation::TileOrientation;

REGISTER_COMPONENT(SelectionPanelView);

void SelectionPanelView::Construct(LevelEditorModel& editor) {
  _firstButton->Bind(*this, editor.ConfirmCommand);
  _secondButton->Bind(*this, editor.CancelCommand);
  BindOrientation(editor);
  BindMode(editor);
  BindParameters(editor);
  editor.Selection.Subscribe(*this, [this](const LevelEditorModel::Entity& object) {
    // Comes before the new object is shown, so the parameter panel does not go on offering the
    // definitions of the object before.
    _areParametersOpen.Set(false);
    if (object) {
      Show(*object);
      State().OpenCommand.Execute();
    } else {
      State().CloseCommand.Execute();
    }
  });
}

void SelectionPanelView::BindOrientation(LevelEditorModel& editor) {
  const auto& now = editor.Orientation;
  _flipXToggle->Bind(now.Select([](const TileOrientation& o) { return o.FlipX; }), [&editor](bool isOn) {
    editor.OrientCommand.Execute(editor.Orientation.Value().WithFlipX(isOn));
  });
  _flipYToggle->Bind(now.Select([](const TileOrientation& o) { return o.FlipY; }), [&editor](bool isOn) {
    editor.OrientCommand.Execute(editor.Orientation.Value().WithFlipY(isOn));
  });
  // Variants count from 0 in the model and from 1 on the button.
  now.Subscribe(*this, [this](const TileOrientation& o) { _variantNumber->SetText(std::to_string(o.Variant + 1)); });
  _variantButton->Clicked().Subscribe(*this, [&editor] {
    const auto& object = editor.Selection.Value();
    if (!object) return;  // the window is closing
    const TileOrientation& old = editor.Orientation.Value();
    // Wraps round: with 3 variants, variant 2 is followed by (2 + 1) % 3 = 0, which the button
    // shows as 1.
    editor.OrientCommand.Execute(old.WithVariant((old.Variant + 1) % object->GetVariantCount()));
  });
}

void SelectionPanelView::BindMode(LevelEditorModel& editor) {
  const auto bind = [&editor](ToggleImageButton& toggle, SelectionMode mode) {
    // The wanted state is ignored: pressing the mode that is already on sets it again instead of
    // leaving neither on.
    toggle.Bind(editor.Mode.Select([mode](SelectionMode now) { return now == mode; }),
                [&editor, mode](bool) { editor.Mode.Set(mode); });
  };
  bind(*_arrangeToggle, SelectionMode::Arrange);
  bind(*_shapeToggle, SelectionMode::Parameters);
}

void SelectionPanelView::BindParameters(LevelEditorModel& editor) {
  _parametersToggle->Bind(_areParametersOpen,
                          [this, &editor](bool isOpen) { _areParametersOpen.Set(isOpen && editor.Selection.Value()); });
  _areParametersOpen.Subscribe(*this, [this, &editor](bool isOpen) {
    if (isOpen) {
      // Relies on a selection being there. The toggle opens the parameters only with one, and
      // Construct closes them whenever it changes.
      _paramPanel->Show(editor.Selection.Value()->GetParamDefinitions());
    } else {
      _paramPanel->Hide();
    }
  });
}

void SelectionPanelView::Show(const world::WorldEntity& object) {
  const auto& params = object.GetParamDefinitions();
  const auto& look = *object.GetLook();
  _name->SetText(NameOf(look));
  _variantButton->GetObject().SetActive(object.GetVariantCount() > 1);
  _flipXToggle->GetObject().SetActive(look.AllowFlipX);
  _flipYToggle->GetObject().SetActive(look.AllowFlipY);
  // The toggle is offered only if the panel has an editor for at least one of the parameters.
  _parametersToggle->GetObject().SetActive(_paramPanel->HasAnyEditor(params));
  _modes->SetActive(std::ranges::any_of(
      params, [](const auto& param) { return param->Spec && foundation::ParamSet::IsSpatialKind(param->Spec->Kind); }));
}

}  // namespace ui
