/*
 * Runs the button that pays for another try, and the one that offers more when the player has too
 * little. Bind connects both to a window and its model, and redraws through Show whenever balance,
 * price or window state changes. Either way of paying closes the window first and then executes
 * PayCommand, which fits the Closing check in Bind. Construct has to run before an offer can be
 * requested, as it supplies the offer and the wallet.
 */
#include "screens/play/retry_button.h"

#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"
#include "flow/requests/result_window_model.h"
#include "services/shortfall_offer.h"
#include "ui/framework/view_state.h"

namespace ui {

using namespace engine;
using foundation::AmountPair;

REGISTER_COMPONENT(RetryButton);

void RetryButton::Construct(services::ShortfallOffer& offer, app::Wallet& wallet) {
  _offer = &offer;
  _wallet = &wallet;
}

void RetryButton::Bind(UiViewState& window, flow::ResultWindowModel& model) {
  CombineLatest(model.Balance, model.Price, window.State)
      .Subscribe(*this, [this](const AmountPair& balance, const AmountPair& price, WindowState state) {
        // Paying lowers the balance while the window still fades out.
        if (state != WindowState::Closing) Show(balance, price);
      });
  _more->Clicked().Subscribe(*this, [this, &window, &model] { OfferMore(window, model); });
  _button->Clicked().Subscribe(*this, [&window, &model] {
    if (window.State.Value() != WindowState::Opened) return;
    window.CloseCommand.Execute();
    model.PayCommand.Execute();
  });
}

void RetryButton::OfferMore(UiViewState& window, flow::ResultWindowModel& model) {
  // Copied at the press, so the amount credited is the one that was offered, even if the model's
  // price changes meanwhile.
  const AmountPair price = model.Price.Value();
  _offer->Request(price).Subscribe(*this, [this, &window, &model, price](bool isPaid) {
    if (!isPaid) return;
    // Credits the full price, not just what is missing: with a balance of 2 and a price of 5, the
    // wallet rises to 7 and returns to 2.
    _wallet->AddAmount(price, true);  // PayCommand deducts it again
    window.CloseCommand.Execute();
    model.PayCommand.Execute();
  });
}

void RetryButton::Show(const AmountPair& balance, const AmountPair& price) {
  const bool isFree = price.Amount == 0;
  const bool isEnough = balance.Amount >= price.Amount;
  // Only a lack of energy can be remedied here; for another kind the button is merely locked and
  // keeps its caption.
  const bool offersMore = !isEnough && price.Kind == foundation::AmountKind::Energy;
  _button->SetInteractable(isEnough);
  _more->GetObject().SetActive(offersMore);
  _caption->SetActive(!offersMore);  // it would shine through while the window fades
  _purse->SetActive(!isFree && !offersMore);
  _balance->SetActive(!isFree);
  app::AmountText::SetText(*_priceText, price, true);
}

}  // namespace ui
