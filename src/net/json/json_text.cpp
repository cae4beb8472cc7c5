#include "net/json/json_text.h"

#include <fmt/format.h>

#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <cstdlib>

namespace net {
namespace {

// What stands behind the backslash for each ASCII character: 0 for the character itself, 'u' for a numbered escape.
constexpr std::array<char, 128> Escapes = [] {
  std::array<char, 128> escapes{};
  for (int c = 0; c < 0x20; ++c) escapes[c] = 'u';
  escapes[0x7f] = 'u';
  escapes['\b'] = 'b';
  escapes['\t'] = 't';
  escapes['\n'] = 'n';
  escapes['\f'] = 'f';
  escapes['\r'] = 'r';
  escapes['"'] = '"';
  escapes['\\'] = '\\';
  return escapes;
}();

bool IsPlain(char c) { return static_cast<unsigned char>(c) < 0x80 && Escapes[static_cast<unsigned char>(c)] == 0; }

void AppendEscape(std::string& out, std::uint32_t unit, HexDigits digits) {
  const char* hex = digits == HexDigits::Upper ? "0123456789ABCDEF" : "0123456789abcdef";
  out.append({'\\', 'u', hex[unit >> 12], hex[unit >> 8 & 15], hex[unit >> 4 & 15], hex[unit & 15]});
}

// Decodes one character at `position` and moves behind it. Halves of surrogate pairs pass, since texts may hold them;
// bytes that are no UTF-8 give U+FFFD, one at a time.
std::uint32_t NextCharacter(std::string_view text, std::size_t& position) {
  const auto lead = static_cast<unsigned char>(text[position++]);
  if (lead < 0x80) return lead;
  const int more = lead >= 0xf0 && lead < 0xf5   ? 3
                   : lead >= 0xe0 && lead < 0xf0 ? 2
                   : lead >= 0xc2 && lead < 0xe0 ? 1
                                                 : 0;
  if (more == 0 || text.size() - position < static_cast<std::size_t>(more)) return 0xfffd;

  std::uint32_t character = lead & (0x3f >> more);
  for (int i = 0; i < more; ++i) {
    const auto next = static_cast<unsigned char>(text[position + i]);
    if ((next & 0xc0) != 0x80) return 0xfffd;
    character = character << 6 | (next & 0x3f);
  }
  constexpr std::uint32_t Smallest[] = {0, 0x80, 0x800, 0x10000};
  if (character < Smallest[more] || character > 0x10ffff) return 0xfffd;
  position += more;
  return character;
}

}  // namespace

void AppendNumber(std::string& out, double number) {
  if (std::isnan(number)) {
    out += "NaN";
  } else if (std::isinf(number)) {
    out += number > 0 ? "Infinity" : "-Infinity";
  } else if (std::abs(number) < 1e15 && number == std::trunc(number)) {
    fmt::format_int digits(static_cast<std::int64_t>(number));
    out.append(digits.data(), digits.size());
  } else {
    char buffer[32];
    out.append(buffer, fmt::format_to(buffer, "{:.15G}", number));
  }
}

void AppendQuoted(std::string& out, std::string_view text, HexDigits digits) {
  out += '"';
  for (std::size_t position = 0; position < text.size();) {
    const std::size_t start = position;
    while (position < text.size() && IsPlain(text[position])) ++position;
    out.append(text, start, position - start);
    if (position == text.size()) break;

    const auto c = static_cast<unsigned char>(text[position]);
    if (c < 0x80 && Escapes[c] != 'u') {
      out.append({'\\', Escapes[c]});
      ++position;
      continue;
    }
    const std::uint32_t character = NextCharacter(text, position);
    if (character < 0x10000) {
      AppendEscape(out, character, digits);
    } else {
      AppendEscape(out, 0xd7c0 + (character >> 10), digits);
      AppendEscape(out, 0xdc00 + (character & 0x3ff), digits);
    }
  }
  out += '"';
}

void AppendUtf16Unit(std::string& out, char16_t unit) {
  const auto byte = [](std::uint32_t value) { return static_cast<char>(value); };
  if (unit < 0x80) {
    out += byte(unit);
    return;
  }
  if (unit < 0x800) {
    out.append({byte(0xc0 | unit >> 6), byte(0x80 | (unit & 0x3f))});
    return;
  }
  const std::size_t size = out.size();
  const bool isSecondHalf = unit >= 0xdc00 && unit < 0xe000;
  if (isSecondHalf && size >= 3 && out[size - 3] == '\xed' && static_cast<unsigned char>(out[size - 2]) >= 0xa0 &&
      static_cast<unsigned char>(out[size - 2]) < 0xb0) {
    const std::uint32_t first = (out[size - 2] & 0x0f) << 6 | (out[size - 1] & 0x3f);
    const std::uint32_t character = 0x10000 + (first << 10 | (unit & 0x3ff));
    out.resize(size - 3);
    out.append({byte(0xf0 | character >> 18), byte(0x80 | (character >> 12 & 0x3f)),
                byte(0x80 | (character >> 6 & 0x3f)), byte(0x80 | (character & 0x3f))});
    return;
  }
  out.append({byte(0xe0 | unit >> 12), byte(0x80 | (unit >> 6 & 0x3f)), byte(0x80 | (unit & 0x3f))});
}

bool ParseNumber(std::string_view text, double& number) {
  if (text.starts_with('+')) {
    text.remove_prefix(1);
    if (text.starts_with('-')) return false;
  }
  const char* end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  if (stop != end || error == std::errc::invalid_argument) return false;
  // Too large or too small: from_chars does not say which.
  if (error == std::errc::result_out_of_range) number = std::strtod(std::string(text).c_str(), nullptr);
  return true;
}

}  // namespace net
