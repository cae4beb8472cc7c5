/*
 * Fills the window from an AreaOpenRequest before opening it, and turns its two buttons into
 * commands that carry the area last shown. Objects that pay coins are summed in a counter, while
 * the others go to the list. The overlay is set last, since it depends on whether there are boosts
 * to show.
 */
#include "screens/map/area_preview_window.h"

#include <algorithm>

#include "app/debug_switches.h"
#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/tween/fade.h"

namespace ui {

using namespace engine;
using board::ObjectStateRecord;

REGISTER_COMPONENT(AreaPreviewWindow);

void AreaPreviewWindow::Construct(BoardObjectSignals& model, app::Wallet& wallet) {
  _wallet = &wallet;
  model.AreaOpened.Subscribe(*this, [this](const AreaOpenRequest& request) {
    Show(request);
    State().OpenCommand.Execute();
  });
  State().State.Subscribe(*this, [this](WindowState state) {
    _primaryButton->SetInteractable(state == WindowState::Opened);
    _secondaryButton->SetInteractable(state == WindowState::Opened);
  });
  _primaryButton->Clicked().Subscribe(*this, [this, &model] { model.OpenAreaCommand.Execute(_current); });
  _secondaryButton->Clicked().Subscribe(*this, [this, &model] {
    model.CompleteAreaCommand.Execute(_current);
    State().CloseCommand.Execute();
  });
  model.OpenAreaCommand.Subscribe(*this, [this] {
    if (!_hasBoosts) FadeOverlay(0, 0.15f);
  });
  app::DebugSwitches::HasGifts().Subscribe(
      *this, [this](bool hasGifts) { _secondaryButton->GetObject().SetActive(hasGifts); });
}

void AreaPreviewWindow::Show(const AreaOpenRequest& request) {
  _current = request.Cells;
  _title->SetText(_current->Record.GetName());
  app::AmountText::SetText(*_rewardText, request.Extras[0], true);
  ShowObjects(*request.States);
  ShowBoosts();

  // ShowBoosts has just set _hasBoosts. A tween left from the last showing would overwrite this
  // alpha.
  Kill(_overlayTween);
  _overlay->SetAlpha(_hasBoosts ? 1 : 0);
  if (!_hasBoosts) FadeOverlay(1, 0.25f);
}

void AreaPreviewWindow::ShowObjects(const board::ObjectStateRegistry& states) {
  std::vector<ObjectStateRecord> others;
  int collected = 0, total = 0;
  for (const auto& [id, record] : states.GetRecords()) {
    if (!record.PaysCoins()) {
      others.push_back(record);
      continue;
    }
    total += record.Content->Reward.Amount;
    // Coins of 5 and 10, with a flag on the first object, show as 5 of 15.
    if (record.HasAnyFlag()) collected += record.Content->Reward.Amount;
  }
  _objectCounter->SetValue(collected, total);
  _objectCounter->GetObject().SetActive(total > 0);  // otherwise it would be full before the first attempt
  _objectList->GetObject().SetActive(!others.empty());
  _objectList->Fill(Arrange(std::move(others)));
}

std::vector<ObjectStateRecord> AreaPreviewWindow::Arrange(std::vector<ObjectStateRecord> records) {
  std::ranges::stable_partition(records, [](const ObjectStateRecord& record) { return !record.HasAnyFlag(); });
  const auto begin = records.begin();
  // Each turn moves the first record of a shrinking range to its end, so records go alternately to
  // the right and left ends. With a, b, c left to find and D, E collected, a b c D E becomes b c D
  // E a, then b D E c a.
  const auto count = static_cast<std::ptrdiff_t>(records.size());
  for (std::ptrdiff_t i = 0; i < count / 2; ++i) std::rotate(begin + i, begin + i + 1, begin + count - i);
  return records;
}

void AreaPreviewWindow::ShowBoosts() {
  auto boosts = _wallet->GetBoostValues();
  std::erase_if(boosts, [](const auto* boost) { return !boost->Value().HasLevel(); });
  _hasBoosts = !boosts.empty();
  _boostPanel->GetObject().SetActive(_hasBoosts);
  if (_hasBoosts) _boostPanel->Populate(boosts);
}

void AreaPreviewWindow::FadeOverlay(float alpha, float delay) {
  // One tween at a time owns the alpha; otherwise a fade in still waiting for its delay could
  // follow a fade out.
  Kill(_overlayTween);
  _overlayTween = FadeTo(*_overlay, alpha, 0.1f).SetDelay(delay).SetRealTime();
}

}  // namespace ui
