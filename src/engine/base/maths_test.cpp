/*
 * Pins down the edge cases callers rely on: ties, swapped bounds, NaN, overflow, zero vectors and
 * the direction of turns.
 */
#include "engine/base/maths.h"

#include <gtest/gtest.h>

#include "engine/base/vec.h"

namespace engine {
namespace {

constexpr float NaN = std::numeric_limits<float>::quiet_NaN();

TEST(Maths, RoundsHalvesToTheEvenNeighbour) {
  EXPECT_EQ(Round(0.5f), 0);
  EXPECT_EQ(Round(1.5f), 2);
  EXPECT_EQ(RoundToInt(2.5f), 2);
}

TEST(Maths, IsDefinedForEveryInput) {
  // With swapped bounds the lower one wins, because it is compared first.
  EXPECT_EQ(Clamp(5, 10, 0), 10);
  EXPECT_EQ(Min(NaN, 3.f), 3);
  EXPECT_EQ(ToInteger(3e9f), INT32_MAX);
  EXPECT_EQ(ToInteger(-3e9f), INT32_MIN);
  EXPECT_EQ(ToInteger(NaN), 0);
  // The largest 64-bit integer is about 9.22e18, so this must saturate.
  EXPECT_EQ(ToInteger<std::int64_t>(1e19), INT64_MAX);
  EXPECT_EQ(Angle({}, {1, 0}), 0);
  EXPECT_EQ((Vec2{1e-6f, 0}).Normalized(), Vec2());
}

TEST(Maths, VectorsTolerateRoundingButSameDoesNot) {
  const Vec2 a{1, 1}, b{1.000001f, 1};
  EXPECT_TRUE(a == b);
  EXPECT_FALSE(Same(a, b));
  // NaN differs from itself under ==, but Same has to treat it as unchanged.
  EXPECT_TRUE(Same(NaN, NaN));
}

TEST(Maths, SmoothDampArrivesWithoutOvershoot) {
  float value = 0, velocity = 0;
  value = SmoothDamp(value, 10, velocity, 0.3f, 0);
  EXPECT_EQ(value, 0);
  // 200 steps of 0.02 make 4 seconds, over 13 times the smoothing time, so the rest must be tiny.
  for (int i = 0; i < 200; ++i) {
    value = SmoothDamp(value, 10, velocity, 0.3f, 0.02f);
    ASSERT_LE(value, 10);
  }
  EXPECT_NEAR(value, 10, 0.001f);
}

TEST(Maths, AnglesTurnTheShortWay) {
  EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
  EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
  EXPECT_FLOAT_EQ(SignedAngle({1, 0}, {0, 1}), 90);
  // Swapping the vectors flips the sign: turning from x to y is positive.
  EXPECT_FLOAT_EQ(SignedAngle({0, 1}, {1, 0}), -90);
}

}  // namespace
}  // namespace engine
