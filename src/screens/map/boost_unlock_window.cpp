/*
 * Shows the boosts as cards, describes the selected one and sells it. SelectionHolder decides when
 * the window opens and closes and which boost is selected; clicks on cards go to it and come back
 * through Selected(). Prices are judged in ShowCost, which sets _canAfford and thereby locks or
 * frees the buy button. Buy takes the costs and ends in Unlock, which the free button calls
 * directly.
 */
#include "screens/map/boost_unlock_window.h"

#include <algorithm>
#include <map>

#include "app/debug_switches.h"
#include "app/saved/recharge_definition.h"
#include "app/texts/amount_text.h"
#include "app/texts/duration_text.h"
#include "app/texts/localization.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"
#include "engine/streams/combine.h"
#include "flow/requests/selection_holder.h"

namespace ui {

using namespace engine;
using app::Localization;
using app::RechargeState;
using foundation::AmountKind;
using foundation::AmountPair;

REGISTER_COMPONENT(BoostUnlockWindow);

void BoostUnlockWindow::Construct(flow::SelectionHolder& model, app::Wallet& wallet) {
  _model = &model;
  _wallet = &wallet;
  // Going back passes through the model's command, so that its other subscribers hear of it too;
  // the window itself closes in the subscription below.
  State().BackCommand.Subscribe(*this, [this] { _model->CloseCommand.Execute(); });
  model.ShowRequests.Subscribe(*this, [this] {
    // The cards are bound to the present boosts before the window starts to open.
    Refresh();
    State().OpenCommand.Execute();
  });
  model.CloseCommand.Subscribe(*this, [this] { State().CloseCommand.Execute(); });
  model.Selected().Subscribe(*this, [this](const RechargeState& state) { ShowSelected(state); });
  // The price depends on the wallet as well as on the selection, so a change of either judges it
  // again, as does opening.
  Merge(wallet.Changed(), model.Selected().AsUnit(), State().OnOpening.AsUnit()).Subscribe(*this, [this] {
    ShowCost();
  });

  // The buttons stay locked while the window moves, so a click during opening or closing buys
  // nothing.
  const auto isOpen = State().State.Select([](WindowState state) { return state == WindowState::Opened; });
  isOpen.Subscribe(*this, [this](bool isIt) {
    CloseButton().SetInteractable(isIt);
    _freeUnlockButton->SetInteractable(isIt);
  });
  CombineLatest(isOpen, _canAfford).Subscribe(*this, [this](bool isIt, bool canAfford) {
    _buyButton->SetInteractable(isIt && canAfford);
  });
  _buyButton->Clicked().Subscribe(*this, [this] { Buy(); });
  _freeUnlockButton->Clicked().Subscribe(*this, [this] { Unlock(); });
  app::DebugSwitches::HasGifts().Subscribe(
      *this, [this](bool hasGifts) { _freeUnlockButton->GetObject().SetActive(hasGifts); });
}

void BoostUnlockWindow::Refresh() {
  const auto boosts = _wallet->GetBoostValues();
  ShowCopies(_cardTemplate, _cards, boosts.size());
  for (std::size_t i = 0; i < boosts.size(); ++i) {
    BoostSlotView& card = *_cards[i];
    card.Bind(*boosts[i]);
    card.BindSelection(_model->Selected());
    card.Clicked().Subscribe(card.WhileBound(), [this, &card](std::uint8_t kind) {
      BoostPanel::Wobble(card);
      _model->SelectedKind.Set(kind);
    });
    BoostPanel::Settle(card);
  }
  // Fills the board up to CellCount: 2 boosts leave 7 empty cells, and 9 or more leave none.
  ShowCopies(_emptyCellTemplate, _emptyCells, std::max(0, CellCount - static_cast<int>(boosts.size())));
  // Card copies made later would otherwise stand behind the empty cells.
  for (const auto& cell : _emptyCells) cell->GetTransform().SetAsLastSibling();
}

void BoostUnlockWindow::ShowSelected(const RechargeState& state) {
  const auto* definition = state.GetDefinition();
  if (!definition) return;
  _iconImage->SetSprite(definition->Icon);
  _nameText->SetText(Localization::Get(definition->NameKey));
  _descriptionText->SetText(Localization::Get(definition->DescriptionKey));
  // An index below 0 falls back to the first level, the one that can be bought.
  const auto& level = definition->GetLevel(std::max(0, state.LevelIndex));
  _chargesText->SetText(
      Localization::Format("boosts.charges", level.GetMaxCharges(), app::DurationText::Format(level.Period)));
}

std::vector<AmountPair> BoostUnlockWindow::GetCosts() const {
  const RechargeState& state = _model->Selected().Value();
  const auto* definition = state.GetDefinition();
  return definition && !state.HasLevel() ? definition->GetLevel(0).Costs : std::vector<AmountPair>();
}

void BoostUnlockWindow::ShowCost() {
  const bool isOwned = _model->Selected().Value().HasLevel();
  const auto costs = GetCosts();
  std::map<AmountKind, int> sums;  // several costs may be of one kind
  std::string text;
  bool canAfford = !isOwned;
  for (const AmountPair& cost : costs) {
    // Costs of one kind are added up before the wallet is asked. With costs of 20 and 40 coins and
    // 59 in the wallet, the first asks for 20 and passes, the second asks for 60 and fails.
    const bool isThere = _wallet->CanAfford({cost.Kind, sums[cost.Kind] += cost.Amount});
    text += (text.empty() ? "" : "   ") + app::AmountText::FormatPrice(cost, isThere);
    canAfford = canAfford && isThere;
  }
  _costText->SetText(text);
  _costPanel->SetActive(!isOwned);
  _ownedNote->SetActive(isOwned);
  _canAfford.Set(canAfford);
}

void BoostUnlockWindow::Buy() {
  // The costs are taken before Unlock, because GetCosts returns nothing once the boost has a
  // level.
  for (const AmountPair& cost : GetCosts()) _wallet->AddAmount(-cost);  // the button is locked unless all are there
  Unlock();
}

void BoostUnlockWindow::Unlock() {
  auto& boost = _wallet->GetBoost(_model->Selected().Value().Kind);
  boost.Set(boost.Value().EnsureLevel());
}

}  // namespace ui
