// Text styles, from content/config/IndexedListModel.json: a prefix, a suffix and a color.
//
//   const auto& styles = *IndexedListModel::Instance();
//   styles.Get("20", StyleId::TooExpensive);                // "<color=#e0603fff>20</color>"
//   styles.Format("{0:coins} for {1}", 20, "a lamp");        // a style's name in place of a number format
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/text.h"
#include "engine/base/vec.h"
#include "foundation/amounts/amounts.h"
#include "foundation/catalogs/single_asset.h"

namespace app {

enum class StyleId : int {
  None = 0,
  Notice = 1,
  TooExpensive = 99,
  Coins = 100,
  Gems = 101,
  Energy = 102,
  Stars = 103,
};
constexpr auto NamesOf(StyleId) {
  return std::to_array<engine::EnumName<StyleId>>({{StyleId::None, "none"},
                                                   {StyleId::Notice, "notice"},
                                                   {StyleId::TooExpensive, "tooExpensive"},
                                                   {StyleId::Coins, "coins"},
                                                   {StyleId::Gems, "gems"},
                                                   {StyleId::Energy, "energy"},
                                                   {StyleId::Stars, "stars"}});
}
StyleId StyleForAmountKind(foundation::AmountKind kind);

struct TextStyleEntry {
  StyleId Id = StyleId::None;
  bool UseColor = false;
  engine::Color Color{1, 1, 1, 1};
  std::string Prefix;
  std::string Suffix;

  static auto Fields() {
    return engine::FieldList(
        engine::Field("id", &TextStyleEntry::Id, engine::SavedAs<engine::ByName>),
        engine::Field("useColor", &TextStyleEntry::UseColor), engine::Field("color", &TextStyleEntry::Color),
        engine::Field("prefix", &TextStyleEntry::Prefix), engine::Field("suffix", &TextStyleEntry::Suffix));
  }
  std::string Apply(std::string_view text) const;
};

class IndexedListModel final : public foundation::SingleAsset<IndexedListModel> {
 public:
  static auto Fields() { return engine::FieldList(engine::Field("entries", &IndexedListModel::Entries)); }

  const TextStyleEntry* TryFind(StyleId id) const;           // null if there is none
  std::string Get(std::string_view text, StyleId id) const;  // the text itself if there is no such style

  template <class... A>
  std::string Format(std::string_view pattern, const A&... arguments) const {
    return engine::FormatWith(pattern, {engine::FormatArgument(arguments)...}, Formatter());
  }
  engine::FormatSpecs Formatter() const;

  std::vector<TextStyleEntry> Entries;
};

}  // namespace app
