// Binds everything of this folder, and the outside services behind it, for the program's container.
//
//   InstallServices(container);   // beside WalletService, Wallet, AmountDefaults and ShopRequest
//
// WalletService gets its Reminders from here.
#pragma once

#include "engine/container/container.h"

namespace services {

void InstallServices(engine::Container& container);

}  // namespace services
