// Lets the player choose a thing to place: a row of categories, a row of groups within the selected one, and the things
// of the selected group.
#pragma once

#include "engine/container/container.h"
#include "engine/ui/controls.h"
#include "screens/editors/catalog_model.h"
#include "screens/editors/entry_list.h"
#include "screens/editors/object_choice_model.h"
#include "ui/framework/view.h"

namespace ui {

// A thing with its picture. A click executes the command with its key.
class ListEntryView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("icon", &ListEntryView::_icon), Field("name", &ListEntryView::_nameLabel),
                             Field("button", &ListEntryView::_button));
  }

  void Setup(const app::WorldObjectDefinition& thing, engine::Command<std::string>& choose);

 private:
  engine::Ref<engine::Image> _icon;
  engine::Ref<engine::Label> _nameLabel;  // may be absent
  engine::Ref<engine::Button> _button;
  engine::Scope _choosing{*this};
};

// A button that selects one value of several, and shows whether it is selected.
class OptionEntry final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using O = OptionEntry;
    return engine::FieldList(Field("button", &O::_button), Field("label", &O::_label), Field("panel", &O::_panel),
                             Field("selected", &O::_selectedColor), Field("normal", &O::_normalColor));
  }

  template <class T>
  void Setup(T value, engine::Property<T>& selection, const std::string& label) {
    _label->SetText(label);
    selection.Subscribe(*this, [this, value](const T& now) { ShowSelected(now == value); });
    _button->Clicked().Subscribe(*this, [&selection, value] { selection.Set(value); });
  }

 private:
  void ShowSelected(bool isSelected) { _panel->SetColor(isSelected ? _selectedColor : _normalColor); }

  engine::Ref<engine::Button> _button;
  engine::Ref<engine::Label> _label;
  engine::Ref<engine::Panel> _panel;
  engine::Color _selectedColor, _normalColor;
};

class CatalogDialog final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using C = CatalogDialog;
    return engine::FieldList(UiViewBase::Fields(), Field("entry", &C::_entryTemplate),
                             Field("category", &C::_categoryTemplate), Field("group", &C::_groupTemplate),
                             Field("groups", &C::_groupRow), Field("scroll", &C::_scroll));
  }

  void Construct(engine::Container& container, CatalogModel& catalog);

 private:
  void BuildCategoryList();
  void BuildGroupList();
  void BuildEntryList();
  const CatalogCategory* Selected() const;  // null when there is none

  engine::Ref<ListEntryView> _entryTemplate;
  engine::Ref<OptionEntry> _categoryTemplate, _groupTemplate;
  engine::Ref<engine::GameObject> _groupRow;  // only shown if there is a choice
  engine::Ref<engine::ScrollArea> _scroll;

  CatalogModel* _catalog = nullptr;
  EntryList<ListEntryView> _entries;
  EntryList<OptionEntry> _categories, _groups;
  engine::Command<std::string> _choose;
};

// Opens the catalog; only shown while things can be added.
class CatalogButton final : public engine::Component {
 public:
  void Construct(CatalogModel& catalog, ObjectChoiceModel& editor);
};

}  // namespace ui
