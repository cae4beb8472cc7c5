/*
 * Finds texts by key and then by the language's name, and turns a language into a font and size
 * for a label. TryGet is the one lookup in a table: GetTable collects its hits, and GetLanguages
 * keeps the languages that have some. Fonts are saved by name and resolved while reading, so an
 * unknown name fails there and not when a label needs the font.
 */
#include "app/texts/localization_tables.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/assets/asset_type.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/base/maths.h"
#include "engine/ui/graphic.h"

namespace app {

using namespace engine;

bool LocalizationTable::TryGet(Language language, std::string_view key, std::string& text) const {
  const auto found = Texts.find(key);
  if (found == Texts.end()) return false;
  const auto translated = found->second.find(ToText(language));
  if (translated == found->second.end()) return false;
  // An empty text counts as found, and a miss leaves `text` as it was.
  text = translated->second;
  return true;
}

std::vector<Language> LocalizationTable::GetLanguages() const {
  std::vector<Language> languages;
  for (const auto& [language, name] : NamesOf(Language())) {
    if (GetKeyCount(language) > 0) languages.push_back(language);
  }
  return languages;
}

std::map<std::string, std::string> LocalizationTable::GetTable(Language language) const {
  std::map<std::string, std::string> table;
  std::string text;
  for (const auto& [key, texts] : Texts) {
    if (TryGet(language, key, text)) table[key] = text;
  }
  return table;
}

std::string FontByName::Write(const Ref<Font>& font) { return font ? font->Name() : ""; }

void FontByName::Read(const std::string& name, Ref<Font>& font) {
  font = nullptr;
  for (Font* known : {&Font::Default(), &Font::Bold(), &Font::Asian(), &Font::AsianBold()}) {
    if (known->Name() == name) font = known;
  }
  // Assets are searched just when none of the engine's four fonts has the name.
  if (!font) font = Assets::Find<Font>(name);
  if (!font) throw FormatError(fmt::format("there is no font \"{}\"", name));
}

void FontSpec::ApplyTo(Label& label, float designSize) const {
  label.SetFont(Font);
  label.SetFontSize(Clamp(SizeScale, 0.1f, 10.f) * designSize);
}

const FontSpec& FontOverrideSet::GetSpec(Language language) const {
  const auto found = std::ranges::find(Languages, language, &LanguageFont::Of);
  // An entry without a font is passed over as a whole, so its size scale is ignored too.
  return found == Languages.end() || !found->Font ? DefaultSpec : *found;
}

REGISTER_ASSET(LocalizationTable);
REGISTER_ASSET(FontOverrideSet);

}  // namespace app
