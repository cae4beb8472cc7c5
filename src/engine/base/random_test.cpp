/*
 * Checks that a seed fixes the sequence and that both kinds of range respect their bounds.
 */
#include "engine/base/random.h"

#include <gtest/gtest.h>

#include <set>

namespace engine {
namespace {

TEST(Random, RepeatsItsValuesForTheSameSeed) {
  Random::Seed(7);
  const int first = Random::Range(0, 1'000'000), second = Random::Range(0, 1'000'000);
  Random::Seed(7);
  EXPECT_EQ(Random::Range(0, 1'000'000), first);
  EXPECT_EQ(Random::Range(0, 1'000'000), second);
  EXPECT_NE(first, second);
}

TEST(Random, StaysInsideItsBounds) {
  // A fixed seed keeps the outcome from depending on luck.
  Random::Seed(1);
  std::set<int> drawn;
  for (int i = 0; i < 200; ++i) {
    drawn.insert(Random::Range(-1, 2));
    const float f = Random::Range(2.f, 3.f);
    EXPECT_TRUE(f >= 2 && f <= 3);
    // The distance, 2^32 - 1, exceeds an int, so this fails if the calculation is narrowed to 32
    // bits.
    EXPECT_LT(Random::Range(INT32_MIN, INT32_MAX), INT32_MAX);
  }
  EXPECT_EQ(drawn, (std::set{-1, 0, 1}));
  // An empty range returns its start.
  EXPECT_EQ(Random::Range(3, 3), 3);
}

}  // namespace
}  // namespace engine
