/*
 * Puts together the sprite tag of an amount's kind and its number, and lets IndexedListModel add
 * the colors. The label methods only set what the Format methods return.
 */
#include "app/texts/amount_text.h"

#include <fmt/format.h>

#include "app/texts/indexed_list_model.h"
#include "engine/ui/graphic.h"
#include "foundation/amounts/amount_kind_catalog.h"

namespace app {

using foundation::AmountKindCatalog;
using foundation::AmountPair;

std::string AmountText::Format(const AmountPair& pair, bool isStyled) {
  std::string number = fmt::to_string(pair.Amount);
  // Only the number is styled; the sprite tag is added outside the style.
  if (isStyled) number = IndexedListModel::Instance()->Get(number, StyleForAmountKind(pair.Kind));
  return AmountKindCatalog::Instance()->GetSpriteTag(pair.Kind) + number;
}

std::string AmountText::FormatWithValue(const AmountPair& pair, int value, bool isStyled) {
  // With a value of 5, an amount of 0 gives the same text as an amount of 5 in Format, without a
  // slash.
  if (pair.Amount == 0) return Format({pair.Kind, value}, isStyled);
  return fmt::format("{} / {}", Format(pair, isStyled), value);
}

std::string AmountText::FormatPrice(const AmountPair& price, bool canAfford) {
  // Formatted without the kind's style, so that TooExpensive is the only style around the sprite
  // tag and number.
  const std::string text = Format(price);
  return canAfford ? text : IndexedListModel::Instance()->Get(text, StyleId::TooExpensive);
}

void AmountText::SetText(engine::Label& label, const AmountPair& pair, bool isStyled) {
  label.SetText(Format(pair, isStyled));
}

void AmountText::SetTextWithValue(engine::Label& label, const AmountPair& pair, int value, bool isStyled) {
  label.SetText(FormatWithValue(pair, value, isStyled));
}

}  // namespace app
