// Converts amounts from one kind to another: the price of the rest of a waiting time, the price of energy.
//
//   const AmountPair price = AmountConverter::Instance()->Convert({AmountKind::Seconds, 45}, AmountKind::Gems);
#pragma once

#include "engine/base/vec.h"
#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/single_asset.h"

namespace foundation {

enum class AmountRounding : int { Down = 0, Up = 1, Nearest = 2 };  // halves to even

// Interpolates between points (amount of A, amount of B), both ascending, and keeps the end values beyond them.
struct AmountConversionRule {
  AmountKind KindA = AmountKind::Energy;
  AmountKind KindB = AmountKind::Energy;
  AmountRounding RoundingAtoB = AmountRounding::Down;
  AmountRounding RoundingBtoA = AmountRounding::Down;
  std::vector<engine::Vec2Int> Points;

  static auto Fields() {
    return engine::FieldList(engine::Field("kindA", &AmountConversionRule::KindA),
                             engine::Field("kindB", &AmountConversionRule::KindB),
                             engine::Field("roundingAtoB", &AmountConversionRule::RoundingAtoB),
                             engine::Field("roundingBtoA", &AmountConversionRule::RoundingBtoA),
                             engine::Field("points", &AmountConversionRule::Points));
  }

  AmountPair Convert(const AmountPair& amount) const;  // to the other kind; throws an ArgumentError for a third
  AmountPair ConvertForward(int amountOfA) const;
  AmountPair ConvertBackward(int amountOfB) const;
};

class AmountConverter final : public SingleAsset<AmountConverter> {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("rules", &AmountConverter::Rules)); }

  // Uses the first rule from one kind to the other, or the first one in reverse. Throws if there is none.
  AmountPair Convert(const AmountPair& amount, AmountKind target) const;

  std::vector<AmountConversionRule> Rules;
};

}  // namespace foundation
