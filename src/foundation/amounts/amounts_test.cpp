/*
 * Checks the arithmetic of amounts that carry a kind. Pairs calculate and compare freely within
 * one kind but throw when kinds are mixed. Triples add a capacity that limits gains, and ranges
 * draw random amounts in steps. The only state shared between calls is the engine's random
 * generator, which the range test seeds before it draws.
 */
#include "foundation/amounts/amounts.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/random.h"

namespace foundation {
namespace {

using testing::HasSubstr;

constexpr auto Coins = AmountKind::Coins;
constexpr auto Gems = AmountKind::Gems;

TEST(AmountPair, CalculatesWithinOneKind) {
  EXPECT_EQ((AmountPair{Coins, 5} + AmountPair{Coins, 7}), (AmountPair{Coins, 12}));
  EXPECT_EQ((AmountPair{Coins, 5} - AmountPair{Coins, 7}), (AmountPair{Coins, -2}));
  // The fraction is rounded down, not toward zero: 3.5 becomes 3 here, and -3.5 becomes -4 in the
  // next line.
  EXPECT_EQ((AmountPair{Coins, 7} * 0.5f), (AmountPair{Coins, 3}));
  EXPECT_EQ((AmountPair{Coins, -7} * 0.5f), (AmountPair{Coins, -4}));
  // Pairs wrap around at the int limit, unlike the triples below. The lowest int is written as a
  // difference because 2147483648 does not fit in an int.
  EXPECT_EQ((AmountPair{Coins, 2147483647} + AmountPair{Coins, 1}).Amount, -2147483647 - 1);
  EXPECT_LT((AmountPair{Coins, 5}), (AmountPair{Coins, 7}));
}

TEST(AmountPair, RefusesToMixKinds) {
  const AmountPair coins{Coins, 5}, gems{Gems, 7};
  EXPECT_THROW(coins + gems, engine::ArgumentError);
  EXPECT_THROW(coins - gems, engine::ArgumentError);
  EXPECT_NE(coins, (AmountPair{Gems, 5}));
  try {
    // The comparison itself has to throw, so FAIL is reached only if it returned a value.
    EXPECT_FALSE(coins < gems);
    FAIL();
  } catch (const engine::ArgumentError& error) {
    EXPECT_THAT(error.what(), HasSubstr("5 coins"));
    EXPECT_THAT(error.what(), HasSubstr("7 gems"));
  }
}

TEST(AmountTriple, StaysBetweenZeroAndItsLimit) {
  struct Case {
    AmountTriple stock;
    AmountPair added;
    int expected;
  };
  // A gain stops at the capacity, so 8 + 5 gives 10, but a stock of 12 is not cut back to it. A
  // loss stops at 0. A capacity of 0 means no limit except the largest int, where the sum stays
  // instead of wrapping.
  for (const auto& [stock, added, expected] : {
           Case{{Coins, 8, 10}, {Coins, 5}, 10},
           Case{{Coins, 12, 10}, {Coins, 5}, 12},  // already above its capacity
           Case{{Coins, 12, 10}, {Coins, -5}, 7},
           Case{{Coins, 3, 0}, {Coins, -5}, 0},
           Case{{Coins, 3, 0}, {Gems, 5}, 8},  // kinds do not matter here
           Case{{Coins, 2147483647, 0}, {Coins, 5}, 2147483647},
       }) {
    EXPECT_EQ(stock + added, (AmountTriple{Coins, expected, stock.Capacity})) << ToText(stock);
    EXPECT_EQ(stock - -added, stock + added) << ToText(stock);
  }
  // AddUncapped passes the capacity of 10, since 8 + 5 gives 13.
  EXPECT_EQ((AmountTriple{Coins, 8, 10}.AddUncapped({Coins, 5}).Amount), 13);
}

TEST(AmountTriple, IsComparedByItsAmount) {
  const AmountTriple stock{Coins, 8, 10};
  EXPECT_TRUE(stock >= (AmountPair{Coins, 8}));
  EXPECT_TRUE((AmountPair{Coins, 9}) > stock);
  // The capacities 10 and 5 play no part: 8 is less than 9.
  EXPECT_TRUE(stock < (AmountTriple{Coins, 9, 5}));
  EXPECT_THROW((void)(stock < (AmountPair{Gems, 9})), engine::ArgumentError);
}

TEST(AmountRange, PicksWholeSteps) {
  // A fixed seed makes the draws repeatable, so the check that 10 turns up within 100 of them
  // cannot fail by chance.
  engine::Random::Seed(1);
  bool isMaxReached = false;
  for (int i = 0; i < 100; ++i) {
    const AmountPair drawn = AmountRange{Gems, 0, 10, 5}.Roll();
    EXPECT_EQ(drawn.Amount % 5, 0);
    isMaxReached |= drawn.Amount == 10;
  }
  EXPECT_TRUE(isMaxReached);
  EXPECT_EQ((AmountRange{Gems, 4, 4, 1}.Roll()), (AmountPair{Gems, 4}));
  // A step of 0 yields the lower bound.
  EXPECT_EQ((AmountRange{Gems, 4, 9, 0}.Roll()), (AmountPair{Gems, 4}));
}

}  // namespace
}  // namespace foundation
