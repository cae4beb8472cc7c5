/*
 * Ties a ShortfallOffer to its window: the model's streams fill the labels and set the buttons,
 * and clicks go back as its commands. IsOpen opens and closes the window, while a close that
 * starts in the window is reported through CloseCommand, so each side hears of the other's close.
 */
#include "screens/map/offer_window.h"

#include "app/texts/amount_text.h"
#include "engine/assets/component_type.h"
#include "engine/streams/combine.h"

namespace ui {

using namespace engine;
using app::AmountText;
using foundation::AmountPair;

REGISTER_COMPONENT(OfferWindow);

void OfferWindow::Construct(services::ShortfallOffer& model) {
  _model = &model;
  // Recomputed when either the price or the gems change; holding exactly the price counts as
  // enough.
  CombineLatest(model.ConvertedPrice, model.CurrentAmount())
      .Subscribe(*this, [this](const AmountPair& price, const foundation::AmountTriple& gems) {
        _mainAmountText->SetText(AmountText::FormatPrice(price, gems.Amount >= price.Amount));
      });
  model.AdReward.Subscribe(
      *this, [this](const AmountPair& reward) { _secondAmountText->SetText("+" + AmountText::Format(reward)); });
  model.OfferGoods.Subscribe(
      *this, [this](const AmountPair& goods) { _thirdAmountText->SetText("+" + AmountText::Format(goods)); });

  CombineLatest(State().State, model.IsAdReady).Subscribe(*this, [this](WindowState state, bool isAdReady) {
    _confirmButton->SetInteractable(state == WindowState::Opened && isAdReady);
    // Only switched on here: if the video goes away while the window is open, its button is
    // disabled but the layout stays. The next opening sets it afresh.
    if (isAdReady) _optionalObject->SetActive(true);
    _secondButton->SetInteractable(state == WindowState::Opened);
  });
  model.WatchAdCommand.Follow(*this, _confirmButton->Clicked());
  model.PayCommand.Follow(*this, _secondButton->Clicked());

  model.IsOpen.Subscribe(_following, [this, &model, isNew = true](bool isOpen) mutable {
    if (isOpen) {
      _optionalObject->SetActive(model.IsAdReady.Value());
      State().OpenCommand.Execute();
    } else {
      State().CloseCommand.Execute(isNew);  // at once and silently if it was never open
    }
    isNew = false;
  });
  // Closing the window in any way, even with the back key, answers the request.
  State().OnClosing.Subscribe(*this, [&model] { model.CloseCommand.Execute(); });
}

// A request ends with its scene.
void OfferWindow::OnDestroy() {
  // Cleared before CloseCommand, so that a resulting change of IsOpen can't drive a window that is
  // being destroyed.
  _following.Clear();
  _model->CloseCommand.Execute();
}

}  // namespace ui
