// The boosts that the player can use in a level, one above the other. The stack is folded up until the player opens it.
#pragma once

#include "engine/ui/layout.h"
#include "screens/map/boost_cards.h"
#include "ui/framework/view.h"

namespace gameplay {
class CharacterContext;
class ChargeSpawner;
}  // namespace gameplay

namespace ui {

// A boost with the price of using it.
class BoostOfferView final : public BoostItemView {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoostOfferView;
    return engine::FieldList(BoostItemView::Fields(), Field("charges", &B::_chargesText),
                             Field("chargesBadge", &B::_chargesBadge), Field("price", &B::_priceText),
                             Field("priceBadge", &B::_priceBadge));
  }

  void SetPrice(const foundation::AmountPair& price);

 private:
  void ShowState(const app::RechargeState& state) override;

  engine::Ref<engine::Label> _chargesText, _priceText;
  engine::Ref<engine::GameObject> _chargesBadge, _priceBadge;
};

class BoostStackPanel final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoostStackPanel;
    return engine::FieldList(UiViewBase::Fields(), Field("boosts", &B::_panelRoot), Field("toggle", &B::_toggleButton),
                             Field("card", &B::_cardTemplate), Field("fade", &B::_fade), Field("layout", &B::_layout),
                             Field("spacing", &B::_spacing));
  }

  void Construct(gameplay::ChargeSpawner& boosts, gameplay::CharacterContext& character);
  void Update() override;

 private:
  struct Card {
    const app::Wallet::Boost* boost;
    engine::Ref<BoostOfferView> view;
  };

  void Build();
  void OnCardClicked(std::uint8_t kind);
  void Animate(bool isExpanded, bool isInstant = false);
  void SetOpening(float share);

  engine::Ref<engine::GameObject> _panelRoot;  // without it, there are no boosts here
  engine::Ref<engine::Button> _toggleButton;
  engine::Ref<BoostOfferView> _cardTemplate;
  engine::Ref<engine::CanvasGroup> _fade;
  engine::Ref<engine::LinearLayout> _layout;
  float _spacing = 10;  // between the cards when unfolded

  gameplay::ChargeSpawner* _model = nullptr;
  gameplay::CharacterContext* _character = nullptr;
  std::vector<Card> _cards;
  bool _isExpanded = false;
  float _opening = 0;  // 0: all cards are under the toggle, 1: unfolded
};

}  // namespace ui
