/*
 * Converts between UTF-8 and UTF-16 and changes letter case independently of the program's locale.
 * Both conversions keep unpaired surrogates, so a text can be cut between any two units and joined
 * again; the case functions replace them, like other invalid input, by U+FFFD.
 */
#include "engine/base/unicode.h"

#include <clocale>
#include <cwctype>
#include <iterator>

#include <utf8.h>

namespace engine {
namespace {

// Covers the letters of all languages, and leaves the program's own locale alone.
locale_t Letters() {
  // Created at the first call and kept until the program ends.
  static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  return locale;
}

bool IsHalf(char32_t unit) { return unit >= 0xD800 && unit < 0xE000; }

// An unpaired surrogate, encoded like a character.
bool IsLoneHalf(std::string_view text) {
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  return text.size() >= 3 && byte(0) == 0xED && byte(1) >= 0xA0 && byte(1) < 0xC0 && byte(2) >= 0x80 && byte(2) < 0xC0;
}

template <class Change>
std::string ChangeLetters(std::string_view text, Change change) {
  std::string result;
  // utf8to32 throws for invalid text, so that is replaced first.
  for (const char32_t letter : utf8::utf8to32(utf8::replace_invalid(text))) {
    utf8::append(static_cast<char32_t>(change(static_cast<wint_t>(letter), Letters())), std::back_inserter(result));
  }
  return result;
}

}  // namespace

std::u16string ToUtf16(std::string_view text) {
  std::u16string result;
  while (!text.empty()) {
    // Converts the longest valid stretch at once, then handles one invalid spot and goes on behind
    // it.
    const auto valid = static_cast<std::size_t>(utf8::find_invalid(text.begin(), text.end()) - text.begin());
    utf8::utf8to16(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(valid), std::back_inserter(result));
    text.remove_prefix(valid);
    if (text.empty()) break;
    if (IsLoneHalf(text)) {
      // Puts the bits of the three bytes together: ED A0 BD gives 0xD83D.
      result += static_cast<char16_t>(0xD000 | (text[1] & 0x3F) << 6 | (text[2] & 0x3F));
      text.remove_prefix(3);
    } else {
      result += u'\uFFFD';
      text.remove_prefix(1);
    }
  }
  return result;
}

std::string ToUtf8(std::u16string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char32_t letter = text[i];
    // Only a high half directly followed by a low one is joined: D83D DE00 becomes 0x1F600. The
    // index then skips the second unit.
    if (IsHalf(letter) && letter < 0xDC00 && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000) {
      letter = 0x10000 + ((letter - 0xD800) << 10) + (text[++i] - 0xDC00);
    }
    // The checked append would throw for a lone half.
    utf8::unchecked::append(letter, std::back_inserter(result));
  }
  return result;
}

std::size_t Utf16Length(std::string_view text) { return ToUtf16(text).size(); }

std::string ToLower(std::string_view text) { return ChangeLetters(text, towlower_l); }
std::string ToUpper(std::string_view text) { return ChangeLetters(text, towupper_l); }
bool IsUpper(char32_t letter) { return iswupper_l(static_cast<wint_t>(letter), Letters()) != 0; }
bool EqualsIgnoringCase(std::string_view a, std::string_view b) { return ToUpper(a) == ToUpper(b); }

}  // namespace engine
