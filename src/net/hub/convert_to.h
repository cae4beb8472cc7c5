// Converts a received value to the type that its receiver expects: between numbers, bools, characters and strings
// directly, otherwise field by field, like JsonMapper.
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
    if (value.IsNone()) throw engine::CastError("expected a value, found none");
    const auto fit = [&](auto number) {
      if (!std::in_range<T>(number))
        throw engine::OutOfRangeError(value.ToText() + " does not fit into the number type");
      return static_cast<T>(number);
    };
    if constexpr (std::same_as<T, bool>) {
      return value.ToBool();
    } else if constexpr (std::floating_point<T>) {
      return static_cast<T>(value.ToDouble());
    } else if constexpr (ValueLetter<T>) {
      return value.ToLetter<T>();
    } else {
      const auto* large = value.If<std::uint64_t>();
      return large ? fit(*large) : fit(value.ToInt64());
    }
  } else {
    return value.IsNone() ? T() : JsonMapper::FromValue<T>(value);
  }
}

}  // namespace net
