/*
 * Checks curve values at, between and beyond keys, and sums over steps.
 */
#include "engine/data/curve.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/data/curve_math.h"
#include "engine/data/json.h"

namespace engine {
namespace {

TEST(Curve, PassesItsKeysAndHoldsTheLastValues) {
  // The keys are out of order on purpose; the constructor has to sort them.
  const Curve fade({{2, 0}, {0, 1}});
  EXPECT_EQ(fade.At(-5), 1);
  EXPECT_EQ(fade.At(1), 0.5f);
  EXPECT_GT(fade.At(0.2f), 0.95f) << "eases";
  EXPECT_EQ(fade.At(9), 0);
  EXPECT_EQ(fade.EndTime(), 2);

  // The slope is (6 - 2) / (3 - 1) = 2, so half a second after the first key gives 2 + 1 = 3.
  EXPECT_FLOAT_EQ(Curve::Linear(1, 2, 3, 6).At(1.5f), 3);
  EXPECT_EQ(Curve({{0, 4, 0, INFINITY}, {1, 8}}).At(0.9f), 4) << "a step";
  EXPECT_EQ(Curve().At(3), 0);
  EXPECT_EQ(FromJson<Curve>(ToJson(fade)).At(1), 0.5f);
}

TEST(CurveMath, SumsValuesAtTheStartOfEachStep) {
  EXPECT_EQ(CurveMath::Integrate(Curve::Linear(0, 2, 1, 2), 0.25f), 2);
  // Two steps: 0 * 0.5 + 0.5 * 0.5 = 0.25.
  EXPECT_EQ(CurveMath::Integrate(Curve::Linear(0, 0, 1, 1), 0.5f), 0.25f);
  EXPECT_EQ(CurveMath::Integrate(Curve(), 0.25f), 0);
  EXPECT_THROW(CurveMath::Integrate(Curve(), 0), OutOfRangeError);
}

}  // namespace
}  // namespace engine
