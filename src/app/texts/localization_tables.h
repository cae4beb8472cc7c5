// The files in content/texts/: tables of texts, and fonts for languages whose letters the usual ones lack. Only
// Localization uses these (localization.h).
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/texts/language.h"
#include "engine/assets/asset.h"
#include "engine/graphics/font.h"

namespace engine {
class Label;
}

namespace app {

class LocalizationTable final : public engine::Asset {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("priority", &LocalizationTable::Priority),
                             engine::Field("texts", &LocalizationTable::Texts));
  }

  bool TryGet(Language language, std::string_view key, std::string& text) const;

  std::vector<Language> GetLanguages() const;                            // that have a text here
  std::map<std::string, std::string> GetTable(Language language) const;  // its texts by key
  int GetKeyCount(Language language) const { return static_cast<int>(GetTable(language).size()); }

  int Priority = 0;  // if several tables have a text, the highest wins
  std::map<std::string, std::map<std::string, std::string>, std::less<>> Texts;  // by key, then by language
};

// Refers to one of the engine's own fonts by name, or to another one by address.
struct FontByName {
  static std::string Write(const engine::Ref<engine::Font>& font);
  static void Read(const std::string& name, engine::Ref<engine::Font>& font);
};

struct FontSpec {
  engine::Ref<engine::Font> Font;
  float SizeScale = 1;  // from 0.1 to 10

  static auto Fields() {
    return engine::FieldList(engine::Field("font", &FontSpec::Font, engine::SavedAs<FontByName>),
                             engine::Field("sizeScale", &FontSpec::SizeScale));
  }
  void ApplyTo(engine::Label& label, float designSize) const;
};

struct LanguageFont : FontSpec {
  Language Of = Language::None;

  static auto Fields() {
    return engine::FieldList(engine::Field("language", &LanguageFont::Of, engine::SavedAs<engine::ByName>),
                             FontSpec::Fields());
  }
};

// The replacements for one font, by language.
class FontOverrideSet final : public engine::Asset {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("default", &FontOverrideSet::DefaultSpec),
                             engine::Field("languages", &FontOverrideSet::Languages));
  }

  const FontSpec& GetSpec(Language language) const;

  FontSpec DefaultSpec;  // the font that is replaced
  std::vector<LanguageFont> Languages;
};

}  // namespace app
