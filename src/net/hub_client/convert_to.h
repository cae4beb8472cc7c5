// What came from a server as the type that its receiver wants. Numbers and texts become each other, the rest is read
// field by field as JsonMapper does.
//
//   const auto person = ConvertTo<Person>(message.result);
#pragma once

#include <concepts>
#include <string>
#include <type_traits>
#include <utility>

#include "net/json/json_mapper.h"

namespace net {

template <class T>
T ConvertTo(const Value& value) {
  if constexpr (std::same_as<T, Value>) {
    return value;
  } else if constexpr (std::same_as<T, std::string>) {
    return value.ToText();
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<T>(ConvertTo<std::underlying_type_t<T>>(value));
  } else if constexpr (std::is_arithmetic_v<T>) {
    if (value.IsNone()) throw engine::CastError("nothing came where a number was expected");
    if constexpr (std::same_as<T, bool>) return value.ToBool();
    if constexpr (std::floating_point<T>) return static_cast<T>(value.ToDouble());
    const std::int64_t number = value.ToInt64();
    if (!std::in_range<T>(number)) throw engine::OutOfRangeError(value.ToText() + " is too large a number");
    return static_cast<T>(number);
  } else {
    return value.IsNone() ? T() : JsonMapper::FromValue<T>(value);
  }
}

}  // namespace net
