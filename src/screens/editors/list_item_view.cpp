/*
 * Each key chosen in the catalog, here or in another window, moves its thing to the front of a
 * short list.
 */
#include "screens/editors/list_item_view.h"

#include <algorithm>

#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(ListItemView);

void ListItemView::Bind(Container& container, CatalogModel& catalog, const Stream<bool>& isEnabled) {
  _views.Bind(container, _template);
  catalog.ChooseCommand.Subscribe(*this, [this, &catalog](const std::string& key) {
    if (const Thing thing = catalog.Find(key)) AddEntry(thing, catalog);
  });
  CombineLatest(isEnabled, _hasAny).Subscribe(*this, [this](bool isOn, bool hasAny) {
    _root->SetActive(isOn && hasAny);
  });
}

// With e d c b a, choosing b gives b e d c a.
void ListItemView::AddEntry(const Thing& thing, CatalogModel& catalog) {
  if (!_things.empty() && _things.front() == thing) return;
  std::erase(_things, thing);
  _things.insert(_things.begin(), thing);
  if (static_cast<int>(_things.size()) > _maxEntries) _things.pop_back();
  while (_views.Values().size() < _things.size()) _views.Add();
  // Places have shifted, so every view is set up anew. The list never gets shorter, so no view is
  // left over.
  for (std::size_t i = 0; i < _things.size(); ++i) _views.Values()[i]->Setup(*_things[i], catalog.ChooseCommand);
  _hasAny.Set(true);
}

}  // namespace ui
