// Binds the services in this folder, and the external ones that they use, in the program's container.
//
//   InstallServices(container);   // needs WalletService, Wallet, AmountDefaults and ShopRequest there
//
// WalletService gets its Reminders from here.
#pragma once

#include "engine/container/container.h"

namespace services {

void InstallServices(engine::Container& container);

}  // namespace services
