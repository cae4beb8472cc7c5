/*
 * Connects the wallet to its file, the clock, the current map and the reminders. Each change of
 * the wallet restarts a short delay, after which the wallet is saved. Tick runs at the start, each
 * second, after a pause and before each save; it derives the energy that is due from the time of
 * the last refill, so time spent outside the game counts as well.
 */
#include "app/saved/wallet_service.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/content/content_loader.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/progress_service.h"
#include "app/saved/reminders.h"
#include "app/saved/save_settings.h"
#include "app/time/network_clock.h"
#include "engine/data/property_type.h"
#include "engine/device/device.h"
#include "engine/streams/timer.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

using engine::RealSeconds;
using foundation::AmountKind;
using foundation::AmountTriple;

WalletService::WalletService(const foundation::AmountDefaults& settings, LevelStateHolder& levels, Reminders& reminders)
    : _settings(settings),
      _store(std::make_unique<EncryptedJsonStore<Wallet>>(
          "wallet.sav", SaveSettings::Instance()->WalletPassPhrase,
          [&settings] {
            auto wallet = std::make_unique<Wallet>();
            wallet->Ensure(settings);
            wallet->ResetAmounts(settings);
            return wallet;
          },
          [&settings](Wallet& wallet) { wallet.Ensure(settings); })),
      _wallet(_store->Load()),
      _saving(2, [this](engine::SavedState::Contents& files) {
        Tick();  // sets the start of the refill, which is saved, too
        _store->Save(*_wallet, files);
      }) {
  levels.Current().Subscribe(*this, [this](const std::shared_ptr<ProgressModel>& map) { StartMap(map); });
  NetworkClock::Corrections().Subscribe(*this,
                                        [this](const TimeCorrection& correction) { _wallet->SetRight(correction); });
  // Adds what became due since the last run. This precedes the subscription to Changed, so it asks
  // for no save by itself; without one, the next start derives the same from the old time.
  Tick();
  engine::Interval(RealSeconds(1)).Subscribe(*this, [this] { Tick(); });
  engine::Device::Get().isPaused.Changes().Subscribe(*this, [this](bool isPaused) {
    if (!isPaused) Tick();
  });
  _wallet->Changed().Subscribe(*this, [this] { _saving.Touch(); });
  _wallet->Get(AmountKind::Energy).Subscribe(*this, [this, &reminders](const AmountTriple& energy) {
    const int missing = energy.Capacity - energy.Amount;
    if (missing > 0) {
      // With 5 of 20 and 60 seconds per unit, this is 15 * 60 = 900 seconds from now.
      reminders.Schedule(Reminders::EnergyFull, missing * _settings.RefillSeconds);
    } else {
      reminders.Cancel(Reminders::EnergyFull);
    }
  });
}

// Defined here because deleting the store needs its complete type, which the header only declares.
WalletService::~WalletService() { End(); }

bool WalletService::Save() { return engine::SavedState::Save(); }

void WalletService::ResetProgress() {
  _wallet->ResetAmounts(_settings);
  _wallet->ResetCollected();
}

void WalletService::StartMap(const std::shared_ptr<ProgressModel>& map) {
  const AmountKind kind = map && map->Level ? map->Level->FlagReward : AmountKind::None;
  // This pointer leads to the map's stars but shares ownership of the whole map, which thus lives
  // as long as the wallet pays into it.
  if (map && map->IsOfPlayer()) return _wallet->StartMap(kind, std::shared_ptr<Wallet::Amount>(map, &map->Stars));
  _wallet->StartMap(kind);
  if (kind == AmountKind::None) return;
  // Levels may have paid more than its flags.
  const auto count = std::ranges::count_if(map->Flags, [](const auto& flag) { return flag.second.IsSet; });
  // With two flags set, 0 stars become 2, while 7 stay 7.
  _wallet->SetAmount({kind, std::max(static_cast<int>(count), _wallet->Get(kind).Value().Amount)});
}

void WalletService::Tick() {
  const bool isTimeReady = NetworkClock::IsTimeReady();
  const engine::DateTime now = foundation::TimeShortcut::Now();
  // Comes first, so that the time since LastEnergy cannot be negative below.
  if (isTimeReady) _wallet->ForgetFuture(now);
  const AmountTriple energy = _wallet->Get(AmountKind::Energy).Value();
  if (energy.Amount >= energy.Capacity) {
    _wasFull = true;
    return;
  }
  // Leaves `_wasFull` as it is, so the start of the refill is still set once the time is known.
  if (!isTimeReady) return;
  // LastEnergy may date from long before. Without the new start, the time during which energy was
  // full would be paid out at once.
  if (std::exchange(_wasFull, false)) {  // the refill starts only now
    _wallet->LastEnergy.Set(now);
    return;
  }
  // At least one second, as the next line divides by it.
  const auto period = engine::TimeSpan::FromSeconds(std::max(_settings.RefillSeconds, 1)).Ticks();
  const std::int64_t units = (now - _wallet->LastEnergy.Value()).Ticks() / period;
  if (units < 1) return;
  const auto most = std::int64_t{std::numeric_limits<int>::max()};
  _wallet->AddAmount({AmountKind::Energy, static_cast<int>(std::min(units, most))});
  // Moves on by whole periods only, so the rest counts for the next unit: after 150 seconds at 60
  // per unit, 2 units are added and 30 seconds remain.
  _wallet->LastEnergy.Set(_wallet->LastEnergy.Value() + engine::TimeSpan(units * period));
}

}  // namespace app
