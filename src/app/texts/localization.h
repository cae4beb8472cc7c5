// Texts in the player's language, by key, and the fonts that can show them. docs/texts.md says how to add texts.
//
//   Localization::Get("shutter.open");
//   Localization::Format("offer.quantity", 3);   // "×3": the text is a pattern
//
// On screen they belong on a LocalizedText (localized_text.h), which also brings the right font.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/texts/language.h"
#include "engine/base/text.h"

namespace engine {
class Font;
class Label;
}  // namespace engine

namespace app {

class Localization {
 public:
  // At first that of the device.
  static Language GetLanguage();
  // Kept for the next start. Texts that know their keys follow at once.
  static void SetLanguage(Language language);
  static void SetLanguage(std::string_view ofSystem) { SetLanguage(MapSystemLanguage(ofSystem)); }
  // What the game speaks on a device that is set to "pt_BR"; English when it has not learned that language.
  static Language MapSystemLanguage(std::string_view language);
  static std::string ToSystemLanguage(Language language);

  // What is missing in the language is taken from the default one, and logged; at worst the text is the key itself.
  static std::string Get(std::string_view key) { return Get(GetLanguage(), key); }
  static std::string Get(Language language, std::string_view key);

  // The text of `key` with arguments in the places of {0}, {1}. A translation with a broken pattern is logged once, and
  // the default language steps in.
  template <class... A>
  static std::string Format(std::string_view key, const A&... arguments) {
    return FormatWith(key, {engine::FormatArgument(arguments)...});
  }

  // False, and an empty text, when there is none. `fallback` also looks in the default language.
  static bool TryGet(std::string_view key, std::string& text, bool fallback = true, bool log = false) {
    return TryGet(GetLanguage(), key, text, fallback, log);
  }
  static bool TryGet(Language language, std::string_view key, std::string& text, bool fallback = true,
                     bool log = false);

  // For what has a name of its own, such as levels: its text, or without one that name.
  static std::string GetOr(std::string_view key, const std::string& name);

  // Each language with its text.
  static std::vector<std::pair<Language, std::string>> GetAll(std::string_view key, bool fallback);

  // Give a label the font and size that its language needs, or the first ones that have every character of `text`.
  // `designFont` and `designSize` are those that it was made with, before any such change.
  static void ApplyFont(engine::Label& label, const engine::Font& designFont, float designSize);
  static void ApplyFontForText(engine::Label& label, const engine::Font& designFont, std::string_view text,
                               float designSize);

 private:
  static std::string FormatWith(std::string_view key, std::initializer_list<engine::FormatArgument> arguments);
};

}  // namespace app
