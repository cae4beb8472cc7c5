/*
 * Starts with the wallet's first boost and follows the state of whichever kind is selected.
 */
#include "flow/requests/selection_holder.h"

namespace flow {

using namespace engine;

// Without boosts the kind is 0, which need not exist; the filter in the constructor then keeps
// GetBoost from being called.
static std::uint8_t FirstKind(app::Wallet& wallet) {
  const auto boosts = wallet.GetBoostValues();
  return boosts.empty() ? std::uint8_t{0} : boosts.front()->Value().Kind;
}

SelectionHolder::SelectionHolder(app::Wallet& wallet)
    : SelectedKind(FirstKind(wallet)),
      _selected(*this, SelectedKind.Where([&wallet] { return !wallet.GetBoostValues().empty(); })
                           .Select([&wallet](std::uint8_t kind) -> Stream<app::RechargeState> {
                             return wallet.GetBoost(kind);
                           })
                           .SwitchLatest()) {}

}  // namespace flow
