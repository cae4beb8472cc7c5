/*
 * Gives simple types their JSON form and picks the converter for a type. TypeConverterFor asks the
 * converters in list order, so an earlier one can take over a type from a later one.
 * NumbersConverter::Write and Read look up their form without a check, so they may only be called
 * for types that Accepts has confirmed. ColorConverter reads texts itself and leaves other forms
 * to NumbersConverter.
 */
#include "engine/data/type_converter.h"

#include <fmt/format.h>

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/base/type_name.h"

namespace engine {

namespace {

TypeConverters& List() {
  static TypeConverters& list = *new TypeConverters(DefaultTypeConverters());  // worker threads may outlive main
  return list;
}

}  // namespace

TypeConverters DefaultTypeConverters() {
  const auto vectors = std::make_shared<NumbersConverter>(std::vector<NumbersConverter::Form>{
      {typeid(Vec2), {"x", "y"}},
      {typeid(Vec3), {"x", "y", "z"}},
      {typeid(Vec2Int), {"x", "y"}, Description<int>::type},
      {typeid(Rect), {"x", "y", "width", "height"}},
  });
  return {vectors, std::make_shared<ColorConverter>(), std::make_shared<IsoDateConverter>()};
}

// This may destroy the old converters, so no reference from TypeConverterFor may still be in use.
void UseTypeConverters(TypeConverters converters) { List() = std::move(converters); }

const TypeConverter& TypeConverterFor(const std::type_info& type) {
  for (const auto& converter : List()) {
    if (converter->Accepts(type)) return *converter;
  }
  throw NotSupportedError("no type converter accepts " + TypeName(type));
}

const NumbersConverter::Form* NumbersConverter::Find(const std::type_info& type) const {
  for (const Form& form : _forms) {
    if (form.type == type) return &form;
  }
  return nullptr;
}

Json NumbersConverter::Write(const std::type_info& type, const void* value) const {
  const Form& form = *Find(type);
  Json json = Json::object();
  // Walks through the memory of the value, so the type must consist of exactly these numbers, in
  // the order of the names and without gaps. With 4-byte floats, the "z" of a Vec3 is at byte 8.
  const char* number = static_cast<const char*>(value);
  for (const char* name : form.names) {
    json[name] = WriteValue(form.number, number);
    number += form.number.size;
  }
  return json;
}

void NumbersConverter::Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const {
  const Form& form = *Find(type);
  // The length must match: [1, 2] for a Vec3 gives "expected 3 numbers".
  const bool isList = json.is_array() && json.size() == form.names.size();
  if (!isList && !json.is_object() && !json.is_null()) {
    ThrowUnexpected(place, fmt::format("{} numbers", form.names.size()), json);
  }
  // This alone handles null. It also means that after an error the numbers not yet read are zero.
  std::memset(value, 0, form.names.size() * form.number.size);
  if (json.is_null()) return;
  char* number = static_cast<char*>(value);
  for (std::size_t i = 0; i < form.names.size(); ++i, number += form.number.size) {
    // A list cannot run out here, since its length was checked, so only objects can miss a member.
    const auto member = isList ? json.begin() + static_cast<std::ptrdiff_t>(i) : json.find(form.names[i]);
    if (member == json.end()) throw JsonError(place, fmt::format("\"{}\" is missing", form.names[i]));
    ReadValue(*member, form.number, number, {&place, form.names[i]});
  }
}

void ColorConverter::Read(const Json& json, const std::type_info& type, void* value, const JsonPlace& place) const {
  if (!json.is_string()) return NumbersConverter::Read(json, type, value, place);
  const auto& text = json.get_ref<const std::string&>();
  std::uint32_t rgba = 0;
  const char* const end = text.data() + text.size();
  const bool hasAlpha = text.size() == 9;
  // from_chars stops at the first character that is no hex digit, so "#00gg00" does not reach the
  // end. Eight digits just fit into 32 bits.
  if ((text.size() != 7 && !hasAlpha) || text[0] != '#' || std::from_chars(text.data() + 1, end, rgba, 16).ptr != end) {
    ThrowUnexpected(place, "a color like \"#ff8000\"", json);
  }
  auto& color = *static_cast<Color*>(value);
  // For "#00ff0000" the shift leaves 00ff00, green, and the low byte gives alpha 0.
  color = Color::FromHex(hasAlpha ? rgba >> 8 : rgba);
  if (hasAlpha) color.a = static_cast<float>(rgba & 255) / 255;
}

Json IsoDateConverter::Write(const std::type_info&, const void* value) const {
  return static_cast<const DateTime*>(value)->ToIso();
}

void IsoDateConverter::Read(const Json& json, const std::type_info&, void* value, const JsonPlace& place) const {
  // The type is checked first, because get_ref throws an error without the place if the value is
  // no string.
  if (!json.is_string() || !DateTime::TryParse(json.get_ref<const std::string&>(), *static_cast<DateTime*>(value))) {
    ThrowUnexpected(place, "a date", json);
  }
}

}  // namespace engine
