// Texts in the player's language, by key, and the fonts that can show them. docs/texts.md says how to add texts.
//
//   Localization::Get("shutter.open");
//   Localization::Format("offer.quantity", 3);   // "×3": the text is a pattern
//
// Text on screen belongs in a LocalizedText (localized_text.h), which also sets the right font.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/texts/language.h"
#include "engine/base/text.h"
#include "engine/streams/stream.h"

namespace engine {
class Font;
class Label;
}  // namespace engine

namespace app {

class Localization {
 public:
  // Initially that of the device.
  static Language GetLanguage();
  // Saved for the next start. Texts that know their keys are updated at once.
  static void SetLanguage(Language language);
  static void SetLanguage(std::string_view ofSystem) { SetLanguage(MapSystemLanguage(ofSystem)); }
  // Published after each change, for texts that are set by code.
  static const engine::Stream<engine::Unit>& Changed();
  // The game's language for a device that is set to "pt_BR"; English if the game does not have it.
  static Language MapSystemLanguage(std::string_view language);
  static std::string ToSystemLanguage(Language language);

  // A text that is missing in the language is taken from the default one, and logged; failing that, it is the key
  // itself.
  static std::string Get(std::string_view key) { return Get(GetLanguage(), key); }
  static std::string Get(Language language, std::string_view key);

  // The text of `key` with its arguments in place of {0}, {1}. A translation with a broken pattern is logged once, and
  // replaced with that of the default language.
  template <class... A>
  static std::string Format(std::string_view key, const A&... arguments) {
    return FormatWith(key, {engine::FormatArgument(arguments)...});
  }

  // Returns false, and an empty text, if there is none. `fallback` also looks in the default language.
  static bool TryGet(std::string_view key, std::string& text, bool fallback = true, bool log = false) {
    return TryGet(GetLanguage(), key, text, fallback, log);
  }
  static bool TryGet(Language language, std::string_view key, std::string& text, bool fallback = true,
                     bool log = false);

  // The text for `key`, or `name` where there is none: for things that have a name of their own, such as levels.
  static std::string GetOr(std::string_view key, const std::string& name);

  // The text in each language.
  static std::vector<std::pair<Language, std::string>> GetAll(std::string_view key, bool fallback);

  // These give a label the font and size that its language needs, or the first ones that have every character of
  // `text`. `designFont` and `designSize` are those that the label was created with.
  static void ApplyFont(engine::Label& label, const engine::Font& designFont, float designSize);
  static void ApplyFontForText(engine::Label& label, const engine::Font& designFont, std::string_view text,
                               float designSize);

 private:
  static std::string FormatWith(std::string_view key, std::initializer_list<engine::FormatArgument> arguments);
};

}  // namespace app
