/*
 * Checks the interpolation with small point lists whose results can be worked out by hand, then
 * the choice of a rule by the converter.
 */
#include "foundation/amounts/amount_converter.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"

namespace foundation {
namespace {

constexpr auto A = AmountKind::Coins;
constexpr auto B = AmountKind::Gems;

// One A is worth 10 B up to 10 A, then 5 B up to 20 A.
const AmountConversionRule Rule{A, B, AmountRounding::Down, AmountRounding::Up, {{0, 0}, {10, 100}, {20, 150}}};

TEST(AmountConversionRule, FollowsItsPointsInBothDirections) {
  for (const auto& [a, b] : {std::pair{5, 50}, {13, 115}, {15, 125}, {25, 150}, {-3, 0}}) {
    EXPECT_EQ(Rule.Convert({A, a}), (AmountPair{B, b}));
  }
  // Backwards it rounds up: 101 B are 10.2 A and become 11, and 75 B are 7.5 A and become 8. 200 B
  // lie beyond the last point and give its 20 A.
  for (const auto& [b, a] : {std::pair{120, 14}, {101, 11}, {200, 20}, {75, 8}}) {
    EXPECT_EQ(Rule.Convert({B, b}), (AmountPair{A, a}));
  }
  EXPECT_THROW(Rule.Convert({AmountKind::Energy, 1}), engine::ArgumentError);
  EXPECT_THROW(AmountConversionRule().ConvertForward(1), engine::OutOfRangeError);
}

TEST(AmountConversionRule, RoundsAsConfigured) {
  AmountConversionRule rule{A, B, AmountRounding::Nearest, {}, {{0, 0}, {2, 125}, {4, 129}}};
  // Halfway between the points is 62.5, which goes to the even 62; with 127 below it is 63.5,
  // which goes to 64.
  EXPECT_EQ(rule.ConvertForward(1).Amount, 62);
  rule.Points[1].y = 127;
  EXPECT_EQ(rule.ConvertForward(1).Amount, 64);
  rule.RoundingAtoB = AmountRounding{7};
  EXPECT_EQ(rule.ConvertForward(1).Amount, 0);
}

TEST(AmountConversionRule, CanHaveASuddenStep) {
  const AmountConversionRule rule{A, B, {}, {}, {{0, 0}, {5, 10}, {5, 20}, {10, 20}}};
  // Of two points with the same A, the search stops at the first, so the step counts only above 5.
  EXPECT_EQ(rule.ConvertForward(5).Amount, 10);
  EXPECT_EQ(rule.ConvertForward(6).Amount, 20);
  EXPECT_EQ(rule.ConvertBackward(15).Amount, 5);
}

TEST(AmountConverter, AlsoUsesRulesBackwards) {
  AmountConverter converter;
  converter.Rules = {Rule};
  // No rule leads from B to A, so the second pass finds this one.
  EXPECT_EQ(converter.Convert({B, 100}, A), (AmountPair{A, 10}));
  EXPECT_THROW(converter.Convert({B, 100}, AmountKind::Energy), engine::KeyMissingError);
}

}  // namespace
}  // namespace foundation
