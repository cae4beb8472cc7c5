// Charges that refill over time, such as those of a boost: how many there are, and when the current refill started. A
// state is a value; each change returns a new one.
//
//   Property<RechargeState>& boost = wallet.GetBoost(kind);
//   if (boost.Value().HasCharges()) boost.Set(boost.Value().UseCharge());
//   while (boost.Value().IsChargeDue()) boost.Set(boost.Value().Refresh());
#pragma once

#include <cstdint>

#include "engine/base/date_time.h"
#include "engine/data/fields.h"

namespace app {

class RechargeDefinition;
struct RechargeLevel;

struct RechargeState {
  static constexpr int NoLevel = -1;  // not owned yet
  static constexpr int Full = -1;     // as a number of charges for Init

  std::uint8_t Kind = 0;  // identifies its RechargeDefinition
  int Charges = 0;
  int LevelIndex = NoLevel;
  engine::DateTime StartedAt;

  // Limits the charges to what the level allows. Without a level there are none.
  static RechargeState Init(std::uint8_t kind, int levelIndex, int charges, engine::DateTime startedAt = {});

  bool HasLevel() const { return LevelIndex >= 0; }
  bool HasCharges() const { return HasLevel() && Charges > 0; }
  bool IsFull() const;                           // requires a level
  engine::TimeSpan GetTimeToNextCharge() const;  // negative if overdue; the largest span if none is coming
  bool IsChargeDue() const;

  const RechargeDefinition* GetDefinition() const;  // null if this kind has none
  const RechargeLevel* GetLevel() const;            // null without a level

  // Adds a charge, even before it is due. The next period starts where the last one ended, so that a long absence
  // counts in full.
  RechargeState Refresh() const;
  RechargeState UseCharge() const;
  RechargeState LevelUp() const;      // full again; does nothing at the last level
  RechargeState EnsureLevel() const;  // starts at the first level, full, if it has none

  bool operator==(const RechargeState&) const = default;

  static auto Fields() {
    return engine::FieldList(
        engine::Field("kind", &RechargeState::Kind), engine::Field("charges", &RechargeState::Charges),
        engine::Field("level", &RechargeState::LevelIndex), engine::Field("startedAt", &RechargeState::StartedAt));
  }
};

}  // namespace app
