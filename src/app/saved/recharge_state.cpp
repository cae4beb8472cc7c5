/*
 * Computes the states of recharging items from their definitions and the current time. Init limits
 * the charges to the level, and Refresh, UseCharge, LevelUp and EnsureLevel build their changed
 * states with it. Nothing runs in the background: a refill is only a start time, compared with the
 * clock when someone asks, and the caller stores the state returned.
 */
#include "app/saved/recharge_state.h"

#include <algorithm>

#include "app/saved/recharge_definition.h"
#include "engine/assets/asset_type.h"
#include "engine/base/log.h"
#include "foundation/ticks/time_shortcut.h"

namespace app {

using engine::TimeSpan;
using foundation::TimeShortcut;

REGISTER_ASSET(RechargeDefinition);
REGISTER_ASSET(RechargeCatalog);

engine::Ref<RechargeDefinition> RechargeDefinition::FindById(std::uint8_t kind) {
  return RechargeCatalog::FindFirst([kind](const RechargeDefinition& definition) { return definition.Kind == kind; });
}

const RechargeLevel& RechargeDefinition::GetLevel(int index) const {
  if (Levels.empty()) throw engine::OutOfRangeError("recharge definition \"" + Key + "\": no levels");
  // With three levels, index 7 gives the last one, 2, and -1 gives 0.
  return Levels[std::clamp(index, 0, GetLastLevelIndex())];
}

RechargeState RechargeState::Init(std::uint8_t kind, int levelIndex, int charges, engine::DateTime startedAt) {
  RechargeState state{kind, levelIndex < 0 ? 0 : charges, levelIndex, startedAt};
  if (levelIndex < 0 || charges == 0) return state;
  const auto definition = RechargeDefinition::FindById(kind);
  if (!definition) {
    engine::Log::Error("no recharge definition for kind {}", kind);
    return state;
  }
  const int most = definition->GetLevel(levelIndex).GetMaxCharges();
  // A negative number such as Full means as many as the level allows; with a limit of 3, 5 becomes
  // 3.
  state.Charges = charges < 0 ? most : std::min(charges, most);
  return state;
}

const RechargeDefinition* RechargeState::GetDefinition() const { return RechargeDefinition::FindById(Kind).Get(); }

const RechargeLevel* RechargeState::GetLevel() const {
  if (!HasLevel()) {
    engine::Log::Error("recharge state of kind {}: it has no level", Kind);
    return nullptr;
  }
  const RechargeDefinition* definition = GetDefinition();
  return definition ? &definition->GetLevel(LevelIndex) : nullptr;
}

bool RechargeState::IsFull() const {
  const RechargeLevel* level = GetLevel();
  return !level || Charges >= level->GetMaxCharges();  // without a level, it never refills
}

TimeSpan RechargeState::GetTimeToNextCharge() const {
  // IsFull is also true when no level is found, so GetLevel cannot be null below.
  if (!HasLevel() || IsFull()) return TimeSpan::Max();
  return StartedAt + TimeSpan::FromSeconds(GetLevel()->Period) - TimeShortcut::Now();
}

bool RechargeState::IsChargeDue() const { return GetTimeToNextCharge() < TimeSpan(); }

RechargeState RechargeState::Refresh() const {
  if (!HasLevel() || IsFull()) return *this;
  const engine::DateTime end = StartedAt + TimeSpan::FromSeconds(GetLevel()->Period);
  // With a period of 60 seconds and a start at 0, refreshing at 150 moves the start to 60, then to
  // 120, leaving 30 seconds to wait. For an early refresh, Now keeps the start out of the future.
  return Init(Kind, LevelIndex, Charges + 1, std::min(end, TimeShortcut::Now()));
}

RechargeState RechargeState::UseCharge() const {
  if (!HasCharges()) return *this;
  // A full state has no refill running, so the period starts now. Otherwise the running one goes
  // on, and using another charge does not delay it.
  return Init(Kind, LevelIndex, Charges - 1, IsFull() ? TimeShortcut::Now() : StartedAt);
}

RechargeState RechargeState::LevelUp() const {
  const RechargeDefinition* definition = GetDefinition();
  if (!HasLevel() || !definition || LevelIndex >= definition->GetLastLevelIndex()) return *this;
  return Init(Kind, LevelIndex + 1, Full);
}

RechargeState RechargeState::EnsureLevel() const { return HasLevel() ? *this : Init(Kind, 0, Full); }

}  // namespace app
