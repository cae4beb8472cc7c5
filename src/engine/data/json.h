// JSON for game data: saved models, areas, tables. Works with any described type (value_type.h).
//
//   std::string text = ToJson(progress);
//   auto progress = FromJson<Progress>(text);
//
// Unknown keys are skipped, and missing fields keep their constructed value; lists and maps are replaced. A value of
// the wrong type throws a FormatError that names the record, the place in it and what was expected. So do texts above
// 32 MB and documents with more than 100 levels, since they may be untrusted.
//
// Include this in .cpp files only.
#pragma once

#include <string>
#include <string_view>

#include "engine/data/value_type.h"

namespace engine {

enum class JsonStyle { Compact, Indented };

namespace detail {
std::string WriteJson(const ValueType& type, const void* value, JsonStyle style);
void ReadJson(std::string_view text, const ValueType& type, void* value);
}  // namespace detail

template <class T>
std::string ToJson(const T& value, JsonStyle style = JsonStyle::Compact) {
  return detail::WriteJson(Description<T>::type, &value, style);
}

// After an error, `value` may be partly read.
template <class T>
void FromJson(std::string_view text, T& value) {
  detail::ReadJson(text, Description<T>::type, &value);
}
template <class T>
T FromJson(std::string_view text) {
  T value{};
  FromJson(text, value);
  return value;
}

}  // namespace engine
