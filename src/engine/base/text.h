// Converts numbers to text and back, regardless of the device's language: with a decimal point and no group separators.
//
//   ToText(0.1f) is "0.1", ToText(1e20) "1E+20", ToText(1.0) "1", ToText(true) "True"
//   Format("{0} of {1:.2f} m", "3", 2.5f) is "3 of 2.50 m"
//
// Format takes patterns that are known only at run time, such as translations. Pass untrusted text as an argument,
// never as the pattern.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/enum_names.h"

namespace engine {

std::string ToText(bool value);
std::string ToText(float value);   // at most 7 digits
std::string ToText(double value);  // at most 15 digits
template <std::integral I>
std::string ToText(I value) {
  return std::to_string(value);
}

// Accepts surrounding spaces, a leading or trailing sign, brackets for negative numbers, "," between groups, a currency
// sign and an exponent; for integers, a fraction of zeros. Gives false and 0 for text that does not parse or fit.
bool TryParse(std::string_view text, int& value);
bool TryParse(std::string_view text, std::int64_t& value);
bool TryParse(std::string_view text, float& value);
bool TryParse(std::string_view text, double& value);
bool TryParse(std::string_view text, bool& value);  // True or False, in any letter case

// An argument of Format: a number, a text, or anything with a ToText.
class FormatArgument {
 public:
  template <std::signed_integral I>
  FormatArgument(I value) : _value(static_cast<std::int64_t>(value)) {}
  template <std::unsigned_integral I>
  FormatArgument(I value) : _value(static_cast<std::uint64_t>(value)) {}
  FormatArgument(bool value) : _value(value) {}
  FormatArgument(float value) : _value(value) {}
  FormatArgument(double value) : _value(value) {}
  FormatArgument(const char* text) : _value(std::string(text ? text : "")) {}
  FormatArgument(std::string_view text) : _value(std::string(text)) {}
  FormatArgument(const std::string& text) : _value(text) {}
  template <class T>
    requires(!std::is_arithmetic_v<T> && !std::convertible_to<T, std::string_view>) && requires(const T& v) {
      { ToText(v) } -> std::convertible_to<std::string>;
    }
  FormatArgument(const T& value) : _value(ToText(value)) {}

  std::string Text(std::string_view spec = {}) const;  // `spec` as in fmt; throws FormatError

 private:
  std::variant<std::int64_t, std::uint64_t, bool, float, double, std::string> _value;
};

// Formats arguments whose spec it knows, such as the name of a style, and returns nothing for others.
using FormatSpecs = std::function<std::optional<std::string>(std::string_view spec, const FormatArgument& argument)>;

// Replaces {0}, {1:spec} by arguments; {{ and }} are literal. Throws FormatError for a lone brace or missing argument.
std::string FormatWith(std::string_view pattern, std::initializer_list<FormatArgument> arguments,
                       const FormatSpecs& specs = nullptr);
template <class... A>
std::string Format(std::string_view pattern, const A&... arguments) {
  return FormatWith(pattern, {FormatArgument(arguments)...});
}

std::string_view Trim(std::string_view text);                              // without surrounding white space
std::vector<std::string_view> Split(std::string_view text, char between);  // "a,,b" gives three parts, "" one

}  // namespace engine
