// Opens when the player lacks the energy for something: a video brings some, gems buy more.
#pragma once

#include "engine/ui/controls.h"
#include "services/shortfall_offer.h"
#include "ui/framework/view.h"

namespace ui {

class OfferWindow final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using O = OfferWindow;
    return engine::FieldList(UiViewBase::Fields(), Field("adButton", &O::_confirmButton),
                             Field("payButton", &O::_secondButton), Field("adReward", &O::_secondAmountText),
                             Field("adOffer", &O::_optionalObject), Field("goods", &O::_thirdAmountText),
                             Field("price", &O::_mainAmountText));
  }

  void Construct(services::ShortfallOffer& model);
  void OnDestroy() override;

 private:
  engine::Ref<engine::Button> _confirmButton, _secondButton;
  engine::Ref<engine::GameObject> _optionalObject;  // while there is a video
  engine::Ref<engine::Label> _mainAmountText, _secondAmountText, _thirdAmountText;
  services::ShortfallOffer* _model = nullptr;
  engine::Scope _following{*this};
};

}  // namespace ui
