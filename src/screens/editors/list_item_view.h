// The things that the player placed last, to choose one of them again.
//
//   _recent->Bind(container, catalog, editor.State.Select(...));   // only shown while that is true
#pragma once

#include <vector>

#include "screens/editors/catalog_dialog.h"

namespace ui {

class ListItemView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("maxEntries", &ListItemView::_maxEntries), Field("entry", &ListItemView::_template),
                             Field("root", &ListItemView::_root));
  }

  void Bind(engine::Container& container, CatalogModel& catalog, const engine::Stream<bool>& isEnabled);

 private:
  using Thing = engine::Ref<app::WorldObjectDefinition>;

  void AddEntry(const Thing& thing, CatalogModel& catalog);

  int _maxEntries = 5;
  engine::Ref<ListEntryView> _template;
  engine::Ref<engine::GameObject> _root;

  std::vector<Thing> _things;  // the newest first
  engine::Property<bool> _hasAny;
  EntryList<ListEntryView> _views;
};

}  // namespace ui
