/*
 * Supplies the two shared blocks used where a position has none of its own, and turns a block's
 * state into its saved record.
 */
#include "world/placing/cell_block_model.h"

namespace world {

using foundation::BlockKind;
using foundation::BlockPhase;

namespace {

std::shared_ptr<CellBlockModel> Make(BlockPhase phase, BlockKind kind) {
  auto model = std::make_shared<CellBlockModel>();
  model->State.Set({.Phase = phase, .Kind = kind, .Cell = {}});
  return model;
}

}  // namespace

const std::shared_ptr<CellBlockModel>& CellBlockModel::Cleared() {
  // Built on the first call and then shared by every caller, so setting State on it would change
  // all those positions at once.
  static const auto model = Make(BlockPhase::Cleared, BlockKind::None);
  return model;
}

const std::shared_ptr<CellBlockModel>& CellBlockModel::Bedrock() {
  static const auto model = Make(BlockPhase::Standing, BlockKind::Bedrock);
  return model;
}

app::CellBlockRecord CellBlockModel::ToRecord() const {
  const auto& state = State.Value();
  // A cleared block is saved as None whatever kind its state still names; Variant is written
  // unchanged.
  const BlockKind kind = state.Phase == BlockPhase::Cleared ? BlockKind::None : state.Kind;
  return {.Kind = static_cast<int>(kind), .Variant = state.Variant};
}

}  // namespace world
