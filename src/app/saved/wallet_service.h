// Keeps the player's wallet: loads it, saves it after changes, lets energy grow, and has the player reminded when it is
// full.
//
//   container.Bind<WalletService>().NonLazy();
//   container.Bind<Wallet>().From([](WalletService& service) -> Wallet& { return service.GetWallet(); });
#pragma once

#include <memory>

#include "app/saved/wallet.h"
#include "engine/base/saved_state.h"

namespace foundation {
class AmountDefaults;
}

namespace app {

template <class Model>
class EncryptedJsonStore;
class LevelStateHolder;
class ProgressModel;
class Reminders;

class WalletService : public engine::Owner {
 public:
  WalletService(const foundation::AmountDefaults& settings, LevelStateHolder& levels, Reminders& reminders);
  ~WalletService();

  Wallet& GetWallet() { return *_wallet; }
  bool Save();           // at once, with all else that has changed; false when that failed
  void ResetProgress();  // all but the boosts

 private:
  void Tick();  // once a second: gives the energy that has grown since the last one
  void StartMap(const std::shared_ptr<ProgressModel>& map);

  const foundation::AmountDefaults& _settings;
  std::unique_ptr<EncryptedJsonStore<Wallet>> _store;
  std::unique_ptr<Wallet> _wallet;
  bool _wasFull = false;
  engine::SavedState::Part _saving;
};

}  // namespace app
