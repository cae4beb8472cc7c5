// The services in a container of their own, as in a run of the game. Another one with the same data folder is the next
// start.
#pragma once

#include <functional>

#include "app/requests.h"
#include "app/saved/progress_data_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/reminders.h"
#include "app/saved/wallet_service.h"
#include "engine/device/outside.h"
#include "engine/objects/stage.h"
#include "foundation/amounts/amount_defaults.h"
#include "services/install.h"

namespace services {

struct GameRun {
  // `prepare` can make the outside services slow, empty or closed from the start.
  explicit GameRun(const std::function<void(engine::Outside&)>& prepare = {}) {
    if (prepare) prepare(outside);
    InstallServices(container);
    container.Bind<foundation::AmountDefaults>().From(prices);
    container.Bind<app::ProgressDataStore>();
    container.Bind<app::LevelStateHolder>();
    container.Bind<app::WalletService>();
    container.Bind<app::Wallet>().From([](app::WalletService& s) -> app::Wallet& { return s.GetWallet(); });
    container.Bind<app::ShopRequest>();
    container.Start();
    stage.Steps(2);  // the store opens, a video loads
  }

  template <class T>
  T& Get() {
    return container.Get<T>();
  }
  int Amount(foundation::AmountKind kind) { return Get<app::Wallet>().Get(kind).Value().Amount; }
  void SetAmount(foundation::AmountKind kind, int amount) { Get<app::Wallet>().SetAmount({kind, amount}); }

  foundation::AmountDefaults prices;  // the defaults, whatever the game's own are
  engine::Stage stage;
  engine::Outside& outside = engine::Outside::Get();
  engine::Container container;
  engine::Owner player;
};

}  // namespace services
