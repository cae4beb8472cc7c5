/*
 * Connects the editor's selection to a panel of buttons and to a grip that follows and moves the
 * selected entity. Both views listen to Selection and ask for changes through the editor's
 * commands.
 */
#include "ui/editors/selection_panel.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(SelectionPanelView);
REGISTER_COMPONENT(SelectionMoverView);

void SelectionPanelView::Construct(LevelEditorModel& editor) {
  _firstButton->Bind(*this, editor.ConfirmCommand);
  _secondButton->Bind(*this, editor.CancelCommand);
  _flipXButton->Clicked().Subscribe(*this, [&editor] {
    // Read at the click and not when binding, so repeated clicks turn the flip on and off.
    const auto& now = editor.Orientation.Value();
    editor.OrientCommand.Execute(now.WithFlipX(!now.FlipX));
  });
  _flipYButton->Clicked().Subscribe(*this, [&editor] {
    const auto& now = editor.Orientation.Value();
    editor.OrientCommand.Execute(now.WithFlipY(!now.FlipY));
  });
  editor.Selection.Subscribe(*this, [this](const LevelEditorModel::Entity& object) {
    // Without an entity there is no look to read. The old title and flip buttons stay as they
    // were.
    if (!object) {
      State().ExecuteCommandB();
      return;
    }
    _name->SetText(object->GetLook()->Title);
    _flipXButton->GetObject().SetActive(object->GetLook()->AllowFlipX);
    _flipYButton->GetObject().SetActive(object->GetLook()->AllowFlipY);
    State().ExecuteCommandA();
  });
}

void SelectionMoverView::Construct(LevelEditorModel& editor, CameraRig& cameras) {
  _editor = &editor;
  _cameras = &cameras;
  // SwitchLatest drops the former entity's position when another is selected. Null is filtered out
  // first, so after a deselection the grip keeps following the last entity.
  Bind(editor.Selection.WhereNotNull()
           .Select([](const LevelEditorModel::Entity& object) { return Stream<Vec3>(object->WorldPosition()); })
           .SwitchLatest(),
       cameras);
}

void SelectionMoverView::OnBeginDrag(const PointerEvent& event) {
  if (const auto& object = _editor->Selection.Value()) {
    // An entity at x 2.5 gripped at 3 gives -0.5. OnDrag adds this to the pointer's place, so the
    // entity doesn't jump to the finger.
    _grip = object->WorldPosition().Value().XY() - _cameras->ScreenToWorld(event.start);
  }
}

void SelectionMoverView::OnDrag(const PointerEvent& event) {
  _editor->MoveCommand.Execute(_cameras->ScreenToWorld(event.position) + _grip);
}

}  // namespace ui
