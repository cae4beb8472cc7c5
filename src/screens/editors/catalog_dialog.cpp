/*
 * Fills three lists from the catalog model, each depending on the one before: categories, groups
 * of the selected category, and things of the selected group. The selections live in the model, so
 * a click on an option only sets a property, and the subscriptions rebuild what depends on it. A
 * click on a thing passes its key to the model and closes the dialog.
 */
#include "screens/editors/catalog_dialog.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;
using app::WorldObjectDefinition;

REGISTER_COMPONENT(ListEntryView);
REGISTER_COMPONENT(OptionEntry);
REGISTER_COMPONENT(CatalogDialog);
REGISTER_COMPONENT(CatalogButton);

void ListEntryView::Setup(const WorldObjectDefinition& thing, Command<std::string>& choose) {
  // Drops the binding of an earlier Setup, or a click would also choose the former thing.
  _choosing.Clear();
  _icon->SetSprite(thing.Icon);
  if (_nameLabel) _nameLabel->SetText(NameOf(thing));
  _button->Bind(_choosing, choose, thing.Key);
}

void CatalogDialog::Construct(Container& container, CatalogModel& catalog) {
  _catalog = &catalog;
  _entries.Bind(container, _entryTemplate);
  _categories.Bind(container, _categoryTemplate);
  _groups.Bind(container, _groupTemplate);

  // In the next frame: a new category also selects a new group.
  CombineLatest(catalog.OpenCommand, catalog.SelectedIndex, catalog.SelectedGroup)
      .Delay(Frames(0))
      .Subscribe(*this, [this] { BuildEntryList(); });
  catalog.OpenCommand.Subscribe(*this, [this] { State().OpenCommand.Execute(); });
  catalog.Categories.Subscribe(*this, [this] { BuildCategoryList(); });
  // Listens to the categories too: a new list can leave the index at 0, and its groups must still
  // be built.
  CombineLatest(catalog.Categories, catalog.SelectedIndex).Subscribe(*this, [this] { BuildGroupList(); });
  _choose.Subscribe(*this, [this](const std::string& key) {
    if (State().State.Value() == WindowState::Closing) return;  // tapped twice
    _catalog->ChooseCommand.Execute(key);
    State().CloseCommand.Execute();
  });
}

const CatalogCategory* CatalogDialog::Selected() const {
  const auto& categories = _catalog->Categories.Value();
  const int index = _catalog->SelectedIndex.Value();
  // The index is -1 until categories arrive. The pointer returned below is into the model's list,
  // so it must not be kept after that list is replaced.
  if (index < 0 || index >= static_cast<int>(categories.size())) return nullptr;
  return &categories[static_cast<std::size_t>(index)];
}

void CatalogDialog::BuildCategoryList() {
  _categories.Clear();
  const auto& categories = _catalog->Categories.Value();
  if (categories.empty()) return;
  int index = 0;
  for (const CatalogCategory& category : categories) {
    _categories.Add().Setup(index++, _catalog->SelectedIndex, category.Name);
  }
  _catalog->SelectedIndex.Set(0);
}

void CatalogDialog::BuildGroupList() {
  const CatalogCategory* category = Selected();
  if (!category) return;
  _groups.Clear();
  std::vector<std::string> labels;
  for (const auto& thing : category->Entries) {
    const std::string& label = thing->GetLabel();
    // Keeps the first appearance of each label, so labels a, b, a give two groups in the order a,
    // b.
    if (std::ranges::find(labels, label) != labels.end()) continue;
    labels.push_back(label);
    _groups.Add().Setup(label, _catalog->SelectedGroup, NameOfGroup(label));
  }
  // The former group may not exist in this category, and the list of things would then be empty.
  _catalog->SelectedGroup.Set(labels.empty() ? "" : labels.front());
  _groupRow->SetActive(labels.size() > 1);
}

void CatalogDialog::BuildEntryList() {
  const CatalogCategory* category = Selected();
  if (!category) return;
  _entries.Clear();
  for (const auto& thing : category->Entries) {
    if (thing->IsHidden || thing->GetLabel() != _catalog->SelectedGroup.Value()) continue;
    _entries.Add().Setup(*thing, _choose);
  }
  // The scroll position belonged to the former list.
  _scroll->SetShare(0);
}

void CatalogButton::Construct(CatalogModel& catalog, ObjectChoiceModel& editor) {
  editor.State.Subscribe(*this, [this](EditorState now) { GetObject().SetActive(now == EditorState::Arranging); });
  catalog.OpenCommand.Follow(*this, Get<Button>().Clicked());
}

}  // namespace ui
