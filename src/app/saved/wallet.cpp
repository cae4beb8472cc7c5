/*
 * Keeps amounts and boosts as observable entries and merges their changes, together with those of
 * the collected objects and purchases, into one stream that tells when to save. Entries are
 * created once per kind and then only changed in place, so that subscriptions to them last. After
 * loading, Ensure must run: it adds and removes entries, sets capacities and subscribes again.
 * Rewards pass through Grant or GrantOwn, which differ in where they pay but record objects in the
 * same way.
 */
#include "app/saved/wallet.h"

#include <algorithm>

#include "app/saved/recharge_definition.h"
#include "app/time/network_clock.h"
#include "engine/base/log.h"
#include "foundation/amounts/amount_defaults.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

using foundation::AmountKind;
using foundation::AmountPair;
using foundation::AmountTriple;

Wallet::Wallet() : LastEnergy(foundation::TimeShortcut::Now()) {
  AddMissing();
  Watch();
}

void Wallet::AddMissing() {
  for (const auto& [kind, name] : NamesOf(AmountKind())) {
    // The lookup itself creates an empty pointer for a new kind, which is filled at once. Entries
    // that exist keep their amounts.
    if (auto& entry = _currencies[kind]; !entry) entry = std::make_unique<Amount>(AmountTriple{kind, 0, 0});
  }
  // Without a catalog there are no boosts to add yet; a later Ensure adds them.
  if (!RechargeCatalog::Instance()) return;
  for (const auto& definition : RechargeCatalog::GetItems()) {
    if (auto& boost = _boosts[definition->Kind]; !boost) {
      boost = std::make_unique<Boost>(RechargeState::Init(definition->Kind, RechargeState::NoLevel, 0));
    }
  }
}

void Wallet::Watch() {
  // Entries are subscribed anew each time, so the old subscriptions must go first, or one change
  // would be published several times.
  _watching.Clear();
  const auto tell = [this] { _changed.Publish(); };
  for (const auto& [kind, amount] : _currencies) amount->Changes().Subscribe(_watching, tell);
  for (const auto& [kind, boost] : _boosts) boost->Changes().Subscribe(_watching, tell);
}

void Wallet::Ensure(const foundation::AmountDefaults& settings) {
  if (RechargeCatalog::Instance() && RechargeCatalog::IsWhole()) {
    // Only a whole catalog proves that a boost is gone. With an incomplete one, a boost whose
    // definition merely failed to load would lose its charges.
    std::erase_if(_boosts, [](const auto& boost) { return !RechargeDefinition::FindById(boost.first); });
  } else {
    engine::Log::Message("the catalog of boosts is incomplete: unknown boosts are kept");
  }
  AddMissing();
  SetCapacity(AmountKind::Energy, settings.EnergyLimit);
  SetCapacity(AmountKind::Coins, 0);
  SetCapacity(AmountKind::Gems, 0);
  Watch();
  // Must follow Watch, which clears this scope and would drop the subscription. `refill` is a
  // copy: a changed setting counts from the next Ensure on.
  LastEnergy.Subscribe(_watching, [this, refill = settings.RefillSeconds](engine::DateTime last) {
    _nextEnergy.Set(last.AddSeconds(refill));
  });
}

template <class F>
void Wallet::ChangeStarts(F change) {
  const engine::DateTime last = change(LastEnergy.Value());
  // Nothing in Watch observes LastEnergy, so its change has to be noticed here. Boosts report
  // their own. As this also runs when no time has to move, publishing without the check would ask
  // for a save each time.
  const bool isNews = last != LastEnergy.Value();
  LastEnergy.Set(last);
  for (const auto& [kind, boost] : _boosts) {
    RechargeState state = boost->Value();
    state.StartedAt = change(state.StartedAt);
    boost->Set(state);
  }
  if (isNews) _changed.Publish();  // or the next start would load the old time again
}

void Wallet::ForgetFuture(engine::DateTime now) {
  ChangeStarts([now](engine::DateTime start) { return std::min(start, now); });
}

void Wallet::SetRight(const TimeCorrection& correction) {
  ChangeStarts([&correction](engine::DateTime start) { return correction.Apply(start); });
}

void Wallet::SetCapacity(AmountKind kind, int capacity) {
  Amount& entry = Get(kind);
  // The amount stays even if it exceeds the new capacity: 40 of 20 is valid.
  entry.Set({kind, entry.Value().Amount, capacity});
}

void Wallet::ResetAmounts(const foundation::AmountDefaults& settings) {
  for (auto& [kind, amount] : _currencies) SetAmount({kind, 0});
  Get(AmountKind::Coins).Set({AmountKind::Coins, 0, 0});
  Get(AmountKind::Gems).Set({AmountKind::Gems, 0, 0});
  // Comes after the loop, which has set energy to 0 as well. The start amount does not depend on
  // the limit and may lie above it.
  Get(AmountKind::Energy).Set({AmountKind::Energy, StartEnergy, settings.EnergyLimit});
}

void Wallet::ResetCollected() {
  _collectedObjects.clear();
  _changed.Publish();
}

Wallet::Amount& Wallet::Get(AmountKind kind) {
  const auto found = _currencies.find(kind);
  if (found == _currencies.end()) {
    throw engine::KeyMissingError("wallet: no amount of kind " + std::to_string(static_cast<int>(kind)));
  }
  return *found->second;
}

bool Wallet::AddAmount(const AmountPair& pair, bool ignoreCap) {
  // Added in 64 bits, so that a large negative amount cannot overflow. With 40 stored, -41 gives
  // -1 and is refused, while -40 leaves 0.
  if (pair.Amount < 0 && std::int64_t{Get(pair.Kind).Value().Amount} + pair.Amount < 0) return false;
  Amount& entry = Get(pair.Kind);
  const AmountTriple& stored = entry.Value();
  entry.Set(ignoreCap ? stored.AddUncapped(pair) : stored + pair);
  return true;
}

void Wallet::AddAll(const std::vector<AmountPair>& pairs, bool ignoreCap) {
  for (const AmountPair& pair : pairs) AddAmount(pair, ignoreCap);
}

void Wallet::SetAmount(const AmountPair& pair) {
  Amount& entry = Get(pair.Kind);
  entry.Set({pair.Kind, pair.Amount, entry.Value().Capacity});
}

bool Wallet::CanAfford(const AmountPair& price) const { return Get(price.Kind).Value().Amount >= price.Amount; }

foundation::AmountSnapshot Wallet::GetSnapshot() const {
  std::map<AmountKind, int> amounts;
  for (const auto& [kind, amount] : _currencies) amounts[kind] = amount->Value().Amount;
  return foundation::AmountSnapshot(std::move(amounts));
}

Wallet::Boost& Wallet::GetBoost(std::uint8_t kind) {
  const auto found = _boosts.find(kind);
  if (found == _boosts.end()) throw engine::KeyMissingError("wallet: no boost of kind " + std::to_string(kind));
  return *found->second;
}

// The pointers are valid as long as their entries: Ensure may remove some.
std::vector<Wallet::Boost*> Wallet::GetBoostValues() {
  std::vector<Boost*> boosts;
  for (auto& [kind, boost] : _boosts) {
    if (boost->Value().GetDefinition()) boosts.push_back(boost.get());
  }
  return boosts;
}

void Wallet::StartMap(AmountKind kind, std::shared_ptr<Amount> own) {
  // Without `own`, the amount of the previous map is dropped, and GetCurrent returns to the
  // wallet's entry.
  CurrentKind = kind;
  _ofOwnMap = std::move(own);
}

void Wallet::PayCurrent(int amount) {
  Amount& current = GetCurrent();
  current.Set(current.Value() + AmountPair{CurrentKind, amount});
}

void Wallet::Grant(const std::string& owner, const Reward& reward, int bonus) {
  // Paid before the objects are announced, so that listeners to Collected already find these
  // amounts. They may exceed the capacity, but the bonus below may not.
  AddAll(reward.Amounts, true);
  NoteCollected(owner, reward);
  if (CurrentKind != AmountKind::None) AddAmount({CurrentKind, bonus});
}

void Wallet::GrantOwn(const std::string& owner, const Reward& reward, int bonus) {
  NoteCollected(owner, reward);
  if (!_ofOwnMap) return;
  // Counts only what the reward pays in the current kind. With 9 coins, 9 gems, 1 star and a bonus
  // of 3, a map that pays stars gets 1 + 3 = 4.
  for (const AmountPair& amount : reward.Amounts) bonus += amount.Kind == CurrentKind ? amount.Amount : 0;
  PayCurrent(bonus);
}

void Wallet::NoteCollected(const std::string& owner, const Reward& reward) {
  for (const auto& [id, definitionId] : reward.Collected) {
    // Recorded first, so that a listener who asks IsCollected gets true.
    MarkCollected(owner, id, definitionId);
    _collected.Publish({owner, id, definitionId});
  }
}

const Wallet::CollectedIds& Wallet::GetCollected(const std::string& owner) const {
  // Asking for an unknown owner must not create an entry, which would then be saved. All such
  // calls share this empty map.
  static const CollectedIds None;
  const auto found = _collectedObjects.find(owner);
  return found == _collectedObjects.end() ? None : found->second;
}

void Wallet::MarkCollected(const std::string& owner, const std::string& id, std::string definitionId) {
  _collectedObjects[owner][id] = std::move(definitionId);
  _changed.Publish();
}

void Wallet::ForgetCollected(const std::string& owner) {
  if (_collectedObjects.erase(owner) > 0) _changed.Publish();
}

void Wallet::AddPurchase(const std::string& id) {
  _purchases.insert(id);
  _changed.Publish();
}

}  // namespace app
