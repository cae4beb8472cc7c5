/*
 * Lists the current offers and sends purchases to the OfferService. A change in the service opens
 * the window, and opening it builds one entry per offer from a hidden template. From then on the
 * subscriptions in _content add, update or clear entries as the model's list changes, until
 * closing drops both. An entry's click travels through Wanted to Buy, which checks the wallet
 * before passing the offer on.
 */
#include "screens/map/timed_offer_window.h"

#include <algorithm>

#include "app/requests.h"
#include "app/saved/wallet.h"
#include "app/texts/amount_text.h"
#include "app/texts/duration_text.h"
#include "app/texts/localization.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "engine/tween/fade.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using app::Localization;
using services::OfferPrice;
using services::OfferState;

REGISTER_COMPONENT(TimedOfferEntryView);
REGISTER_COMPONENT(TimedOfferWindow);

// --- An offer

void TimedOfferEntryView::Bind(const OfferState& offer, const services::OfferService& offers,
                               const app::Wallet& wallet) {
  // Has to come first: the subscriptions and ShowPrice below read _offer and _isInStock.
  UpdateOffer(offer);
  const Stream<bool> canPay = offers.CanPay(offer.Definition->PaidWith);
  CombineLatest(offers.CanBuy, canPay, _isInStock)
      .Subscribe(*this, [this](bool canBuy, bool canPayNow, bool isInStock) {
        // Any one of the three can block the button, but only the stock decides which of the two
        // objects is shown.
        _button->SetInteractable(canBuy && canPayNow && isInStock);
        _inStockObject->SetActive(isInStock);
        _outOfStockObject->SetActive(!isInStock);
      });
  app::AmountText::SetText(*_goodsText, offer.Reward, true);
  canPay.Subscribe(*this, [this, &wallet] { ShowPrice(wallet); });  // the store has no prices until it is open
  _videoMark->SetActive(offer.Definition->PaidWith == OfferPrice::Video);
  _quantityBadge->SetActive(offer.Quantity > 0);
  _quantityText->SetText(Localization::Format("offer.quantity", offer.Quantity));
  Run(LoadIcon(offer.Definition->Icon));
}

void TimedOfferEntryView::ShowPrice(const app::Wallet& wallet) {
  // This runs again with every change of canPay, so the previous wallet subscription is dropped
  // before another is made.
  _price.Clear();
  const foundation::AmountPair price = _offer.Definition->GetPrice();
  // Kind None means the price isn't in a wallet currency, so there is no balance to follow.
  if (price.Kind == foundation::AmountKind::None) return _priceText->SetText(_offer.Definition->GetPriceText());
  wallet.Get(price.Kind).Subscribe(_price, [this, price, &wallet] {
    _priceText->SetText(wallet.CanAfford(price) ? _offer.Definition->GetPriceText()
                                                : app::AmountText::FormatPrice(price, false));
  });
}

// Refreshes only the stored offer and the stock. The goods, quantity and icon keep what Bind gave
// them.
void TimedOfferEntryView::UpdateOffer(const OfferState& offer) {
  _offer = offer;
  _isInStock.Set(offer.PurchasesLeft > 0);
}

Stream<OfferState> TimedOfferEntryView::Wanted() const {
  // The offer is read at the click, so a purchase uses the latest one from UpdateOffer and not the
  // one first bound.
  return _button->Clicked().Select([this] { return _offer; });
}

// The address is taken by value so that the coroutine owns it across the wait.
Task<> TimedOfferEntryView::LoadIcon(std::string address) {
  // Invisible until the sprite is there, then faded in; with an empty address it stays invisible.
  _iconImage->SetAlpha(0);
  if (address.empty()) co_return;
  const Ref<Sprite> icon = co_await Assets::Load<Sprite>(*this, address);
  _iconImage->SetSprite(icon);
  FadeTo(*_iconImage, 1, 0.2f).SetRealTime();
}

// --- All of them

void TimedOfferWindow::Construct(services::OfferService& offers, app::Wallet& wallet, app::MessageService& messages) {
  _offers = &offers;
  _wallet = &wallet;
  _messages = &messages;
  _entryTemplate->GetObject().SetActive(false);
  offers.Changed.Subscribe(*this, [this] { State().OpenCommand.Execute(); });
  // Entries are built at each opening, so offers that changed while the window was closed need no
  // tracking.
  State().OnOpening.Subscribe(*this, [this] { Populate(); });
  State().OnClosed.Subscribe(*this, [this] {
    _content.Clear();
    ClearEntries();
  });
}

void TimedOfferWindow::Populate() {
  // Starts from nothing, so that populating twice can't double the entries or the subscriptions.
  _content.Clear();
  ClearEntries();
  const services::OfferModel& model = _offers->GetModel();
  Timer(RealSeconds(0), RealSeconds(1)).Subscribe(_content, [this, &model] {
    const TimeSpan left = model.NextRefresh.Value() - foundation::TimeShortcut::Now();
    // Held at zero when the refresh time has passed but the model has no new one yet.
    _countdownText->SetText(app::DurationText::Format(std::max(0, app::TimeUtil::ToWholeSeconds(left))));
  });
  for (const OfferState& offer : model.Offers) CreateEntry(offer);
  model.Offers.Added().Subscribe(_content, [this](int, const OfferState& offer) { CreateEntry(offer); });
  model.Offers.Replaced().Subscribe(_content, [this](int, const OfferState&, const OfferState& offer) {
    // A replacement is matched by Id, not by position; one without an entry is ignored.
    const auto found = _entriesByKey.find(offer.Id);
    if (found != _entriesByKey.end()) found->second->UpdateOffer(offer);
  });
  model.Offers.Cleared().Subscribe(_content, [this] { ClearEntries(); });
}

void TimedOfferWindow::CreateEntry(const OfferState& offer) {
  auto& entry = Instantiate(*_entryTemplate, _entryTemplate->GetTransform().Parent());
  entry.GetObject().SetActive(true);
  entry.Bind(offer, *_offers, *_wallet);
  // Bound to the entry's own lifetime, so it ends when ClearEntries destroys the entry.
  entry.Wanted().Subscribe(entry, [this](const OfferState& wanted) { Buy(wanted); });
  _entriesByKey[offer.Id] = entry;
}

void TimedOfferWindow::ClearEntries() {
  for (const auto& [key, entry] : _entriesByKey) {
    // Hidden at once, whenever the destruction itself takes effect, so old and new entries don't
    // show together.
    entry->GetObject().SetActive(false);
    entry->GetObject().Destroy();
  }
  _entriesByKey.clear();
}

void TimedOfferWindow::Buy(const OfferState& offer) {
  const foundation::AmountPair price = offer.Definition->GetPrice();
  // Only prices in a wallet currency can be too high here; offers of kind None, such as those
  // without a balance to check, go straight to the service.
  if (price.Kind != foundation::AmountKind::None && !_wallet->CanAfford(price)) {
    _messages->Show.Execute(Localization::Get("notice.tooLittle"));
  } else {
    _offers->Buy.Execute(offer);
  }
}

}  // namespace ui
