/*
 * Turns numbers into text and back without regard to the locale, and fills patterns with
 * arguments. For reading, NumberReader reduces the many accepted styles to one Decimal, from which
 * the integer and float parsers build plain text for std::from_chars. For writing, General shapes
 * what std::to_chars gives. FormatWith walks through a pattern and asks each argument for its
 * text, which comes from ToText without a spec and from fmt with one.
 */
#include "engine/base/text.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/base/errors.h"

namespace engine {
namespace {

template <class F>
std::string General(F value, int digits) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  if (value == 0) return "0";  // also minus zero
  // Long enough: a double with 15 digits needs at most 22 characters, for sign, point and an
  // exponent such as e-308. to_chars adds no final zero, so the returned pointer marks the end.
  char buffer[32];
  char* const end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, digits).ptr;
  std::replace(buffer, end, 'e', 'E');
  return {buffer, end};
}

// The range from tab to carriage return also covers line feed, vertical tab and form feed.
bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// A parsed number: 0.digits * 10^point. Neither the first nor the last digit is 0.
struct Decimal {
  // "1,234.50" becomes "12345" with point 4, as 0.12345 * 10^4 is 1234.5. Zero has no digits at
  // all.
  std::string digits;
  std::int64_t point = 0;
  bool isNegative = false;
};

// Eats the text from the front. Each Take method either removes its piece and returns true or
// leaves the text alone and returns false, so the loops in Read accept pieces in varying order and
// still end. The flags allow one sign, one currency sign and one pair of brackets. An instance
// reads one number.
class NumberReader {
 public:
  explicit NumberReader(std::string_view text) : _rest(text) {}

  std::optional<Decimal> Read() {
    while (TakeBlankBeforeSign() || TakeSign() || TakeCurrency() || TakeOpeningBracket()) {
    }
    if (!TakeDigits()) return {};
    TakeExponent();
    while (TakeBlank() || TakeSign() || TakeCurrency() || TakeClosingBracket()) {
    }
    // Anything left over makes the whole text invalid, as in "1 2" or "1.2.3".
    if (!_rest.empty() || _isBracketOpen) return {};

    // Zeros at the end can go without touching the point, which counts from the front.
    auto& digits = _number.digits;
    while (digits.ends_with('0')) digits.pop_back();
    // Each zero dropped at the front lowers the point by one: "0.05" is "005" with point 1, then
    // "5" with point -1. Without digits the search gives npos, which min turns into 0.
    const auto first = std::min(digits.find_first_not_of('0'), digits.size());
    digits.erase(0, first);
    // Zero gets point 0 whatever its exponent, so "0e99" still fits an integer.
    _number.point = digits.empty() ? 0 : _number.point - static_cast<std::int64_t>(first);
    return _number;
  }

 private:
  bool Take(std::string_view piece) {
    if (!_rest.starts_with(piece)) return false;
    _rest.remove_prefix(piece.size());
    return true;
  }
  bool TakeBlank() {
    if (_rest.empty() || !IsBlank(_rest[0])) return false;
    _rest.remove_prefix(1);
    return true;
  }
  // A bracket counts as a sign, so "( 3)" is refused too. After a currency sign blanks are fine
  // again.
  bool TakeBlankBeforeSign() { return (!_hasSign || _hasCurrency) && TakeBlank(); }  // "- 5" is not a number
  bool TakeSign() {
    if (_hasSign || _rest.empty() || (_rest[0] != '-' && _rest[0] != '+')) return false;
    _number.isNegative = _rest[0] == '-';
    _rest.remove_prefix(1);
    return _hasSign = true;
  }
  bool TakeCurrency() { return !_hasCurrency && (_hasCurrency = Take("\u00a4")); }
  // Sets _hasSign as well, which rules out "(-3)" and "(3)-".
  bool TakeOpeningBracket() {
    if (_hasSign || !Take("(")) return false;
    return _hasSign = _number.isNegative = _isBracketOpen = true;
  }
  bool TakeClosingBracket() {
    if (!_isBracketOpen || !Take(")")) return false;
    _isBracketOpen = false;
    return true;
  }

  // Counts in point the digits before the decimal point. Commas are skipped after the first digit
  // and before the point, whatever the size of the groups; a second point ends the number.
  bool TakeDigits() {
    bool hasPoint = false;
    for (; !_rest.empty(); _rest.remove_prefix(1)) {
      const char c = _rest[0];
      if (IsDigit(c)) {
        _number.digits += c;
        if (!hasPoint) ++_number.point;
      } else if (c == '.' && !hasPoint) {
        hasPoint = true;
      } else if (c != ',' || hasPoint || _number.digits.empty()) {
        break;
      }
    }
    return !_number.digits.empty();
  }

  void TakeExponent() {
    if (_rest.empty() || (_rest[0] != 'e' && _rest[0] != 'E')) return;
    // Works on a copy until a digit is found. For "1e" the letter stays in _rest, and Read refuses
    // the text.
    auto digits = _rest.substr(1);
    const bool isNegative = digits.starts_with('-');
    if (isNegative || digits.starts_with('+')) digits.remove_prefix(1);
    if (digits.empty() || !IsDigit(digits[0])) return;

    constexpr std::int64_t MaxExponent = 100'000;  // beyond every number, but far from overflow
    std::int64_t exponent = 0;
    for (; !digits.empty() && IsDigit(digits[0]); digits.remove_prefix(1)) {
      exponent = std::min(exponent * 10 + (digits[0] - '0'), MaxExponent);
    }
    _number.point += isNegative ? -exponent : exponent;
    _rest = digits;
  }

  std::string_view _rest;
  Decimal _number;
  bool _hasSign = false;
  bool _hasCurrency = false;
  bool _isBracketOpen = false;
};

template <class I>
bool TryParseInteger(std::string_view text, I& value) {
  value = 0;
  const auto number = NumberReader(text).Read();
  if (!number) return false;
  const auto count = static_cast<std::int64_t>(number->digits.size());
  // A point left of the last digit means a fraction: "5.5" is "55" with point 1. The upper limit,
  // 10 digits for int, also keeps a huge exponent from building a huge string of zeros.
  if (number->point < count || number->point > std::numeric_limits<I>::digits10 + 1) return false;
  const auto plain = (number->isNegative ? "-" : "") + number->digits +
                     std::string(static_cast<std::size_t>(number->point - count), '0');
  // For zero, plain is empty or a lone "-", which from_chars would refuse.
  if (count == 0) return true;
  // Catches what has few enough digits but does not fit, such as 3000000000 for int. from_chars
  // then leaves value at 0.
  return std::from_chars(plain.data(), plain.data() + plain.size(), value).ec == std::errc();
}

template <class F>
bool TryParseFloat(std::string_view text, F& value) {
  value = 0;
  const auto number = NumberReader(text).Read();
  if (!number) {
    constexpr F Infinity = std::numeric_limits<F>::infinity();
    const auto word = Trim(text);
    if (word == "Infinity") value = Infinity;
    if (word == "-Infinity") value = -Infinity;
    if (word == "NaN") value = std::numeric_limits<F>::quiet_NaN();
    // Tells whether one of the words matched, since NaN also differs from 0.
    return value != 0;
  }
  if (number->digits.empty()) return true;
  const auto plain = fmt::format("{}0.{}e{}", number->isNegative ? "-" : "", number->digits, number->point);
  const auto error = std::from_chars(plain.data(), plain.data() + plain.size(), value).ec;
  if (error == std::errc()) return true;
  value = 0;
  // Out of range can mean too large or too small, and the point tells which: "1e-400" has point
  // -399 and counts as 0, "1e400" has point 401 and fails.
  return number->point < 0;  // too small to tell from 0
}

[[noreturn]] void ThrowBadPattern(std::string_view pattern, std::string_view why) {
  throw FormatError(fmt::format("pattern \"{}\": {}", pattern, why));
}

}  // namespace

std::string ToText(bool value) { return value ? "True" : "False"; }
std::string ToText(float value) { return General(value, 7); }
std::string ToText(double value) { return General(value, 15); }

bool TryParse(std::string_view text, int& value) { return TryParseInteger(text, value); }
bool TryParse(std::string_view text, std::int64_t& value) { return TryParseInteger(text, value); }
bool TryParse(std::string_view text, float& value) { return TryParseFloat(text, value); }
bool TryParse(std::string_view text, double& value) { return TryParseFloat(text, value); }
bool TryParse(std::string_view text, bool& value) {
  const auto word = Trim(text);
  value = EqualsIgnoringCase(word, "true");
  return value || EqualsIgnoringCase(word, "false");
}

std::string FormatArgument::Text(std::string_view spec) const {
  return std::visit(
      [&](const auto& value) -> std::string {
        // Decided at compile time, because ToText has no overload for strings and the other branch
        // would not compile for them.
        if constexpr (std::same_as<std::remove_cvref_t<decltype(value)>, std::string>) {
          if (spec.empty()) return value;
        } else if (spec.empty()) {
          return ToText(value);
        }
        try {
          // Builds a pattern for one value: the spec ".2f" becomes "{:.2f}".
          return fmt::format(fmt::runtime(fmt::format("{{:{}}}", spec)), value);
        } catch (const fmt::format_error& e) {
          // Text() without a spec returns before the try block, so this cannot recurse further.
          throw FormatError(fmt::format("\"{}\" cannot format {}: {}", spec, Text(), e.what()));
        }
      },
      _value);
}

std::string FormatWith(std::string_view pattern, std::initializer_list<FormatArgument> arguments,
                       const FormatSpecs& specs) {
  std::string result;
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    const char c = pattern[i];
    if (c != '{' && c != '}') {
      result += c;
    } else if (pattern.substr(i + 1).starts_with(c)) {
      // A doubled brace stands for one; the extra step skips its twin.
      result += c;
      ++i;
    } else {
      // A closing brace that gets here is alone, so it counts as unmatched at once.
      const auto end = c == '{' ? pattern.find('}', i) : pattern.npos;
      if (end == pattern.npos) ThrowBadPattern(pattern, "a brace has no counterpart");
      const auto inside = pattern.substr(i + 1, end - i - 1);
      const auto colon = std::min(inside.find(':'), inside.size());
      std::size_t index = 0;
      const auto* const number = inside.data();
      const auto parsed = std::from_chars(number, number + colon, index);
      // The number must fill all the space before the colon, which refuses "{}", "{x}" and "{1 }".
      if (parsed.ec != std::errc() || parsed.ptr != number + colon) ThrowBadPattern(pattern, "no number in the braces");
      if (index >= arguments.size()) ThrowBadPattern(pattern, fmt::format("there is no argument {}", index));

      const auto& argument = arguments.begin()[index];
      const auto spec = colon < inside.size() ? inside.substr(colon + 1) : std::string_view();
      // The caller's specs come first; what they do not know goes on to fmt.
      const auto special = specs && !spec.empty() ? specs(spec, argument) : std::nullopt;
      result += special ? *special : argument.Text(spec);
      i = end;
    }
  }
  return result;
}

// The result points into the given text and must not outlive it. The same holds for the parts from
// Split.
std::string_view Trim(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

std::vector<std::string_view> Split(std::string_view text, char between) {
  std::vector<std::string_view> parts;
  for (std::size_t end; (end = text.find(between)) != text.npos; text.remove_prefix(end + 1)) {
    parts.push_back(text.substr(0, end));
  }
  // What follows the last separator is a part even if empty, so there is always one part more than
  // separators.
  parts.push_back(text);
  return parts;
}

}  // namespace engine
