/*
 * Shows a card for each boost the player owns and folds the stack in and out. Construct builds the
 * cards once; after that Update reads the boosts and the character's motion each time to decide
 * which cards are visible and usable. A click on a card folds the stack and starts the boost. All
 * folding goes through Animate, which drives the fade and the single value _opening that
 * SetOpening turns into layout.
 */
#include "screens/play/boost_stack_panel.h"

#include <algorithm>

#include "app/debug_switches.h"
#include "app/saved/recharge_definition.h"
#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/base/log.h"
#include "engine/tween/fade.h"
#include "gameplay/level/charge_spawner.h"

namespace ui {

using namespace engine;
using app::RechargeState;
using gameplay::MotionKind;

REGISTER_COMPONENT(BoostOfferView);
REGISTER_COMPONENT(BoostStackPanel);

// --- One boost

void BoostOfferView::SetPrice(const foundation::AmountPair& price) {
  _priceBadge->SetActive(price.Amount > 0);
  if (price.Amount > 0) app::AmountText::SetText(*_priceText, price);
}

void BoostOfferView::ShowState(const RechargeState& state) {
  if (!state.HasLevel()) return Log::Error("boost card: the player does not own the boost of kind {}", state.Kind);
  // The count appears only where several charges are possible: 2 of at most 3 shows 2, but 1 of at
  // most 1 shows no badge.
  const bool hasBadge = state.GetLevel()->GetMaxCharges() > 1 && state.Charges > 0;
  _chargesBadge->SetActive(hasBadge);
  if (hasBadge) _chargesText->SetText(ToText(state.Charges));
}

// --- All of them

void BoostStackPanel::Construct(gameplay::ChargeSpawner& boosts, gameplay::CharacterContext& character) {
  // Leaves _model and _character null, which is why Update makes the same check before using them.
  if (!_panelRoot) return;
  _model = &boosts;
  _character = &character;
  _toggleButton->Clicked().Subscribe(*this, [this] { Animate(!_isExpanded); });
  Build();
  Animate(false, true);
}

void BoostStackPanel::Build() {
  _cardTemplate->GetObject().SetActive(false);
  for (const auto* boost : _model->GetAllStates()) {
    // Cards are made only here, so a boost first owned later gets none in this panel.
    if (!boost->Value().HasLevel()) continue;
    auto& card = Instantiate(*_cardTemplate, _cardTemplate->GetTransform().Parent());
    card.Bind(*boost);
    card.SetPrice(_model->Price());
    card.Clicked().Subscribe(*this, [this](std::uint8_t kind) { OnCardClicked(kind); });
    // Keeps the pointer to the boost, not its value, so Update sees the current charges. The
    // boosts must outlive the panel's use of them.
    _cards.push_back({boost, card});
  }
}

void BoostStackPanel::Update() {
  if (!_panelRoot) return;
  const MotionKind motion = _character->Kind.Value();
  // Boosts can be used only while the character stands or walks.
  const bool canAct = motion == MotionKind::Idle || motion == MotionKind::Walk;
  for (const auto& [boost, view] : _cards) {
    view->GetObject().SetActive(boost->Value().HasCharges());
    view->Interactable.Set(canAct && _model->CanSpawn(boost->Value().Kind));
  }
  const bool hasAny = std::ranges::any_of(_cards, [](const Card& card) { return card.boost->Value().HasCharges(); });
  _panelRoot->SetActive(hasAny && !app::DebugSwitches::HidesPlayControls().Value());
}

void BoostStackPanel::OnCardClicked(std::uint8_t kind) {
  // Checked again on the click, since Interactable is only as fresh as the last Update.
  if (!_model->CanSpawn(kind)) return;
  Animate(false);
  // Spawn can still give nothing, and then the stack has folded without a boost starting.
  if (const auto boost = _model->Spawn(kind)) boost->Start();
}

void BoostStackPanel::Animate(bool isExpanded, bool isInstant) {
  _isExpanded = isExpanded;
  _fade->SetBlocksHits(isExpanded);
  // Both tweens are stopped first, or one from an earlier press would go on working against the
  // new direction. The new one starts from the current _opening, so turning back halfway does not
  // jump.
  KillTweens(*this);
  KillTweens(*_fade);
  const float end = isExpanded ? 1 : 0;
  if (isInstant) {
    _fade->SetAlpha(end);
    return SetOpening(end);
  }
  // When folding up, the cards stay visible until they have nearly come together.
  FadeTo(*_fade, end, 0.1f).SetDelay(isExpanded ? 0 : 0.3f).SetRealTime();
  TweenTo<float>(
      *this, [this] { return _opening; }, [this](float share) { SetOpening(share); }, end, 0.4f)
      .SetEase(isExpanded ? Ease::OutBack : Ease::InBack)
      .SetRealTime();
}

void BoostStackPanel::SetOpening(float share) {
  _opening = share;
  const float height = _cardTemplate->Get<RectTransform>().Size().y;
  // At 0 the spacing is minus a card's height, which puts all cards on one spot; the same top
  // padding lifts that spot by one card. With height 80 and spacing 10, a share of 0.5 gives -35.
  _layout->SetSpacing(Lerp(-height, _spacing, share));
  _layout->SetPadding({.top = Lerp(-height, _spacing, share)});
}

}  // namespace ui
