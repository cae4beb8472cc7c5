/*
 * Looks up texts by key in the loaded tables, first in the wanted language and then in the default
 * one, and fills in patterns. Tables, fonts and the current language are held in one Texts system,
 * which loads its assets at the first use. A change of language is stored there and saved before
 * texts on screen and subscribers are told. Missing or broken texts are logged and end, at worst,
 * in the key being shown.
 */
#include "app/texts/localization.h"

#include <algorithm>
#include <set>

#include "app/app_settings.h"
#include "app/texts/localization_tables.h"
#include "app/texts/localized_text.h"
#include "engine/assets/assets.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/preferences.h"
#include "engine/device/device.h"
#include "engine/objects/scenes.h"
#include "engine/streams/subject.h"

namespace app {

using namespace engine;

namespace {

constexpr auto Folder = "texts";

// Everything that is loaded, for the lifetime of the stage.
struct Texts final : System {
  static Texts& Get() {
    auto& texts = GetSystem<Texts>();
    // The flag is set before loading starts, so Load runs once for this system.
    if (!std::exchange(texts.isLoaded, true)) texts.Load();
    return texts;
  }

  void Load() {
    tables = Assets::FindAll<LocalizationTable>(Folder);
    // TryGet takes the first hit, so a table of higher priority overrides the others key by key.
    // The stable sort keeps tables of equal priority in the order in which they were found.
    std::ranges::stable_sort(tables, std::greater(), &LocalizationTable::Priority);
    for (const auto* table : tables) CheckLanguages(*table);
    fontSets = Assets::FindAll<FontOverrideSet>(Folder);
  }

  // Only reports misspelled languages; the table stays in use.
  static void CheckLanguages(const LocalizationTable& table) {
    for (const auto& [key, translations] : table.Texts) {
      for (const auto& [language, text] : translations) {
        Language known;
        if (!TryParse(language, known)) {
          Log::Error("{}/{}.json: \"{}\": there is no language \"{}\"", Folder, table.Name(), key, language);
        }
      }
    }
  }

  bool isLoaded = false;
  std::vector<LocalizationTable*> tables;  // highest priority first
  std::vector<FontOverrideSet*> fontSets;
  Language language = Language::None;  // not known yet
  Subject<Unit> changed;
  // Holds whole messages, so a broken pattern that is formatted again and again gives one line for
  // each distinct problem.
  std::set<std::string> brokenPatterns;  // already logged
};
REGISTER_SYSTEM(Texts, Containers);

Language DefaultLanguage() { return AppSettings::GetLocalizationSettings().DefaultLanguage; }

}  // namespace

// --- Languages

Language Localization::GetLanguage() {
  // A reference, so the language found below is kept for later calls.
  Language& language = Texts::Get().language;
  if (language == Language::None) {
    const auto ofDevice = static_cast<int>(MapSystemLanguage(Device::Get().language));
    // A saved choice wins over the device. The device's language is not saved here, so until
    // SetLanguage is called the game follows the device at each start.
    language =
        static_cast<Language>(Preferences::GetInt(AppSettings::GetLocalizationSettings().PreferenceKey, ofDevice));
  }
  return language;
}

void Localization::SetLanguage(Language language) {
  // Stored first, because whatever reacts below may ask GetLanguage. Subscribers come last and
  // find each LocalizedText already updated.
  Texts::Get().language = language;
  Preferences::Set(AppSettings::GetLocalizationSettings().PreferenceKey, static_cast<int>(language));
  for (auto* text : Scenes::FindAll<LocalizedText>()) text->OnLanguageChanged();
  Texts::Get().changed.Publish();
}

const Stream<Unit>& Localization::Changed() { return Texts::Get().changed; }

Language Localization::MapSystemLanguage(std::string_view language) {
  // Cuts off region and encoding: "pt_BR.UTF-8" becomes "pt". Without a separator the whole name
  // is kept.
  const std::string_view name = language.substr(0, language.find_first_of("_-.@"));
  if (name == "be" || name == "uk") return Language::Russian;  // which is closer than English
  auto known = Language::English;
  return TryParse(name, known) ? known : Language::English;
}

std::string Localization::ToSystemLanguage(Language language) {
  // None has no short name, so English stands in for it.
  return ToText(language == Language::None ? Language::English : language);
}

// --- Texts

std::string Localization::Get(Language language, std::string_view key) {
  std::string text;
  return TryGet(language, key, text, true, true) ? text : std::string(key);
}

// Tries the tables by priority, then calls itself once with the default language. For a key
// missing in French, with English as the default, it warns about French, searches English, and
// logs an error if that fails too.
bool Localization::TryGet(Language language, std::string_view key, std::string& text, bool fallback, bool log) {
  text.clear();
  for (const auto* table : Texts::Get().tables) {
    if (table->TryGet(language, key, text)) return true;
  }
  // Ends the recursion: after the default language there is nothing left to try, whatever
  // `fallback` says.
  if (language == DefaultLanguage()) {
    if (log) Log::Error("text \"{}\" is missing, also in {}", key, ToText(language));
    return false;
  }
  if (log) Log::Warning("text \"{}\" is missing in {}", key, ToText(language));
  return fallback && TryGet(DefaultLanguage(), key, text, true, log);
}

std::string Localization::GetOr(std::string_view key, const std::string& name) {
  std::string text;
  // A missing text is normal here and not logged. A text in the default language still comes
  // before `name`.
  return TryGet(key, text) ? text : name;
}

std::vector<std::pair<Language, std::string>> Localization::GetAll(std::string_view key, bool fallback) {
  std::vector<std::pair<Language, std::string>> all;
  for (const auto& [language, name] : NamesOf(Language())) {
    std::string text;
    // With `fallback`, a language without a translation is listed with the default language's
    // text; without it, the language is left out. Empty texts are left out either way.
    if (TryGet(language, key, text, fallback) && !text.empty()) all.emplace_back(language, std::move(text));
  }
  return all;
}

std::string Localization::FormatWith(std::string_view key, std::initializer_list<FormatArgument> arguments) {
  // The second round is reached only if the first pattern could not be filled in; a missing text
  // was already replaced inside Get. If both patterns are broken, the key is returned.
  for (const Language language : {GetLanguage(), DefaultLanguage()}) {
    try {
      return engine::FormatWith(Get(language, key), arguments);
    } catch (const FormatError& error) {
      const std::string problem = fmt::format("text \"{}\" in {}: {}", key, ToText(language), error.what());
      // insert reports whether the message is new, so repeated failures stay quiet.
      if (Texts::Get().brokenPatterns.insert(problem).second) Log::Error("{}", problem);
    }
  }
  return std::string(key);
}

// --- Fonts

void Localization::ApplyFont(Label& label, const Font& designFont, float designSize) {
  for (const auto* set : Texts::Get().fontSets) {
    // A set belongs to the design font that its default spec names. Only the first matching set is
    // used; without one the label keeps its font and size.
    if (!set->DefaultSpec.Font || set->DefaultSpec.Font->Name() != designFont.Name()) continue;
    set->GetSpec(GetLanguage()).ApplyTo(label, designSize);
    return;
  }
}

// Chooses by the characters of the text, not by the player's language: first the set's default
// font, then those of its languages in order. If no font of a matching set has them all, later
// sets for the same design font are tried, and finally the label is left unchanged.
void Localization::ApplyFontForText(Label& label, const Font& designFont, std::string_view text, float designSize) {
  for (const auto* set : Texts::Get().fontSets) {
    if (!set->DefaultSpec.Font || set->DefaultSpec.Font->Name() != designFont.Name()) continue;
    if (set->DefaultSpec.Font->HasAll(text)) return set->DefaultSpec.ApplyTo(label, designSize);
    for (const auto& spec : set->Languages) {
      if (!spec.Font || !spec.Font->HasAll(text)) continue;
      spec.ApplyTo(label, designSize);
      return;
    }
  }
}

}  // namespace app
