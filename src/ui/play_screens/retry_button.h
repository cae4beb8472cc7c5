// To try a level again, for its price. Locked while the player has too little.
#pragma once

#include "engine/ui/controls.h"
#include "foundation/amounts/amounts.h"

namespace flow {
class ResultWindowModel;
}

namespace ui {

class UiViewState;

class RetryButton final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    using R = RetryButton;
    return engine::FieldList(Field("button", &R::_button), Field("caption", &R::_caption), Field("purse", &R::_purse),
                             Field("balance", &R::_balance), Field("price", &R::_priceText));
  }

  // Pressed, it closes this window and pays.
  void Bind(UiViewState& window, flow::ResultWindowModel& model);

 private:
  void ShowPrice(const foundation::AmountPair& price);

  engine::Ref<engine::Button> _button;
  engine::Ref<engine::RectTransform> _caption;
  engine::Ref<engine::GameObject> _purse;
  engine::Ref<engine::GameObject> _balance;  // what the player has; shown while there is a price
  engine::Ref<engine::Label> _priceText;
};

}  // namespace ui
