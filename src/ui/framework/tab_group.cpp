/*
 * Ties tabs to one selection property in both directions: a click writes the tab's index, and a
 * change of the property updates the marks. The group also follows its owner's mode and is active
 * only in ShownInMode.
 */
#include "ui/framework/tab_group.h"

#include "engine/assets/component_type.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(TabButtonView);
REGISTER_COMPONENT(TabGroupView);

void TabButtonView::Bind(Property<int>& selection) {
  selection.Subscribe(*this, [this](int index) { SetSelected(index == _index); });
  // The click does not touch the mark; that follows from the subscription above, as it does when
  // other code sets the selection.
  _button->Clicked().Subscribe(*this, [this, &selection] { selection.Set(_index); });
}

void TabGroupView::Bind(const Stream<int>& mode, Property<int>& selection) {
  mode.Subscribe(*this, [this](int now) { GetObject().SetActive(now == ShownInMode); });
  for (auto* tab : GetObject().FindAllInChildren<TabButtonView>(true)) tab->Bind(selection);
}

}  // namespace ui
