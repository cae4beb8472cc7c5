// Uses the player's boosts: charges come back over time, and each one spent does something for the character. Where
// there is no character, such as on the map, boosts only recharge.
//
//   if (boosts.CanSpawn(kind)) boosts.Spawn(kind)->Start();
#pragma once

#include <cstdint>
#include <vector>

#include "app/saved/wallet.h"
#include "flow/area_context.h"
#include "gameplay/level/spawned_object_logic.h"

namespace board {
struct LevelObjectStates;
}

namespace gameplay {

// The kinds of boosts: 0 is a thrown bomb, 1 a second helmet, 2 a flight, 3 to 5 are rockets.
struct SpawnLogicFactory {
  // Logs an error and returns null if there is no such kind.
  static std::shared_ptr<SpawnedObjectLogic> CreateForKind(std::uint8_t kind, int level, CharacterContext& owner);
};

class ChargeSpawner final : public engine::Owner {
 public:
  // Everything spawned ends when the level starts over.
  ChargeSpawner(app::Wallet& wallet, const foundation::AmountDefaults& prices, CharacterContext* owner,
                board::LevelObjectStates* level, const flow::AreaContext* areas);
  ~ChargeSpawner();

  app::Wallet::Boost& GetState(std::uint8_t kind) const { return _wallet.GetBoost(kind); }
  std::vector<app::Wallet::Boost*> GetAllStates() const { return _wallet.GetBoostValues(); }
  const foundation::AmountPair& Price() const { return _price; }  // of each use

  void ResetAll();  // as if the player had never had a boost; for testing the game

  // These return false when there is nothing left to do.
  bool Unlock(std::uint8_t kind);
  bool LevelUp(std::uint8_t kind);

  // Most boosts allow one at a time.
  bool CanSpawn(std::uint8_t kind) const;
  // Spends a charge and the price. If that is impossible, spends nothing and returns null.
  std::shared_ptr<SpawnedObjectLogic> Spawn(std::uint8_t kind);

 private:
  struct Live {
    std::uint8_t kind;
    std::shared_ptr<SpawnedObjectLogic> logic;

    bool HasStopped() const { return logic->State().Value() == SpawnState::Stopped; }
  };

  void RefreshAll() const;
  void StopAll();

  app::Wallet& _wallet;
  bool _isTrial;  // uses no charges
  foundation::AmountPair _price;
  CharacterContext* _owner;
  std::vector<Live> _live;
};

}  // namespace gameplay
