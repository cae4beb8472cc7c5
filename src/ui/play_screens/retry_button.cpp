/*
 * Connects a button to the price and balance of a model. Bind() sets up the subscriptions: the
 * price shapes the layout through ShowPrice(), price and balance together lock or unlock the
 * button, and a click closes the window and then pays.
 */
#include "ui/play_screens/retry_button.h"

#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "flow/result_window_model.h"
#include "ui/framework/view_state.h"

namespace ui {

using namespace engine;
using foundation::AmountPair;

REGISTER_COMPONENT(RetryButton);

void RetryButton::Bind(UiViewState& window, flow::ResultWindowModel& model) {
  model.Price.Subscribe(*this, [this](const AmountPair& price) { ShowPrice(price); });
  CombineLatest(model.Balance, model.Price).Subscribe(*this, [this](const AmountPair& has, const AmountPair& price) {
    _button->SetInteractable(has.Amount >= price.Amount);
  });
  _button->Clicked().Subscribe(*this, [&window, &model] {
    // Presses while the window is in another state, such as closing, do nothing.
    if (window.State.Value() != WindowState::Opened) return;
    window.CloseCommand.Execute();
    model.PayCommand.Execute();
  });
}

// What costs nothing has its caption in the middle.
void RetryButton::ShowPrice(const AmountPair& price) {
  const bool isFree = price.Amount == 0;
  _purse->SetActive(!isFree);
  _balance->SetActive(!isFree);
  app::AmountText::SetText(*_priceText, price);
  const float side = isFree ? 14 : 130;  // that the purse takes
  // Priced, the width is -144 and the position -58; free, they are -28 and 0.
  _caption->SetSize({-14 - side, _caption->Size().y}).SetPosition({(14 - side) / 2, _caption->Position().y});
}

}  // namespace ui
