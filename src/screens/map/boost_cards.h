// Cards that each show the present state of a boost: its icon, which is pale until the player has the boost, its
// charges, and when the next one comes.
//
//   card.Bind(wallet.GetBoost(kind));
//   card.Clicked().Subscribe(card.WhileBound(), [this](std::uint8_t kind) { Throw(kind); });
#pragma once

#include <cstdint>
#include <vector>

#include "app/saved/wallet.h"
#include "engine/ui/controls.h"

namespace ui {

class BoostItemView : public engine::Component {
 public:
  using Boost = engine::ReadOnlyProperty<app::RechargeState>;

  static auto Fields() {
    return engine::FieldList(engine::Field("icon", &BoostItemView::_icon),
                             engine::Field("button", &BoostItemView::_button));
  }

  // Replaces the previous boost. The card can be clicked while both `condition` and Interactable allow it.
  void Bind(const Boost& model, const engine::Stream<bool>& condition = engine::Return(true));
  engine::Owner& WhileBound() { return _binding; }  // ends at the next Bind

  const engine::Stream<std::uint8_t>& Clicked() const { return _clicked; }  // the kind of the boost
  engine::Property<bool> Interactable{true};

 protected:
  virtual void OnBound(const Boost& /*model*/) {}
  virtual void ShowState(const app::RechargeState& /*state*/) {}

 private:
  void ShowIcon(const engine::Ref<engine::Sprite>& icon, bool isOwned);

  engine::Ref<engine::Image> _icon;
  std::shared_ptr<engine::Sprite> _paleIcon;
  engine::Ref<engine::Button> _button;
  engine::Subject<std::uint8_t> _clicked;
  engine::Scope _binding{*this};
};

// For choosing a boost.
class BoostSlotView final : public BoostItemView {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoostSlotView;
    return engine::FieldList(BoostItemView::Fields(), Field("maxCharges", &B::_maxChargesText),
                             Field("maxChargesBadge", &B::_maxChargesBadge), Field("ownedMark", &B::_ownedMark),
                             Field("background", &B::_background), Field("selectedColor", &B::_selectedColor),
                             Field("normalColor", &B::_normalColor));
  }

  // To be called after each Bind: the card stands out while its boost is the selected one.
  void BindSelection(const engine::Stream<app::RechargeState>& selection);

 private:
  void OnBound(const Boost& model) override { _model = &model; }
  void ShowState(const app::RechargeState& state) override;

  engine::Ref<engine::Label> _maxChargesText;
  engine::Ref<engine::GameObject> _maxChargesBadge, _ownedMark;
  engine::Ref<engine::Graphic> _background;
  engine::Color _selectedColor, _normalColor;
  const Boost* _model = nullptr;
};

// For a boost that the player owns: its charges, and the time until the next one.
class BoostTimerView final : public BoostItemView {
 public:
  static auto Fields() {
    using engine::Field;
    using B = BoostTimerView;
    return engine::FieldList(BoostItemView::Fields(), Field("timer", &B::_timerText),
                             Field("timerPanel", &B::_timerPanel), Field("charges", &B::_chargesText),
                             Field("chargesBadge", &B::_chargesBadge), Field("emptyMark", &B::_emptyMark));
  }

 private:
  void OnBound(const Boost& model) override;
  void ShowState(const app::RechargeState& state) override;

  engine::Ref<engine::Label> _timerText, _chargesText;
  engine::Ref<engine::GameObject> _timerPanel, _chargesBadge, _emptyMark;
};

// A row of cards that swing into place.
class BoostPanel final : public engine::Component {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("template", &BoostPanel::_template)); }

  void Populate(const std::vector<app::Wallet::Boost*>& boosts);

  // The motions of cards, for other views that show cards.
  static void Settle(engine::Component& card);
  static void Wobble(engine::Component& card);

 private:
  engine::Ref<BoostItemView> _template;
  std::vector<engine::Ref<BoostItemView>> _items;
};

}  // namespace ui
