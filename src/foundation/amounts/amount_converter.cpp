/*
 * Converts by piecewise linear interpolation. AmountConverter picks a rule by its two kinds, the
 * rule picks a direction, and both directions share Interpolate(), which reads the same points
 * with the coordinates swapped. Each direction has its own rounding, so converting there and back
 * need not return the starting amount.
 */
#include "foundation/amounts/amount_converter.h"

#include <fmt/format.h>

#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"

namespace foundation {

REGISTER_ASSET(AmountConverter);

using engine::Vec2Int;

namespace {

int Round(float value, AmountRounding rounding) {
  switch (rounding) {
    case AmountRounding::Down:
      return engine::FloorToInt(value);
    case AmountRounding::Up:
      return engine::CeilToInt(value);
    case AmountRounding::Nearest:
      return engine::RoundToInt(value);
  }
  // Reached when the value is none of the named ones, which an enum with a fixed underlying type
  // can hold.
  return 0;
}

// `from` and `to` select the two coordinates of the points.
int Interpolate(const std::vector<Vec2Int>& points, int value, int Vec2Int::* from, int Vec2Int::* to,
                AmountRounding rounding) {
  if (points.empty()) throw engine::OutOfRangeError("a conversion of amounts has no points");
  // These two checks also bound the search below: past them the value lies strictly between the
  // ends, so the loop stops at the last point at the latest.
  if (value <= points.front().*from) return points.front().*to;
  if (value >= points.back().*from) return points.back().*to;

  std::size_t next = 1;  // the point before it is below the value, so the two differ
  while (points[next].*from < value) ++next;
  // With the points (0, 0), (10, 100), (20, 150) and the value 13, a is (10, 100) and b is (20,
  // 150): the slope is 5 and the result 3 * 5 + 100 = 115.
  const Vec2Int a = points[next - 1], b = points[next];
  const float slope = static_cast<float>(b.*to - a.*to) / static_cast<float>(b.*from - a.*from);
  return Round(static_cast<float>(value - a.*from) * slope + static_cast<float>(a.*to), rounding);
}

}  // namespace

AmountPair AmountConversionRule::Convert(const AmountPair& amount) const {
  // If both kinds of the rule are the same, it converts forward.
  if (amount.Kind == KindA) return ConvertForward(amount.Amount);
  if (amount.Kind == KindB) return ConvertBackward(amount.Amount);
  throw engine::ArgumentError(fmt::format("a conversion between {} and {} was given {} (kind {})",
                                          engine::ToText(KindA), engine::ToText(KindB), ToText(amount),
                                          static_cast<int>(amount.Kind)));
}

AmountPair AmountConversionRule::ConvertForward(int amountOfA) const {
  return {KindB, Interpolate(Points, amountOfA, &Vec2Int::x, &Vec2Int::y, RoundingAtoB)};
}

AmountPair AmountConversionRule::ConvertBackward(int amountOfB) const {
  return {KindA, Interpolate(Points, amountOfB, &Vec2Int::y, &Vec2Int::x, RoundingBtoA)};
}

AmountPair AmountConverter::Convert(const AmountPair& amount, AmountKind target) const {
  for (const AmountConversionRule& rule : Rules) {
    if (rule.KindA == amount.Kind && rule.KindB == target) return rule.Convert(amount);
  }
  // A separate pass, so that a direct rule late in the list still goes before a reverse one early
  // in it. A kind isn't converted to itself without a rule for that either.
  for (const AmountConversionRule& rule : Rules) {
    if (rule.KindB == amount.Kind && rule.KindA == target) return rule.Convert(amount);
  }
  throw engine::KeyMissingError(fmt::format("no rule converts {} (kind {}) into {} (kind {})", ToText(amount),
                                            static_cast<int>(amount.Kind), engine::ToText(target),
                                            static_cast<int>(target)));
}

}  // namespace foundation
