/*
 * Decides whether a boost can be used, pays for it and keeps track of the logic it created. Spawn
 * asks CanSpawn, lets the factory build the logic and then takes the price and the charge from the
 * wallet; starting the logic is left to the caller. A timer refreshes the recharge states once a
 * second, and a level reset stops whatever is still live.
 */
#include "gameplay/level/charge_spawner.h"

#include <algorithm>

#include "board/object_state_registry.h"
#include "engine/base/log.h"
#include "engine/streams/timer.h"
#include "foundation/amounts/amount_defaults.h"
#include "gameplay/level/spawned_bodies.h"

namespace gameplay {

using app::RechargeState;
using engine::Log;

namespace {

constexpr std::uint8_t HelmetKind = 1;

// The character is sheltered for a while after a hit. A helmet put on then would be lost at once.
bool IsSheltered(const CharacterContext& character) {
  const auto body = character.Body.Value();
  return body && body->Status->IsBlocked.Value();
}

}  // namespace

std::shared_ptr<SpawnedObjectLogic> SpawnLogicFactory::CreateForKind(std::uint8_t kind, int level,
                                                                     CharacterContext& owner) {
  const auto definition = app::RechargeDefinition::FindById(kind);
  if (definition) {
    // A kind that has a definition but no case here ends in the same error as one without a
    // definition.
    switch (kind) {
      case 0:
        return std::make_shared<SpawnedBodyLogic>(*definition, level, owner);
      case 1:
        return std::make_shared<SpawnedCommandLogic>(*definition, level, owner);
      case 2:
        return std::make_shared<SpawnedStreamLogic>(*definition, level, owner);
      case 3:
      case 4:
      case 5:
        return std::make_shared<SpawnedParticleBodyLogic>(*definition, level, owner);
      default:
        break;
    }
  }
  Log::Error("there is no boost of kind {}", kind);
  return nullptr;
}

ChargeSpawner::ChargeSpawner(app::Wallet& wallet, const foundation::AmountDefaults& prices, CharacterContext* owner,
                             board::LevelObjectStates* level, const flow::AreaContext* areas)
    : _wallet(wallet), _isTrial(areas && areas->IsTrial()), _price(prices.UseBoost), _owner(owner) {
  // Settled once, at construction: a later change of area alters neither the price nor the use of
  // charges.
  if (_isTrial) _price.Amount = 0;
  if (level) level->Reset.Subscribe(*this, [this] { StopAll(); });
  RefreshAll();
  engine::Interval(engine::RealSeconds(1)).Subscribe(*this, [this] { RefreshAll(); });
}

// Ends the subscriptions while the members their callbacks use still exist; the base destructor
// runs after those are gone.
ChargeSpawner::~ChargeSpawner() { End(); }

void ChargeSpawner::RefreshAll() const {
  for (auto* boost : _wallet.GetBoostValues()) {
    while (boost->Value().IsChargeDue()) boost->Set(boost->Value().Refresh());
  }
}

void ChargeSpawner::ResetAll() {
  for (auto* boost : _wallet.GetBoostValues()) {
    boost->Set(RechargeState::Init(boost->Value().Kind, RechargeState::NoLevel, 0));
  }
}

bool ChargeSpawner::Unlock(std::uint8_t kind) {
  auto& boost = GetState(kind);
  if (boost.Value().HasLevel()) return false;
  boost.Set(boost.Value().EnsureLevel());
  return true;
}

bool ChargeSpawner::LevelUp(std::uint8_t kind) {
  auto& boost = GetState(kind);
  const int level = boost.Value().LevelIndex;
  boost.Set(boost.Value().LevelUp());
  return boost.Value().LevelIndex > level;
}

bool ChargeSpawner::CanSpawn(std::uint8_t kind) const {
  const RechargeState& state = GetState(kind).Value();
  if (!_owner || !state.HasCharges() || !_wallet.CanAfford(_price)) return false;
  if (kind == HelmetKind && IsSheltered(*_owner)) return false;
  if (state.GetDefinition()->AllowsSeveral) return true;
  // Stopped entries stay in the list until the next successful Spawn, so they must be skipped
  // here.
  return std::ranges::none_of(_live, [kind](const Live& live) { return live.kind == kind && !live.HasStopped(); });
}

std::shared_ptr<SpawnedObjectLogic> ChargeSpawner::Spawn(std::uint8_t kind) {
  if (!CanSpawn(kind)) {
    Log::Error("a boost of kind {} cannot be used now", kind);
    return nullptr;
  }
  auto& boost = GetState(kind);
  auto logic = SpawnLogicFactory::CreateForKind(kind, boost.Value().LevelIndex, *_owner);
  // Nothing has been spent at this point, so a kind without logic costs nothing.
  if (!logic) return nullptr;
  _wallet.AddAmount(-_price);
  if (!_isTrial) boost.Set(boost.Value().UseCharge());
  std::erase_if(_live, [](const Live& live) { return live.HasStopped(); });
  _live.push_back({kind, logic});
  return logic;
}

void ChargeSpawner::StopAll() {
  // The list is emptied first, so a Stop that leads back to this spawner cannot change the list
  // being walked.
  const auto all = std::exchange(_live, {});
  for (const Live& live : all) live.logic->Stop();
}

}  // namespace gameplay
