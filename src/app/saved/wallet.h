// What the player owns: amounts of each kind, boosts, and the objects that were collected in levels.
//
//   wallet.Get(AmountKind::Coins).Subscribe(*this, [this](const AmountTriple& coins) { Show(coins); });
//   if (wallet.CanAfford(price) && wallet.AddAmount(-price)) Open();
//
// wallet_service.h loads and saves it, and lets energy grow.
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

// What a level gives.
struct Reward {
  std::vector<foundation::AmountPair> Amounts;
  std::vector<std::pair<std::string, std::string>> Collected;  // objects: their id, the id of their definition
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

  Wallet();  // nothing of anything
  ~Wallet() { End(); }

  // --- Amounts. One entry for each kind; any other kind throws.
  Amount& Get(foundation::AmountKind kind);
  const Amount& Get(foundation::AmountKind kind) const { return const_cast<Wallet&>(*this).Get(kind); }
  // Adds, or takes what is negative. False, and nothing changes, when there is not enough to take. Without `ignoreCap`
  // additions stop at the capacity.
  bool AddAmount(const foundation::AmountPair& pair, bool ignoreCap = false);
  void AddAll(const std::vector<foundation::AmountPair>& pairs, bool ignoreCap = false);
  void SetAmount(const foundation::AmountPair& pair);  // keeps the capacity
  bool CanAfford(const foundation::AmountPair& price) const;
  foundation::AmountSnapshot GetSnapshot() const;

  // The kind that the present map pays out, or None. One that the player has built has an amount of its own for it.
  foundation::AmountKind CurrentKind = foundation::AmountKind::None;
  void StartMap(foundation::AmountKind kind, std::shared_ptr<Amount> own = nullptr);
  Amount& GetCurrent() { return _ofOwnMap ? *_ofOwnMap : Get(CurrentKind); }
  void PayCurrent(int amount);

  // --- Boosts
  Boost& GetBoost(std::uint8_t kind);    // throws for one that is not in the catalog
  std::vector<Boost*> GetBoostValues();  // those that can be used: a broken one stays, but nobody sees it

  // --- Collected objects, by the id of their area
  // Pays a reward out; `bonus` is of the current kind.
  void Grant(const std::string& owner, const Reward& reward, int bonus = 0);
  // The same for a level of the player's own, which pays into nothing but his map: all else is only noted.
  void GrantOwn(const std::string& owner, const Reward& reward, int bonus = 0);
  const CollectedIds& GetCollected(const std::string& owner) const;
  bool IsCollected(const std::string& owner, const std::string& id) const { return GetCollected(owner).contains(id); }
  void MarkCollected(const std::string& owner, const std::string& id, std::string definitionId);
  const engine::Stream<CollectedObject>& Collected() const { return _collected; }

  // --- Purchases with real money, by their transaction: what each gave is in this wallet, and the store may confirm or
  // repeat it. A product that can be had only once is noted by its key, too.
  bool HasPurchase(const std::string& id) const { return _purchases.contains(id); }
  void AddPurchase(const std::string& id);

  // --- Energy
  engine::Property<engine::DateTime> LastEnergy;  // since when the next unit grows
  const engine::ReadOnlyProperty<engine::DateTime>& NextEnergy() const { return _nextEnergy; }

  // After any change that is worth saving. Energy that only waits is none.
  const engine::Stream<engine::Unit>& Changed() const { return _changed; }

  // Nothing has begun in the future: the clock was ahead then, and whatever waits for it would stand still until that
  // day. It begins now.
  void ForgetFuture(engine::DateTime now);
  void SetRight(const TimeCorrection& correction);  // what grows neither gains nor loses by it

  // After loading: brings kinds and boosts in line with what the game has today.
  void Ensure(const foundation::AmountDefaults& settings);
  // Back to the beginning; boosts stay, and so does what was collected. So do purchases: none is given out twice.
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
  void ChangeStarts(F change);  // since when energy and charges grow
  void SetCapacity(foundation::AmountKind kind, int capacity);

  std::map<foundation::AmountKind, std::unique_ptr<Amount>> _currencies;
  std::map<std::uint8_t, std::unique_ptr<Boost>> _boosts;
  std::map<std::string, CollectedIds> _collectedObjects;
  std::set<std::string> _purchases;  // their transactions, and the products that can be had once
  std::shared_ptr<Amount> _ofOwnMap;
  engine::Subject<CollectedObject> _collected;
  engine::Subject<engine::Unit> _changed;
  engine::Property<engine::DateTime> _nextEnergy;
  engine::Scope _watching{*this};
};

}  // namespace app
