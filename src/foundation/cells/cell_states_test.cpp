/*
 * Checks what can be done to blocks of several kinds and phases, and how competing claims to a
 * cell add up. The block rules are called on temporary values, while each stack test gets a fresh
 * fixture with one stack and two objects. The stack tests are sequences, in which an expected
 * result depends on the calls above it.
 */
#include <gtest/gtest.h>

#include "foundation/cells/cell_block_state.h"
#include "foundation/cells/cell_state_stack.h"

namespace foundation {
namespace {

TEST(CellBlockRules, DefineWhatCanBeDoneToABlock) {
  const auto standing = [](BlockKind kind) { return CellBlockState{BlockPhase::Standing, kind, {}, 0}; };
  EXPECT_TRUE(CellBlockRules::CanStrike(standing(BlockKind::Earth), 0));
  EXPECT_FALSE(CellBlockRules::CanStrike(standing(BlockKind::Earth), 1));
  EXPECT_FALSE(CellBlockRules::CanStrike(standing(BlockKind::Stone), 0));
  EXPECT_TRUE(CellBlockRules::CanAct(standing(BlockKind::Ore)));
  EXPECT_FALSE(CellBlockRules::CanAct(standing(BlockKind::Bedrock)));
  EXPECT_FALSE(CellBlockRules::CanAct({BlockPhase::Struck, BlockKind::Earth, {}, 0}));
  EXPECT_NE(standing(BlockKind::Earth), (CellBlockState{BlockPhase::Standing, BlockKind::Earth, {}, 1}));

  for (const auto& [kind, isHard, isForEver] :
       {std::tuple{BlockKind::Earth, false, false}, {BlockKind::Ore, true, false}, {BlockKind::Masonry, true, true}}) {
    EXPECT_EQ(TileKindRules::IsHard(kind), isHard) << engine::ToText(kind);
    EXPECT_EQ(TileKindRules::StandsForEver(kind), isForEver) << engine::ToText(kind);
  }
  // Phases 4 and 8 share category 2, so the category is not simply half of the phase.
  for (const auto& [phase, category] : {std::pair{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}, {8, 2}}) {
    EXPECT_EQ(CellBlockRules::TypeToCategory(BlockPhase{phase}), category);
  }
}

struct CellStateStackTest : testing::Test {
  CellStateStack stack;
  engine::Object a, b;
};

TEST_F(CellStateStackTest, OpensAndMarksOnce) {
  EXPECT_EQ(stack.GetState(), CellState::Hidden);
  EXPECT_TRUE(stack.Mark());
  EXPECT_FALSE(stack.Mark());
  EXPECT_EQ(stack.GetState(), CellState::Marked);
  EXPECT_TRUE(stack.Open());
  EXPECT_EQ(stack.GetState(), CellState::Open);
}

TEST_F(CellStateStackTest, BlockingObjectsHavePriority) {
  // Being open stays hidden under Blocked and Done, and shows again once the last primary is
  // removed.
  stack.Open();
  EXPECT_TRUE(stack.SetPrimary(a, CellState::Blocked));
  EXPECT_TRUE(stack.SetPrimary(a, CellState::Done));
  // The claim passes from a to b, but the state stays Done, hence false.
  EXPECT_FALSE(stack.SetPrimary(b, CellState::Done));
  EXPECT_FALSE(stack.Remove(a));  // b has replaced it
  EXPECT_EQ(stack.GetState(), CellState::Done);
  EXPECT_TRUE(stack.Remove(b));
  EXPECT_EQ(stack.GetState(), CellState::Open);
}

TEST_F(CellStateStackTest, NeighboursOpenACellUnlessItIsSealed) {
  stack.SetSecondary(a, CellState::Open);
  EXPECT_EQ(stack.GetState(), CellState::Open);
  EXPECT_TRUE(stack.SetPrimary(b, CellState::Sealed));
  EXPECT_EQ(stack.GetState(), CellState::Sealed);
  // The state falls from 6 to 2 here, because a Near neighbour is considered before the maximum is
  // taken.
  EXPECT_TRUE(stack.SetSecondary(a, CellState::Near));
  EXPECT_EQ(stack.GetState(), CellState::Near);
  // Marked has no such precedence, so the maximum of Hidden, Marked and Sealed decides.
  EXPECT_TRUE(stack.SetSecondary(a, CellState::Marked));
  EXPECT_EQ(stack.GetState(), CellState::Sealed);
}

}  // namespace
}  // namespace foundation
