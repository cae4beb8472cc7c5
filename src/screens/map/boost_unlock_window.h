// All boosts of the game on one board: what each does, and what it costs to own it.
#pragma once

#include <vector>

#include "app/texts/localized_text.h"
#include "engine/ui/controls.h"
#include "screens/map/boost_cards.h"
#include "ui/framework/view.h"

namespace flow {
class SelectionHolder;
}

namespace ui {

// Buying and selecting change the wallet and the model, and the display follows from their
// streams; the window keeps no selection of its own.
class BoostUnlockWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoostUnlockWindow;
    return engine::FieldList(
        UiViewBase::Fields(), Field("card", &B::_cardTemplate), Field("emptyCell", &B::_emptyCellTemplate),
        Field("title", &B::_nameText), Field("description", &B::_descriptionText), Field("charges", &B::_chargesText),
        Field("icon", &B::_iconImage), Field("cost", &B::_costText), Field("costPanel", &B::_costPanel),
        Field("owned", &B::_ownedNote), Field("buyButton", &B::_buyButton), Field("freeButton", &B::_freeUnlockButton));
  }

  // Both arguments are kept as pointers, so they must outlive the window.
  void Construct(flow::SelectionHolder& model, app::Wallet& wallet);

 private:
  // Cards and empty cells together; more boosts than this simply get more cards.
  static constexpr int CellCount = 9;

  void Refresh();
  // Leaves the previous texts in place if the state has no definition.
  void ShowSelected(const app::RechargeState& state);
  void ShowCost();
  // Does not check the wallet itself, but relies on the lock of the buy button.
  void Buy();
  void Unlock();
  std::vector<foundation::AmountPair> GetCosts() const;  // of the selected boost; empty when the player owns it

  engine::Ref<engine::Button> _buyButton, _freeUnlockButton;
  engine::Ref<BoostSlotView> _cardTemplate;
  engine::Ref<engine::RectTransform> _emptyCellTemplate;
  engine::Ref<app::LocalizedText> _nameText, _descriptionText, _chargesText;
  engine::Ref<engine::Image> _iconImage;
  engine::Ref<engine::Label> _costText;
  engine::Ref<engine::GameObject> _costPanel, _ownedNote;

  // Written by ShowCost; together with the state of the window it decides whether the buy button
  // can be pressed.
  engine::Property<bool> _canAfford;
  std::vector<engine::Ref<BoostSlotView>> _cards;
  std::vector<engine::Ref<engine::RectTransform>> _emptyCells;
  flow::SelectionHolder* _model = nullptr;
  app::Wallet* _wallet = nullptr;
};

}  // namespace ui
