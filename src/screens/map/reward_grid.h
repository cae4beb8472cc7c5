// What can be found in a level, for the windows before and after it: a cell for each thing, and a bar with three stars
// for the coins.
#pragma once

#include <vector>

#include "board/object_state_registry.h"
#include "engine/tween/tween.h"
#include "engine/ui/graphic.h"
#include "ui/framework/two_state_toggle_view.h"

namespace ui {

// Shows its object once it is collected, and a glow behind it.
class RewardCellView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("glow", &RewardCellView::_glow), Field("placeholder", &RewardCellView::_placeholder),
                             Field("icon", &RewardCellView::_icon));
  }

  void Setup(const board::ObjectStateRecord& record);
  void OnDisable() override;

 private:
  void StopGlow() const;

  engine::Ref<engine::Image> _glow, _icon;
  engine::Ref<engine::GameObject> _placeholder;
};

class RewardGridView final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("cell", &RewardGridView::_cellTemplate)); }

  void Fill(const std::vector<board::ObjectStateRecord>& records);

 private:
  engine::Ref<RewardCellView> _cellTemplate;
  std::vector<engine::Ref<RewardCellView>> _cells;
};

// The bar runs up to the share that was collected; a star lights up at each third.
class StarCounterView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("count", &StarCounterView::_countText),
                             Field("star", &StarCounterView::_starTemplate), Field("fill", &StarCounterView::_fill));
  }

  void SetValue(int current, int total);
  void SetProgress(float progress);

  void OnDisable() override { Kill(_fillTween); }

 private:
  static constexpr int StarCount = 3;
  static float ShareAt(int star) { return static_cast<float>(star + 1) / StarCount; }

  engine::Ref<engine::Label> _countText;
  engine::Ref<TwoStateToggleView> _starTemplate;
  engine::Ref<engine::RectTransform> _fill;
  std::vector<engine::Ref<TwoStateToggleView>> _stars;
  engine::Ref<engine::Tween> _fillTween;
  float _progress = 0;
};

}  // namespace ui
