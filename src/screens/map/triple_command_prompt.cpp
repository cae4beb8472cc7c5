/*
 * Connects the three buttons to the shop, the boosts and the way back by forwarding their clicks,
 * so that what a press leads to is decided elsewhere.
 */
#include "screens/map/triple_command_prompt.h"

#include "app/requests.h"
#include "engine/assets/component_type.h"
#include "flow/requests/selection_holder.h"
#include "flow/screen_signals.h"

namespace ui {

REGISTER_COMPONENT(TripleCommandPrompt);

void TripleCommandPrompt::Construct(app::ShopRequest& shop, flow::SelectionHolder& boosts,
                                    flow::AreaSetupSignals& map) {
  shop.Open.Follow(*this, _shopButton->Clicked());
  boosts.ShowRequests.Follow(*this, _boostsButton->Clicked());
  map.Return.Follow(*this, _leaveButton->Clicked());
}

}  // namespace ui
