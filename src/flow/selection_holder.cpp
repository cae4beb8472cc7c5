/*
 * Holds the recharge state of the kind selected at the moment. A new selection replaces the
 * earlier kind's stream from the wallet.
 */
#include "flow/selection_holder.h"

namespace flow {

using namespace engine;

SelectionHolder::SelectionHolder(app::Wallet& wallet)
    : _selected(*this, SelectedKind
                           .Select([&wallet](std::uint8_t kind) -> Stream<app::RechargeState> {
                             return wallet.GetBoost(kind);
                           })
                           .SwitchLatest()) {}

}  // namespace flow
