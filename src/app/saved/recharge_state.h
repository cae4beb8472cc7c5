// Charges that come back over time, such as those of a boost: how many there are, and since when the next one grows.
// A state is a value; each change gives a new one.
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

  std::uint8_t Kind = 0;  // names its RechargeDefinition
  int Charges = 0;
  int LevelIndex = NoLevel;
  engine::DateTime StartedAt;

  // Keeps the charges within what the level allows. Without a level there are none.
  static RechargeState Init(std::uint8_t kind, int levelIndex, int charges, engine::DateTime startedAt = {});

  bool HasLevel() const { return LevelIndex >= 0; }
  bool HasCharges() const { return HasLevel() && Charges > 0; }
  bool IsFull() const;                           // ask only with a level
  engine::TimeSpan GetTimeToNextCharge() const;  // below zero when it is overdue; the largest span when none comes
  bool IsChargeDue() const;

  const RechargeDefinition* GetDefinition() const;  // null when there is none for this kind
  const RechargeLevel* GetLevel() const;            // null without a level

  // Adds a charge, also before its time. The next period begins where the last one ended, so that nothing of a long
  // absence is lost.
  RechargeState Refresh() const;
  RechargeState UseCharge() const;
  RechargeState LevelUp() const;      // full again; at the last level nothing changes
  RechargeState EnsureLevel() const;  // the first one, full, for a state without

  bool operator==(const RechargeState&) const = default;

  static auto Fields() {
    return engine::FieldList(
        engine::Field("kind", &RechargeState::Kind), engine::Field("charges", &RechargeState::Charges),
        engine::Field("level", &RechargeState::LevelIndex), engine::Field("startedAt", &RechargeState::StartedAt));
  }
};

}  // namespace app
