// The controls around the level or map being edited. They are shown while nothing is in hand.
#pragma once

#include "engine/container/container.h"
#include "screens/editors/list_item_view.h"
#include "ui/framework/string_map.h"
#include "ui/framework/tab_group.h"

namespace ui {

// Shows whether the editor is in a certain state, and switches to it.
class ModeTabButton final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("state", &ModeTabButton::_state, engine::SavedAs<engine::ByName>),
                             Field("button", &ModeTabButton::_button), Field("marker", &ModeTabButton::_activeMarker));
  }

  void Bind(engine::Property<EditorState>& state);

 private:
  EditorState _state = EditorState::Painting;
  engine::Ref<engine::Button> _button;
  engine::Ref<engine::GameObject> _activeMarker;
};

// Common to the level editor and the map editor.
class EditorControls : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using E = EditorControls;
    return engine::FieldList(UiViewBase::Fields(), Field("leave", &E::_leaveButton), Field("labels", &E::_labelsButton),
                             Field("labelsMark", &E::_labelsMark), Field("recent", &E::_recent),
                             Field("share", &E::_shareButton), Field("undo", &E::_undoButton));
  }

 protected:
  void Bind(engine::Container& container, ObjectChoiceModel& editor, CatalogModel& catalog);

 private:
  engine::Ref<engine::Button> _leaveButton, _labelsButton, _shareButton, _undoButton;
  engine::Ref<engine::GameObject> _labelsMark;
  engine::Ref<ListItemView> _recent;
};

// For levels.
class ModeTabsWindow final : public EditorControls {
 public:
  static auto Fields() {
    using engine::Field;
    using M = ModeTabsWindow;
    return engine::FieldList(EditorControls::Fields(), Field("reset", &M::_resetButton), Field("copy", &M::_copyButton),
                             Field("brushes", &M::_brushes), Field("title", &M::_title), Field("hint", &M::_hint));
  }

  void Construct(engine::Container& container, AreaEditorModel& editor, CatalogModel& catalog);

 private:
  engine::Ref<engine::Button> _resetButton, _copyButton;
  engine::Ref<TabGroupView> _brushes;
  engine::Ref<engine::Label> _title;
  engine::Ref<StringMapHolder> _hint;  // by the names of the states
};

// For maps.
class ItemActionWindow final : public EditorControls {
 public:
  static auto Fields() {
    return engine::FieldList(EditorControls::Fields(), engine::Field("save", &ItemActionWindow::_saveButton));
  }

  void Construct(engine::Container& container, BoardModeModel& editor, CatalogModel& catalog);

 private:
  engine::Ref<engine::Button> _saveButton;
};

}  // namespace ui
