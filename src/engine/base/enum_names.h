// Enumerations whose values have names in files or on screen. One function beside the enumeration lists them:
//
//   constexpr auto NamesOf(SceneId) {
//     return std::to_array<EnumName<SceneId>>({{SceneId::Loading, "Loading"}, {SceneId::Map, "Map"}});
//   }
//   ToText(SceneId::Map);                     // "Map"; a value without a name gives its number
//   SceneId scene;
//   if (TryParse("map", scene, AnyCase)) ...
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/unicode.h"

namespace engine {

template <class E>
struct EnumName {
  E value;
  std::string_view name;
};

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E value) { NamesOf(value); };

struct AnyCaseOption {};
inline constexpr AnyCaseOption AnyCase;

template <NamedEnum E>
std::string ToText(E value) {
  for (const auto& entry : NamesOf(value)) {
    if (entry.value == value) return std::string(entry.name);
  }
  return std::to_string(static_cast<std::underlying_type_t<E>>(value));
}

// False, and the value 0, for a name that none has.
template <NamedEnum E>
bool TryParse(std::string_view name, E& value) {
  value = {};
  for (const auto& entry : NamesOf(value)) {
    if (entry.name != name) continue;
    value = entry.value;
    return true;
  }
  return false;
}
template <NamedEnum E>
bool TryParse(std::string_view name, E& value, AnyCaseOption) {
  for (const auto& entry : NamesOf(value)) {
    if (EqualsIgnoringCase(entry.name, name)) return TryParse(entry.name, value);
  }
  return TryParse({}, value);
}

}  // namespace engine
