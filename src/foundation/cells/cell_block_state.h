// The block of ground on a cell: its kind, and how far it is between standing and gone.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/enum_names.h"
#include "engine/base/vec.h"

namespace foundation {

enum class BlockKind : int {
  None = 0,
  Earth = 1,    // the character digs through it
  Stone = 2,    // only a blast breaks it
  Bedrock = 3,  // never breaks, like everything outside the level
  Masonry = 4,  // never breaks
  Ore = 51,     // only a blast breaks it
};
constexpr auto NamesOf(BlockKind) {
  return std::to_array<engine::EnumName<BlockKind>>({{BlockKind::None, "none"},
                                                     {BlockKind::Earth, "earth"},
                                                     {BlockKind::Stone, "stone"},
                                                     {BlockKind::Bedrock, "bedrock"},
                                                     {BlockKind::Masonry, "masonry"},
                                                     {BlockKind::Ore, "ore"}});
}

enum class BlockPhase : int { Standing = 0, Struck = 2, Breaking = 3, Cleared = 4, Unset = 8 };
constexpr auto NamesOf(BlockPhase) {
  return std::to_array<engine::EnumName<BlockPhase>>({{BlockPhase::Standing, "standing"},
                                                      {BlockPhase::Struck, "struck"},
                                                      {BlockPhase::Breaking, "breaking"},
                                                      {BlockPhase::Cleared, "cleared"},
                                                      {BlockPhase::Unset, "unset"}});
}

struct CellBlockState {
  BlockPhase Phase = BlockPhase::Unset;
  BlockKind Kind = BlockKind::None;
  engine::Vec2Int Cell;
  std::uint8_t Variant = 0;  // selects one of the kind's pictures

  bool operator==(const CellBlockState&) const = default;
};
std::string ToText(const CellBlockState& state);  // "standing earth"

struct TileKindRules {
  static constexpr bool IsEarth(BlockKind kind) { return kind == BlockKind::Earth; }
  static constexpr bool IsHard(BlockKind kind) { return kind > BlockKind::Earth; }  // too hard for a pickaxe
  static constexpr bool StandsForEver(BlockKind kind) {
    return kind == BlockKind::Bedrock || kind == BlockKind::Masonry;
  }
  static constexpr bool IsStrikableKind(BlockKind kind) {
    return IsEarth(kind) || kind == BlockKind::Stone || kind == BlockKind::Ore;
  }
};

struct CellBlockRules {
  static constexpr bool IsPastStanding(const CellBlockState& state) { return state.Phase > BlockPhase{1}; }
  // Whether the character can dig the block: only while nothing else is in progress.
  static constexpr bool CanStrike(const CellBlockState& state, int busyCount) {
    return state.Phase == BlockPhase::Standing && TileKindRules::IsEarth(state.Kind) && busyCount == 0;
  }
  // Whether a blast can break the block.
  static constexpr bool CanAct(const CellBlockState& state) {
    return state.Phase == BlockPhase::Standing && TileKindRules::IsStrikableKind(state.Kind);
  }
  static constexpr bool IsShownAnd(const CellBlockState& state, bool flag) {
    return state.Phase < BlockPhase::Cleared && flag;
  }
  // For things that lean on the block: 0 it holds, 1 it is breaking, 2 it is gone.
  static constexpr int TypeToCategory(BlockPhase phase) {
    return phase <= BlockPhase{1} ? 0 : phase <= BlockPhase::Breaking ? 1 : 2;
  }
};

}  // namespace foundation
