// Tabs that select a number. The group is only shown in one mode of its owner.
//
//   tabs.Bind(editor.Mode, editor.SelectedTab);
#pragma once

#include "engine/data/fields.h"
#include "engine/streams/property.h"
#include "engine/ui/controls.h"

namespace ui {

class TabButtonView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("index", &TabButtonView::_index), Field("mark", &TabButtonView::_selectionMark),
                             Field("button", &TabButtonView::_button));
  }

  void Bind(engine::Property<int>& selection);
  void SetSelected(bool isSelected) { _selectionMark->SetActive(isSelected); }

 private:
  int _index = 0;
  engine::Ref<engine::GameObject> _selectionMark;
  engine::Ref<engine::Button> _button;
};

class TabGroupView final : public engine::Component {
 public:
  static constexpr int ShownInMode = 1;

  // `selection` must outlive the tabs.
  void Bind(const engine::Stream<int>& mode, engine::Property<int>& selection);
};

}  // namespace ui
