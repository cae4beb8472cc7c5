// The trader: the present offers, for coins, gems, money or a video, and how long they last.
#pragma once

#include <map>
#include <string>

#include "app/texts/localized_text.h"
#include "engine/streams/task.h"
#include "engine/ui/controls.h"
#include "services/offer_service.h"
#include "ui/framework/view.h"

namespace app {
// Only declared here, which suffices for the references and pointers below.
class MessageService;
}

namespace ui {

// One row of the trader's list. A press leaves it only as an offer on Wanted, and the wallet comes
// in as const, so the row can read it but not pay from it.
class TimedOfferEntryView final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TimedOfferEntryView;
    return engine::FieldList(Field("button", &T::_button), Field("icon", &T::_iconImage),
                             Field("videoMark", &T::_videoMark), Field("goods", &T::_goodsText),
                             Field("quantity", &T::_quantityText), Field("quantityBadge", &T::_quantityBadge),
                             Field("price", &T::_priceText), Field("inStock", &T::_inStockObject),
                             Field("outOfStock", &T::_outOfStockObject));
  }

  void Bind(const services::OfferState& offer, const services::OfferService& offers, const app::Wallet& wallet);
  void UpdateOffer(const services::OfferState& offer);  // how many are left
  engine::Stream<services::OfferState> Wanted() const;  // the player pressed its button

 private:
  void ShowPrice(const app::Wallet& wallet);
  engine::Task<> LoadIcon(std::string address);

  engine::Ref<engine::Button> _button;
  engine::Ref<engine::Image> _iconImage;
  engine::Ref<engine::GameObject> _videoMark, _quantityBadge, _inStockObject, _outOfStockObject;
  engine::Ref<engine::Label> _goodsText;
  engine::Ref<app::LocalizedText> _quantityText, _priceText;

  // Held by value, so the row does not depend on how long the object passed to Bind lives.
  services::OfferState _offer;
  engine::Property<bool> _isInStock;
  // A scope inside the row's own lifetime: what is subscribed under it can be ended while the row
  // lives on.
  engine::Scope _price{*this};
};

class TimedOfferWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TimedOfferWindow;
    // This Fields hides the one of the base, so the base's list has to be included by hand.
    return engine::FieldList(UiViewBase::Fields(), Field("entry", &T::_entryTemplate),
                             Field("countdown", &T::_countdownText));
  }

  void Construct(services::OfferService& offers, app::Wallet& wallet, app::MessageService& messages);

 private:
  void Populate();
  void CreateEntry(const services::OfferState& offer);
  void ClearEntries();
  void Buy(const services::OfferState& offer);

  engine::Ref<TimedOfferEntryView> _entryTemplate;
  engine::Ref<engine::Label> _countdownText;

  // Null at first. These plain pointers own nothing, so the three objects must outlive the window.
  services::OfferService* _offers = nullptr;
  app::Wallet* _wallet = nullptr;
  app::MessageService* _messages = nullptr;
  // At most one row per key, iterated in the order of the keys, which need not be the order on the
  // screen.
  std::map<std::string, engine::Ref<TimedOfferEntryView>> _entriesByKey;
  engine::Scope _content{*this};
};

}  // namespace ui
