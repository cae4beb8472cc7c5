/*
 * Converts between JSON's spelling of strings and numbers and the program's UTF-8 text and
 * doubles. AppendQuoted uses a table built at compile time to tell plain bytes from those that
 * need an escape, while AppendUtf16Unit goes the other way, one decoded unit at a time.
 * ParseNumber stands apart and shares no state with them.
 */
#include "net/json/json_text.h"

#include <locale.h>
#include <stdlib.h>

#include <array>
#include <charconv>

#include "engine/base/unicode.h"

namespace net {
namespace {

// The character after the backslash for each byte: 0 for no escape, 'u' for a numeric one.
constexpr std::array<char, 256> Escapes = [] {
  std::array<char, 256> escapes{};
  for (int c = 0; c < 256; ++c) escapes[c] = c < 0x20 || c > 0x7e ? 'u' : 0;
  escapes['\b'] = 'b';
  escapes['\t'] = 't';
  escapes['\n'] = 'n';
  escapes['\f'] = 'f';
  escapes['\r'] = 'r';
  escapes['"'] = '"';
  escapes['\\'] = '\\';
  return escapes;
}();

char EscapeOf(char c) { return Escapes[static_cast<unsigned char>(c)]; }

}  // namespace

void AppendQuoted(std::string& out, std::string_view text, HexDigits digits) {
  const char* const hex = digits == HexDigits::Upper ? "0123456789ABCDEF" : "0123456789abcdef";
  out += '"';
  // Each round copies plain bytes, then short escapes, then a run of 'u' bytes. A byte belongs to
  // one of the three, so a round advances by at least one.
  for (std::size_t next = 0; next < text.size();) {
    const std::size_t start = next;
    while (next < text.size() && EscapeOf(text[next]) == 0) ++next;
    out.append(text, start, next - start);
    for (; next < text.size() && EscapeOf(text[next]) != 0 && EscapeOf(text[next]) != 'u'; ++next) {
      out.append({'\\', EscapeOf(text[next])});
    }
    const std::size_t foreign = next;
    while (next < text.size() && EscapeOf(text[next]) == 'u') ++next;
    if (next == foreign) continue;
    for (const char16_t unit : engine::ToUtf16(text.substr(foreign, next - foreign))) {
      out.append({'\\', 'u', hex[unit >> 12], hex[unit >> 8 & 15], hex[unit >> 4 & 15], hex[unit & 15]});
    }
  }
  out += '"';
}

void AppendUtf16Unit(std::string& out, char16_t unit) {
  std::u16string units(1, unit);
  if (unit >= 0xdc00 && unit < 0xe000 && out.size() >= 3) {
    const std::u16string last = engine::ToUtf16(std::string_view(out).substr(out.size() - 3));
    if (last.size() == 1 && last[0] >= 0xd800 && last[0] < 0xdc00) {
      out.resize(out.size() - 3);
      units = last + unit;
    }
  }
  out += engine::ToUtf8(units);
}

bool ParseNumber(std::string_view text, double& number) {
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  if (stop != end || error == std::errc::invalid_argument) return false;
  // Too large or too small: from_chars does not say which. Uses the C locale, because the program's may require a
  // decimal comma.
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  // The copy adds the terminating null that strtod_l needs. 1e400 becomes infinity, 1e-400 zero.
  if (error == std::errc::result_out_of_range) number = strtod_l(std::string(text).c_str(), nullptr, plain);
  return true;
}

}  // namespace net
