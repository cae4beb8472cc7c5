// Enumerations whose values have names in files or on screen. One function beside the enumeration lists them:
//
//   constexpr auto NamesOf(SceneId) {
//     return std::to_array<EnumName<SceneId>>({{SceneId::Loading, "Loading"}, {SceneId::Map, "Map"}});
//   }
//   ToText(SceneId::Map);                     // "Map"; a value without a name gives its number
//   SceneId scene;
//   if (TryParse("map", scene, AnyCase)) ...
//
// Files hold numbers, unless a field asks for names: Field("mode", &Image::_mode, SavedAs<ByName>).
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

// For an unknown name, returns false and sets `value` to 0.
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

namespace detail {
[[noreturn]] void ThrowNoSuchName(std::string_view name, const std::string& names);
}

struct ByName {
  template <NamedEnum E>
  static std::string Write(const E& value) {
    return ToText(value);
  }
  template <NamedEnum E>
  static void Read(const std::string& name, E& value) {
    E found;
    if (!TryParse(name, found, AnyCase)) {
      std::string names;
      for (const auto& entry : NamesOf(found)) names.append(names.empty() ? "" : ", ").append(entry.name);
      detail::ThrowNoSuchName(name, names);
    }
    value = found;
  }
};

}  // namespace engine
