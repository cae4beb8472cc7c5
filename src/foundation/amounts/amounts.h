// Amounts of one kind: prices, rewards, a player's possessions.
//
//   const AmountPair price{AmountKind::Gems, 5};
//   if (wallet.Get(AmountKind::Gems).Value() >= price) ...   // comparing or adding two kinds throws
//   AmountTriple energy{AmountKind::Energy, 38, 40};
//   energy = energy + AmountPair{AmountKind::Energy, 5};  // 40 of 40
#pragma once

#include <compare>
#include <string>

#include "engine/base/enum_names.h"
#include "engine/data/fields.h"

namespace foundation {

enum class AmountKind : int {
  None = -1,
  Energy = 0,
  Coins = 1,
  Gems = 2,
  Stars = 3,
  Seconds = 200,  // time that can be bought
};
constexpr auto NamesOf(AmountKind) {
  return std::to_array<engine::EnumName<AmountKind>>({{AmountKind::None, "none"},
                                                      {AmountKind::Energy, "energy"},
                                                      {AmountKind::Coins, "coins"},
                                                      {AmountKind::Gems, "gems"},
                                                      {AmountKind::Stars, "stars"},
                                                      {AmountKind::Seconds, "seconds"}});
}

struct AmountPair {
  AmountKind Kind = AmountKind::Energy;
  int Amount = 0;

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &AmountPair::Kind), engine::Field("amount", &AmountPair::Amount));
  }
  AmountPair operator+(const AmountPair& other) const;
  AmountPair operator-(const AmountPair& other) const { return *this + -other; }
  AmountPair operator-() const { return {Kind, -Amount}; }
  AmountPair operator*(int factor) const { return {Kind, Amount * factor}; }
  AmountPair operator*(float factor) const;  // rounded down
  bool operator==(const AmountPair&) const = default;
};
// Throws an ArgumentError if the kinds differ.
std::strong_ordering operator<=>(const AmountPair& a, const AmountPair& b);
std::string ToText(const AmountPair& pair);  // "5 gems"

// A stock that holds up to `Capacity`, or any amount if that is 0. It may exceed its capacity, such as after a gift:
// adding then changes nothing. Compared by amount, like a pair.
struct AmountTriple {
  AmountKind Kind = AmountKind::Energy;
  int Amount = 0;
  int Capacity = 0;

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &AmountTriple::Kind), engine::Field("amount", &AmountTriple::Amount),
                             engine::Field("capacity", &AmountTriple::Capacity));
  }
  AmountPair Pair() const { return {Kind, Amount}; }
  operator AmountPair() const { return Pair(); }

  // These ignore the other amount's kind, and stay between 0 and the limit.
  AmountTriple operator+(const AmountPair& added) const;
  AmountTriple operator-(const AmountPair& taken) const;
  AmountTriple AddUncapped(const AmountPair& added) const;
  bool operator==(const AmountTriple&) const = default;
};
std::string ToText(const AmountTriple& triple);  // "38 of 40 energy"

// A random reward.
struct AmountRange {
  AmountKind Kind = AmountKind::Energy;
  int Min = 0;
  int Max = 0;
  int Step = 1;

  static auto Fields() {
    return engine::FieldList(engine::Field("kind", &AmountRange::Kind), engine::Field("min", &AmountRange::Min),
                             engine::Field("max", &AmountRange::Max), engine::Field("step", &AmountRange::Step));
  }
  AmountPair Roll() const;  // Min plus a number of steps; rounding may reach Max
};

}  // namespace foundation
