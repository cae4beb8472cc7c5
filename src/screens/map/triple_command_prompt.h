// The buttons around the map: to the trader, to the boosts, to the title.
#pragma once

#include "engine/ui/controls.h"
#include "ui/framework/view.h"

namespace app {
class ShopRequest;
}
namespace flow {
class AreaSetupSignals;
class SelectionHolder;
}  // namespace flow

namespace ui {

class TripleCommandPrompt final : public UiViewBase {
 public:
  static auto Fields() {
    using engine::Field;
    using T = TripleCommandPrompt;
    return engine::FieldList(UiViewBase::Fields(), Field("shop", &T::_shopButton), Field("boosts", &T::_boostsButton),
                             Field("leave", &T::_leaveButton));
  }

  void Construct(app::ShopRequest& shop, flow::SelectionHolder& boosts, flow::AreaSetupSignals& map);

 private:
  engine::Ref<engine::Button> _shopButton, _boostsButton, _leaveButton;
};

}  // namespace ui
