// Keeps the player's wallet: loads it, saves it after changes, lets energy grow, and has the player reminded when it is
// full.
//
//   container.Bind<WalletService>().NonLazy();
//   container.Bind<Wallet>().From([](WalletService& service) -> Wallet& { return service.GetWallet(); });
#pragma once

#include <memory>

#include "app/autosave.h"
#include "app/encrypted_json_store.h"
#include "app/wallet.h"

namespace foundation {
class AmountDefaults;
}

namespace app {

class LevelStateHolder;
class Reminders;

class WalletService : public engine::Owner {
 public:
  static constexpr int StartEnergy = 40;

  WalletService(const foundation::AmountDefaults& settings, LevelStateHolder& levels, Reminders& reminders);
  ~WalletService();

  Wallet& GetWallet() { return *_wallet; }
  bool Save();
  void ResetProgress();  // all but the boosts

 private:
  void Tick();  // gives the energy that has grown since the last one
  void Remind(const foundation::AmountTriple& energy);

  const foundation::AmountDefaults& _settings;
  Reminders& _reminders;
  EncryptedJsonStore<Wallet> _store;
  std::unique_ptr<Wallet> _wallet;
  bool _wasFull = false;
  Autosave _saving;
};

}  // namespace app
