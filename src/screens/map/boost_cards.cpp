/*
 * Cards redraw themselves from the state of a boost for as long as they are bound to it. Bind ends
 * the previous binding, subscribes the shared parts (icon, click, locking), and then calls
 * OnBound, where a kind of card adds its own streams; ShowState runs for the states that arrive.
 * BoostPanel makes the cards from a template, binds them and gives them their motions, which other
 * views borrow.
 */
#include "screens/map/boost_cards.h"

#include "app/saved/recharge_definition.h"
#include "app/texts/duration_text.h"
#include "engine/assets/component_type.h"
#include "engine/assets/copies.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/graphics/texture_filters.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "engine/tween/transform_tweens.h"

namespace ui {

using namespace engine;
using app::RechargeState;

REGISTER_COMPONENT(BoostSlotView);
REGISTER_COMPONENT(BoostTimerView);
REGISTER_COMPONENT(BoostPanel);

// The boost is captured by reference, so it must outlive the binding. Clearing first also ends
// what callers subscribed through WhileBound, so they have to subscribe again after Bind.
void BoostItemView::Bind(const Boost& model, const Stream<bool>& condition) {
  _binding.Clear();
  model.Subscribe(_binding, [this](const RechargeState& state) {
    if (const auto* definition = state.GetDefinition()) ShowIcon(definition->Icon, state.HasLevel());
    ShowState(state);
  });
  CombineLatest(condition, Interactable).Subscribe(_binding, [this](bool isAllowed, bool isInteractable) {
    _button->SetInteractable(isAllowed && isInteractable);
  });
  _button->Clicked().Subscribe(_binding, [this, &model] { _clicked.Publish(model.Value().Kind); });
  OnBound(model);
}

// The pale icon is a new sprite with half the saturation and 0.8 of the brightness. It takes over
// the cut of the original, so that it covers the same area with the same pivot and borders. The
// card holds it in a member while the image shows it.
void BoostItemView::ShowIcon(const Ref<Sprite>& icon, bool isOwned) {
  if (icon && !isOwned) {
    const Sprite::Cut cut{icon->Area(), icon->Pivot(), icon->PixelsPerUnit(), icon->GetBorders()};
    constexpr float Saturation = 0.5f, Brightness = 0.8f;
    _paleIcon = std::make_shared<Sprite>(
        TextureFilters::ContrastSaturationBrightness(icon->SharedTexture(), 1, Saturation, Brightness), cut);
    _icon->SetSprite(*_paleIcon);
  } else {
    _icon->SetSprite(icon);
  }
}

// Needs the model that OnBound stores. Whole states are compared, not just kinds, so the card
// stands out when both streams carry an equal state.
void BoostSlotView::BindSelection(const Stream<RechargeState>& selection) {
  CombineLatest(selection, *_model)
      .Subscribe(WhileBound(), [this](const RechargeState& selected, const RechargeState& shown) {
        _background->SetColor(selected == shown ? _selectedColor : _normalColor);
      });
}

void BoostSlotView::ShowState(const RechargeState& state) {
  const auto* definition = state.GetDefinition();
  const bool hasSeveral = definition && definition->GetLevel(0).GetMaxCharges() > 1;
  _ownedMark->SetActive(state.HasLevel());
  _maxChargesBadge->SetActive(hasSeveral);
  if (hasSeveral) _maxChargesText->SetText(ToText(definition->GetLevel(state.LevelIndex).GetMaxCharges()));
}

void BoostTimerView::OnBound(const Boost& model) {
  // The timer ticks once a second of real time, so the text moves on while the state stays the
  // same, and also while the game is paused.
  CombineLatest(model, Timer(RealSeconds(0), RealSeconds(1)))
      .Subscribe(WhileBound(), [this](const RechargeState& state, int) {
        if (!state.HasLevel() || state.IsFull()) return;
        const int seconds = std::max(0, app::TimeUtil::ToWholeSeconds(state.GetTimeToNextCharge()));
        _timerText->SetText(app::DurationText::FormatMinutesSeconds(seconds));
      });
}

void BoostTimerView::ShowState(const RechargeState& state) {
  if (!state.HasLevel()) return Log::Error("boost card: the player does not own the boost of kind {}", state.Kind);
  // With a maximum of 3, 3 charges show the badge alone, 1 shows the badge and the timer, and 0
  // shows the empty mark and the timer.
  const bool hasBadge = state.GetLevel()->GetMaxCharges() > 1 && state.Charges > 0;
  _emptyMark->SetActive(state.Charges == 0);
  _chargesBadge->SetActive(hasBadge);
  if (hasBadge) _chargesText->SetText(ToText(state.Charges));
  _timerPanel->SetActive(!state.IsFull());
}

void BoostPanel::Populate(const std::vector<app::Wallet::Boost*>& boosts) {
  ShowCopies(_template, _items, boosts.size());
  for (std::size_t i = 0; i < boosts.size(); ++i) {
    BoostItemView& card = *_items[i];
    Settle(card);
    card.Bind(*boosts[i]);
    // Tied to the binding, so that filling the panel again does not leave a second wobble on the
    // same click.
    card.Clicked().Subscribe(card.WhileBound(), [&card] { Wobble(card); });
  }
}

static float AnySide(float degrees) { return Random::Value() < 0.5f ? -degrees : degrees; }

// Starts 30 degrees off to a random side and swings upright. The random delay of up to 0.3 seconds
// keeps a row of cards from moving in step; earlier tweens are stopped first, as they would turn
// the same transform.
void BoostPanel::Settle(Component& card) {
  Transform& transform = card.GetTransform();
  KillTweens(transform);
  transform.SetLocalRotation(AnySide(30));
  RotateTo(transform, 0, 1.5f).SetEase(Ease::OutElastic).SetDelay(Random::Range(0.f, 0.3f)).SetRealTime();
}

void BoostPanel::Wobble(Component& card) {
  Transform& transform = card.GetTransform();
  KillTweens(transform);
  RotateTo(transform, AnySide(10), 0.1f).SetRealTime();
  // The delay equals the length of the tilt above, so the swing back starts where the tilt ends.
  // Change the two together.
  RotateTo(transform, 0, 1.5f).SetEase(Ease::OutElastic).SetDelay(0.1f).SetRealTime();
}

}  // namespace ui
