/*
 * Connects the buttons and marks of both editors' windows to their models. The base class binds
 * what they share and opens or closes the window with CanEditObjects; each Construct calls it
 * first and then adds its own buttons. The windows keep no state: clicks change the model, and the
 * display follows from there.
 */
#include "screens/editors/mode_windows.h"

#include "app/texts/localized_text.h"
#include "engine/assets/component_type.h"
#include "ui/framework/text_binding.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(ModeTabButton);
REGISTER_COMPONENT(ModeTabsWindow);
REGISTER_COMPONENT(ItemActionWindow);

// A click only sets the state. The marker follows the state itself, so it is also right when
// something else changes it.
void ModeTabButton::Bind(Property<EditorState>& state) {
  state.Subscribe(*this, [this](EditorState now) { _activeMarker->SetActive(now == _state); });
  _button->Clicked().Subscribe(*this, [this, &state] { state.Set(_state); });
}

void EditorControls::Bind(Container& container, ObjectChoiceModel& editor, CatalogModel& catalog) {
  _leaveButton->Bind(*this, editor.LeaveCommand);
  _shareButton->Bind(*this, editor.ShareCommand);
  _undoButton->Bind(*this, editor.StepBackCommand);
  _labelsButton->Clicked().Subscribe(*this, [&editor] { editor.ShowLabels.Set(!editor.ShowLabels.Value()); });
  editor.ShowLabels.Subscribe(*this, [this](bool isShown) { _labelsMark->SetActive(isShown); });
  _recent->Bind(container, catalog, editor.State.Select([](EditorState now) { return now == EditorState::Arranging; }));
  editor.CanEditObjects.Subscribe(*this, [this, &editor](bool isFree) {
    if (!isFree) {
      State().CloseCommand.Execute();
    } else {
      // Labels are switched off before the controls come back, so they do not stay on from before
      // a thing was in hand.
      editor.ShowLabels.Set(false);
      State().OpenCommand.Execute();
    }
  });
}

void ModeTabsWindow::Construct(Container& container, AreaEditorModel& editor, CatalogModel& catalog) {
  Bind(container, editor, catalog);
  _resetButton->Bind(*this, editor.ResetAreaCommand);
  _copyButton->Bind(*this, editor.CopyAreaCommand);
  // The brushes receive the state as a number, so Painting arrives as 1.
  _brushes->Bind(editor.State.Select([](EditorState now) { return static_cast<int>(now); }), editor.Brush);
  for (auto* tab : GetObject().FindAllInChildren<ModeTabButton>(true)) tab->Bind(editor.State);
  SubscribeToText(*this, editor.Title, _title);
  editor.State.Subscribe(*this, [this](EditorState now) {
    // A state without a text of its own keeps the hint shown before.
    const auto text = _hint->Texts.find(ToText(now));
    if (text != _hint->Texts.end()) _hint->Get<app::LocalizedKeyText>().SetKey(text->second);
  });
}

void ItemActionWindow::Construct(Container& container, BoardModeModel& editor, CatalogModel& catalog) {
  Bind(container, editor, catalog);
  _saveButton->Bind(*this, editor.SaveCommand);
}

}  // namespace ui
