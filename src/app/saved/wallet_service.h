// Loads the player's wallet, saves it after changes, refills energy, and schedules a reminder for when it is full.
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
  bool Save();           // immediately, with everything else that has changed; false on failure
  void ResetProgress();  // everything but the boosts

 private:
  void Tick();  // once a second: adds the energy that is due
  void StartMap(const std::shared_ptr<ProgressModel>& map);

  const foundation::AmountDefaults& _settings;
  std::unique_ptr<EncryptedJsonStore<Wallet>> _store;
  std::unique_ptr<Wallet> _wallet;
  bool _wasFull = false;
  engine::SavedState::Part _saving;
};

}  // namespace app
