/*
 * Shows what was collected in a level. The grid fits its number of cells to the records and hands
 * one to each, and a cell with any flag set shows its icon over a pulsing glow. The star counter
 * restarts its bar at zero and tweens it to the collected share, with SetProgress lighting stars
 * on the way.
 */
#include "screens/map/reward_grid.h"

#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"
#include "engine/base/random.h"
#include "engine/tween/fade.h"
#include "engine/tween/transform_tweens.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(RewardCellView);
REGISTER_COMPONENT(RewardGridView);
REGISTER_COMPONENT(StarCounterView);

void RewardCellView::Setup(const board::ObjectStateRecord& record) {
  const bool isCollected = record.HasAnyFlag();
  _glow->GetObject().SetActive(isCollected);
  _icon->GetObject().SetActive(isCollected);
  _placeholder->SetActive(!isCollected);
  _icon->SetSprite(record.Content->Icon);
  // Cells are reused, and these tweens loop without end, so old ones must go before the early
  // return as well as before new ones start.
  StopGlow();
  if (!isCollected) return;

  Transform& transform = _glow->GetTransform();
  _glow->SetAlpha(1);
  transform.SetLocalScale({1, 1});
  // A random delay keeps neighbouring cells from pulsing in step.
  const float delay = Random::Range(0.f, 0.3f);
  FadeTo(*_glow, 0.8f, 1.5f).SetLoops(-1, LoopStyle::Yoyo).SetDelay(delay).SetRealTime();
  ScaleTo(transform, 1.08f, 1.5f).SetLoops(-1, LoopStyle::Yoyo).SetDelay(delay).SetRealTime();
}

void RewardCellView::OnDisable() { StopGlow(); }

void RewardCellView::StopGlow() const {
  KillTweens(*_glow);
  KillTweens(_glow->GetTransform());
}

void RewardGridView::Fill(const std::vector<board::ObjectStateRecord>& records) {
  ShowCopies(_cellTemplate, _cells, records.size());
  for (std::size_t i = 0; i < records.size(); ++i) _cells[i]->Setup(records[i]);
}

void StarCounterView::SetValue(int current, int total) {
  app::AmountText::SetTextWithValue(*_countText, {foundation::AmountKind::Coins, current}, total, true);
  ShowCopies(_starTemplate, _stars, StarCount);
  for (int i = 0; i < StarCount; ++i) {
    auto& rect = _stars[i]->Get<RectTransform>();
    // The stars stand at 1/3, 2/3 and the right end of their parent.
    rect.SetAnchor({ShareAt(i), rect.AnchorMin().y});
    _stars[i]->SetState(false);
  }
  SetProgress(0);

  Kill(_fillTween);
  // With a total of zero the bar counts as full, which also avoids dividing by zero.
  const float share = total > 0 ? static_cast<float>(current) / static_cast<float>(total) : 1;
  _fillTween =
      TweenTo<float>(*this, [this] { return _progress; }, [this](float p) { SetProgress(p); }, share, 1).SetRealTime();
}

void StarCounterView::SetProgress(float progress) {
  _progress = progress;
  // The bar never looks emptier than a tenth, but stars go by the unclamped progress: 5 of 6 is
  // 0.83 and lights two. They are only switched on here; SetValue switches them off.
  _fill->SetAnchors(_fill->AnchorMin(), {Clamp(progress, 0.1f, 1.f), 1});
  for (int i = 0; i < StarCount; ++i) {
    if (progress >= ShareAt(i) && !_stars[i]->IsOn()) _stars[i]->SetState(true);
  }
}

}  // namespace ui
