// Amounts as players see them: the picture of the kind, then the number, in the kind's color if styled.
//
//   AmountText::SetText(price, {AmountKind::Gems, 5}, true);
#pragma once

#include <string>

#include "foundation/amounts/amounts.h"

namespace engine {
class Label;
}

namespace app {

class AmountText {
 public:
  static std::string Format(const foundation::AmountPair& pair, bool isStyled = false);
  // "3 / 5": the amount out of the value, such as found out of all. An amount of 0 shows the value alone.
  static std::string FormatWithValue(const foundation::AmountPair& pair, int value, bool isStyled = false);

  // Red if the player cannot afford it.
  static std::string FormatPrice(const foundation::AmountPair& price, bool canAfford);

  static void SetText(engine::Label& label, const foundation::AmountPair& pair, bool isStyled = false);
  static void SetTextWithValue(engine::Label& label, const foundation::AmountPair& pair, int value,
                               bool isStyled = false);
};

}  // namespace app
