// Tries a level again, for its price. Locked while the player has too little; a button on top then offers more.
#pragma once

#include "engine/ui/controls.h"
#include "foundation/amounts/amounts.h"

namespace app {
class Wallet;
}
namespace flow {
class ResultWindowModel;
}
namespace services {
class ShortfallOffer;
}

namespace ui {

class UiViewState;

class RetryButton final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RetryButton;
    return engine::FieldList(Field("button", &R::_button), Field("caption", &R::_caption), Field("purse", &R::_purse),
                             Field("balance", &R::_balance), Field("price", &R::_priceText), Field("more", &R::_more));
  }

  void Construct(services::ShortfallOffer& offer, app::Wallet& wallet);

  // When pressed, it closes `window` and pays.
  void Bind(UiViewState& window, flow::ResultWindowModel& model);

 private:
  void Show(const foundation::AmountPair& balance, const foundation::AmountPair& price);
  void OfferMore(UiViewState& window, flow::ResultWindowModel& model);

  engine::Ref<engine::Button> _button, _more;
  engine::Ref<engine::GameObject> _caption, _purse;
  engine::Ref<engine::GameObject> _balance;  // what the player has; shown while there is a price
  engine::Ref<engine::Label> _priceText;
  services::ShortfallOffer* _offer = nullptr;
  app::Wallet* _wallet = nullptr;
};

}  // namespace ui
