// The player's possessions: amounts of each kind, boosts, and the objects collected in levels.
//
//   wallet.Get(AmountKind::Coins).Subscribe(*this, [this](const AmountTriple& coins) { Show(coins); });
//   if (wallet.CanAfford(price) && wallet.AddAmount(-price)) Open();
//
// wallet_service.h loads and saves it, and refills energy.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "app/saved/recharge_state.h"
#include "engine/streams/property.h"
#include "engine/streams/subject.h"
#include "foundation/amounts/amount_snapshot.h"

namespace foundation {
class AmountDefaults;
}

namespace app {

struct TimeCorrection;

// The reward of a level.
struct Reward {
  std::vector<foundation::AmountPair> Amounts;
  std::vector<std::pair<std::string, std::string>> Collected;  // objects: their ids, and those of their definitions
};

struct CollectedObject {
  std::string Owner;  // the id of its area
  std::string Id;
  std::string DefinitionId;
  bool operator==(const CollectedObject&) const = default;
};

class Wallet : public engine::Owner {
 public:
  using Amount = engine::Property<foundation::AmountTriple>;
  using Boost = engine::Property<RechargeState>;
  using CollectedIds = std::map<std::string, std::string>;  // with the ids of their definitions

  static constexpr int StartEnergy = 40;

  Wallet();  // everything is 0
  ~Wallet() { End(); }

  // --- Amounts. One entry per kind; an unknown kind throws.
  Amount& Get(foundation::AmountKind kind);
  const Amount& Get(foundation::AmountKind kind) const { return const_cast<Wallet&>(*this).Get(kind); }
  // Adds an amount, or takes a negative one. Returns false, and changes nothing, if there is not enough to take.
  // Without `ignoreCap`, additions stop at the capacity.
  bool AddAmount(const foundation::AmountPair& pair, bool ignoreCap = false);
  void AddAll(const std::vector<foundation::AmountPair>& pairs, bool ignoreCap = false);
  void SetAmount(const foundation::AmountPair& pair);  // keeps the capacity
  bool CanAfford(const foundation::AmountPair& price) const;
  foundation::AmountSnapshot GetSnapshot() const;

  // The kind that the current map pays out, or None. A map that the player has built has its own amount for it.
  foundation::AmountKind CurrentKind = foundation::AmountKind::None;
  void StartMap(foundation::AmountKind kind, std::shared_ptr<Amount> own = nullptr);
  Amount& GetCurrent() { return _ofOwnMap ? *_ofOwnMap : Get(CurrentKind); }
  void PayCurrent(int amount);

  // --- Boosts
  Boost& GetBoost(std::uint8_t kind);    // throws for one that is not in the catalog
  std::vector<Boost*> GetBoostValues();  // usable ones; those without a definition are kept but not shown

  // --- Collected objects, by the id of their area
  // Pays out a reward; `bonus` is of the current kind.
  void Grant(const std::string& owner, const Reward& reward, int bonus = 0);
  // The same for a level that the player has built, which pays only into the player's map: the rest is only recorded.
  void GrantOwn(const std::string& owner, const Reward& reward, int bonus = 0);
  const CollectedIds& GetCollected(const std::string& owner) const;
  bool IsCollected(const std::string& owner, const std::string& id) const { return GetCollected(owner).contains(id); }
  void MarkCollected(const std::string& owner, const std::string& id, std::string definitionId);
  void ForgetCollected(const std::string& owner);
  const engine::Stream<CollectedObject>& Collected() const { return _collected; }

  // --- Purchases with real money, by transaction: their goods are already in this wallet, but the store may report
  // them again. A product that can be bought only once is also recorded by its key.
  bool HasPurchase(const std::string& id) const { return _purchases.contains(id); }
  void AddPurchase(const std::string& id);

  // --- Energy
  engine::Property<engine::DateTime> LastEnergy;  // when the current refill started
  const engine::ReadOnlyProperty<engine::DateTime>& NextEnergy() const { return _nextEnergy; }

  // Published after any change that must be saved. A refill in progress is not one.
  const engine::Stream<engine::Unit>& Changed() const { return _changed; }

  // Moves all start times that lie in the future to now. They were set while the clock was ahead, and would stop all
  // refills until then.
  void ForgetFuture(engine::DateTime now);
  void SetRight(const TimeCorrection& correction);  // refills neither gain nor lose time

  // Call after loading: brings kinds and boosts in line with what the game has today.
  void Ensure(const foundation::AmountDefaults& settings);
  // Resets amounts to those of a new player. Boosts, collected objects and purchases stay: none is granted twice.
  void ResetAmounts(const foundation::AmountDefaults& settings);
  void ResetCollected();

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("Currencies", &Wallet::_currencies), Field("Boosts", &Wallet::_boosts),
                             Field("LastEnergy", &Wallet::LastEnergy), Field("Purchases", &Wallet::_purchases),
                             Field("CollectedObjects", &Wallet::_collectedObjects));
  }

 private:
  void NoteCollected(const std::string& owner, const Reward& reward);
  void AddMissing();
  void Watch();
  template <class F>
  void ChangeStarts(F change);  // the start times of all refills
  void SetCapacity(foundation::AmountKind kind, int capacity);

  std::map<foundation::AmountKind, std::unique_ptr<Amount>> _currencies;
  std::map<std::uint8_t, std::unique_ptr<Boost>> _boosts;
  std::map<std::string, CollectedIds> _collectedObjects;
  std::set<std::string> _purchases;  // transactions, and products that can be bought only once
  std::shared_ptr<Amount> _ofOwnMap;
  engine::Subject<CollectedObject> _collected;
  engine::Subject<engine::Unit> _changed;
  engine::Property<engine::DateTime> _nextEnergy;
  engine::Scope _watching{*this};
};

}  // namespace app
