/*
 * Implements the arithmetic of amounts. Pairs insist on equal kinds when added or ordered, while
 * stocks pass through Add(), which clamps the result between 0 and a limit that the calling
 * operator chooses.
 */
#include "foundation/amounts/amounts.h"

#include <fmt/format.h>

#include <cstdint>
#include <limits>

#include "engine/base/errors.h"
#include "engine/base/maths.h"
#include "engine/base/random.h"

namespace foundation {

namespace {

constexpr int MaxAmount = std::numeric_limits<int>::max();

void CheckKinds(const AmountPair& a, const AmountPair& b) {
  if (a.Kind != b.Kind)
    throw engine::ArgumentError(fmt::format("{} and {} are of different kinds", ToText(a), ToText(b)));
}

// Added in 64 bits: an overflow would empty the stock.
AmountTriple Add(const AmountTriple& stock, std::int64_t added, int limit) {
  const auto amount = engine::Clamp<std::int64_t>(stock.Amount + added, 0, limit);
  return {stock.Kind, static_cast<int>(amount), stock.Capacity};
}

// A stock above its capacity is its own limit: 45 of 40 stays at 45 when 5 are added, where a
// limit of 40 would take 5 away.
int LimitOf(const AmountTriple& stock) {
  return stock.Capacity > 0 ? engine::Max(stock.Amount, stock.Capacity) : MaxAmount;
}

}  // namespace

AmountPair AmountPair::operator+(const AmountPair& other) const {
  CheckKinds(*this, other);
  return {Kind, Amount + other.Amount};
}

// Rounds towards the lower number, also below zero: -5 * 0.5 gives -3.
AmountPair AmountPair::operator*(float factor) const {
  return {Kind, engine::FloorToInt(static_cast<float>(Amount) * factor)};
}

// Unlike this, == doesn't throw for different kinds but is just false.
std::strong_ordering operator<=>(const AmountPair& a, const AmountPair& b) {
  CheckKinds(a, b);
  return a.Amount <=> b.Amount;
}

std::string ToText(const AmountPair& pair) { return fmt::format("{} {}", pair.Amount, engine::ToText(pair.Kind)); }

AmountTriple AmountTriple::operator+(const AmountPair& added) const { return Add(*this, added.Amount, LimitOf(*this)); }

AmountTriple AmountTriple::operator-(const AmountPair& taken) const {
  // Widened before the minus, since the lowest int has no positive counterpart in 32 bits.
  return Add(*this, -std::int64_t{taken.Amount}, LimitOf(*this));
}

AmountTriple AmountTriple::AddUncapped(const AmountPair& added) const { return Add(*this, added.Amount, MaxAmount); }

std::string ToText(const AmountTriple& triple) {
  return fmt::format("{} of {} {}", triple.Amount, triple.Capacity, engine::ToText(triple.Kind));
}

AmountPair AmountRange::Roll() const {
  // Without a span the reward is fixed, and a step of 0 must not reach the division below.
  if (Max <= Min || Step == 0) return {Kind, Min};
  const int drawn = engine::Random::Range(Min, Max);
  // Snaps the draw to the nearest step: with Min 10, Max 20 and Step 5, a 13 is 0.6 steps, rounded
  // to 1, and gives 15.
  const int steps = engine::RoundToInt(static_cast<float>(drawn - Min) / static_cast<float>(Step));
  return {Kind, Min + Step * steps};
}

}  // namespace foundation
