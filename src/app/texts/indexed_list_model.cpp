/*
 * Finds a text style by its id and wraps a text in the style's prefix, color tag and suffix. Get
 * does this for one text, and Formatter offers the same to patterns, where the style's name stands
 * after the colon.
 */
#include "app/texts/indexed_list_model.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/base/maths.h"

namespace app {

using namespace engine;
using foundation::AmountKind;

// Kinds without a style of their own give None, which leaves a text as it is unless Entries has an
// entry for None.
StyleId StyleForAmountKind(AmountKind kind) {
  switch (kind) {
    case AmountKind::Energy:
      return StyleId::Energy;
    case AmountKind::Coins:
      return StyleId::Coins;
    case AmountKind::Gems:
      return StyleId::Gems;
    case AmountKind::Stars:
      return StyleId::Stars;
    default:
      return StyleId::None;
  }
}

std::string TextStyleEntry::Apply(std::string_view text) const {
  // Prefix and suffix stay outside the color tag in the colored form too.
  if (!UseColor) return fmt::format("{}{}{}", Prefix, text, Suffix);
  // Clamping keeps each channel at two hex digits: 0.2 becomes 51, or "33", and 1.5 becomes "ff".
  const auto byte = [](float channel) { return RoundToInt(Clamp01(channel) * 255); };
  return fmt::format("{}<color=#{:02x}{:02x}{:02x}{:02x}>{}</color>{}", Prefix, byte(Color.r), byte(Color.g),
                     byte(Color.b), byte(Color.a), text, Suffix);
}

// The first of several entries with the same id wins. The pointer leads into Entries and is no
// longer valid once that vector changes.
const TextStyleEntry* IndexedListModel::TryFind(StyleId id) const {
  const auto found = std::ranges::find(Entries, id, &TextStyleEntry::Id);
  return found == Entries.end() ? nullptr : &*found;
}

std::string IndexedListModel::Get(std::string_view text, StyleId id) const {
  const auto* style = TryFind(id);
  return style ? style->Apply(text) : std::string(text);
}

// The result refers to this model and must not outlive it. For a spec that is not a style's name
// it returns nullopt, so the spec is not taken as a style.
FormatSpecs IndexedListModel::Formatter() const {
  return [this](std::string_view spec, const FormatArgument& argument) -> std::optional<std::string> {
    StyleId id;
    if (!TryParse(spec, id, AnyCase)) return std::nullopt;
    const std::string text = argument.Text();
    // An empty argument stays empty, without a lone prefix or suffix.
    return text.empty() ? text : Get(text, id);
  };
}

REGISTER_ASSET(IndexedListModel);

}  // namespace app
