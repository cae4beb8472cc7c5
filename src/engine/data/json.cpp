#include "engine/data/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <nlohmann/json.hpp>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/data/record_kind.h"
#include "engine/data/type_converter.h"

namespace engine {

namespace {

constexpr const char* KindKey = "type";  // names the type of a record behind a pointer to its base

// Calls `f(I())` with the integer type of a described number.
template <class F>
auto WithInteger(const ValueType& type, F f) {
  const bool isSigned = type.shape == ValueShape::Integer;
  switch (type.size) {
    case 1:
      return isSigned ? f(std::int8_t()) : f(std::uint8_t());
    case 2:
      return isSigned ? f(std::int16_t()) : f(std::uint16_t());
    case 4:
      return isSigned ? f(std::int32_t()) : f(std::uint32_t());
    default:
      return isSigned ? f(std::int64_t()) : f(std::uint64_t());
  }
}

template <class T>
void Store(void* place, T value) {
  std::memcpy(place, &value, sizeof value);
}
template <class T>
T Load(const void* place) {
  T value;
  std::memcpy(&value, place, sizeof value);
  return value;
}

// --- Writing

class Writer {
 public:
  explicit Writer(const References* references) : _references(references) {}

  Json Write(const ValueType& type, const void* value) const {
    switch (type.shape) {
      case ValueShape::Bool:
        return Load<bool>(value);
      case ValueShape::Integer:
      case ValueShape::Unsigned:
        return WithInteger(type, [&](auto number) -> Json { return Load<decltype(number)>(value); });
      case ValueShape::Float:
        return type.size == sizeof(float) ? WriteFloat(Load<float>(value)) : WriteDouble(Load<double>(value));
      case ValueShape::Text:
        return *static_cast<const std::string*>(value);
      case ValueShape::Plain:
        return TypeConverterFor(*type.type).Write(*type.type, value);
      case ValueShape::Record:
        return WriteRecord(static_cast<const RecordType&>(type), value);
      case ValueShape::List:
        return WriteList(static_cast<const HolderType&>(type), value);
      case ValueShape::Map:
        return WriteMap(static_cast<const HolderType&>(type), value);
      case ValueShape::Optional:
      case ValueShape::Holder:
        return WriteHeld(static_cast<const HolderType&>(type), value);
      case ValueShape::Pointer:
        return WritePointer(static_cast<const PointerType&>(type), value);
      case ValueShape::Reference:
        return WriteReference(static_cast<const ReferenceType&>(type), value);
      case ValueShape::Opaque:
        break;
    }
    throw NotSupportedError(TypeName(*type.type) + " has no form in files");
  }

 private:
  // JSON has no literals for these.
  static Json WriteDouble(double number) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    return number;
  }
  // The library prints the shortest text that identifies a double: 0.1f would become 0.10000000149011612.
  static Json WriteFloat(float number) {
    if (!std::isfinite(number)) return WriteDouble(number);
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, number).ptr;
    double printed = 0;
    std::from_chars(text, end, printed);
    return static_cast<float>(printed) == number ? printed : static_cast<double>(number);
  }

  Json WriteRecord(const RecordType& type, const void* record, const char* kind = nullptr) const {
    Json json = Json::object();
    auto& members = json.get_ref<Json::object_t&>();
    members.reserve(type.fields().size() + 1);
    if (kind) members.push_back({KindKey, kind});
    for (const FieldInfo& field : type.fields()) {
      if (!field.isSaved) continue;
      members.push_back({field.key, Write(*field.type, static_cast<const char*>(record) + field.offset)});
    }
    return json;
  }

  Json WriteList(const HolderType& type, const void* list) const {
    Json json = Json::array();
    type.Show(list, [&](const void* element, const void*) { json.push_back(Write(*type.element, element)); });
    return json;
  }

  Json WriteMap(const HolderType& type, const void* map) const {
    Json json = Json::object();
    auto& members = json.get_ref<Json::object_t&>();
    type.Show(map, [&](const void* element, const void* key) {
      const Json name = Write(*type.key, key);
      members.push_back({name.is_string() ? name.get<std::string>() : name.dump(), Write(*type.element, element)});
    });
    return json;
  }

  Json WriteHeld(const HolderType& type, const void* holder) const {
    Json json;
    type.Show(holder, [&](const void* element, const void*) { json = Write(*type.element, element); });
    return json;
  }

  Json WritePointer(const PointerType& type, const void* pointer) const {
    const void* const record = type.get(pointer);
    if (!record) return nullptr;
    const RecordKind& kind = RecordKind::Of(*type.base, type.kind(pointer));
    return WriteRecord(*kind.record, record, kind.name);
  }

  Json WriteReference(const ReferenceType& type, const void* reference) const {
    if (type.id(reference) == 0) return nullptr;
    std::string name = _references->NameOf(type, reference);
    return name.empty() ? Json() : Json(std::move(name));
  }

  const References* const _references;
};

// --- Reading

class Reader {
 public:
  explicit Reader(const References* references) : _references(references) {}

  void Read(const Json& json, const ValueType& type, void* value, const JsonPlace& place) const {
    switch (type.shape) {
      case ValueShape::Bool:
        if (!json.is_boolean()) ThrowUnexpected(place, "true or false", json);
        return Store(value, json.get<bool>());
      case ValueShape::Integer:
      case ValueShape::Unsigned:
        return ReadInteger(json, type, value, place);
      case ValueShape::Float:
        return ReadFloat(json, type, value, place);
      case ValueShape::Text:
        if (!json.is_string() && !json.is_null()) ThrowUnexpected(place, "a text", json);
        *static_cast<std::string*>(value) = json.is_null() ? std::string() : json.get_ref<const std::string&>();
        return;
      case ValueShape::Plain:
        return Placed(place, [&] { TypeConverterFor(*type.type).Read(json, *type.type, value, place); });
      case ValueShape::Record:
        return ReadRecord(json, static_cast<const RecordType&>(type), value, place);
      case ValueShape::List:
        return ReadList(json, static_cast<const HolderType&>(type), value, place);
      case ValueShape::Map:
        return ReadMap(json, static_cast<const HolderType&>(type), value, place);
      case ValueShape::Optional:
      case ValueShape::Holder:
        return ReadHeld(json, static_cast<const HolderType&>(type), value, place);
      case ValueShape::Pointer:
        return ReadPointer(json, static_cast<const PointerType&>(type), value, place);
      case ValueShape::Reference:
        return ReadReference(json, static_cast<const ReferenceType&>(type), value, place);
      case ValueShape::Opaque:
        break;
    }
    throw JsonError(place, TypeName(*type.type) + " cannot be read from files");
  }

 private:
  static void ReadInteger(const Json& json, const ValueType& type, void* value, const JsonPlace& place) {
    if (!json.is_number_integer()) ThrowUnexpected(place, "a whole number", json);
    WithInteger(type, [&]<class I>(I) {
      const bool fits = json.is_number_unsigned() ? std::in_range<I>(json.get<std::uint64_t>())
                                                  : std::in_range<I>(json.get<std::int64_t>());
      if (!fits) {
        const auto range =
            fmt::format("a number from {} to {}", std::numeric_limits<I>::min(), std::numeric_limits<I>::max());
        ThrowUnexpected(place, range, json);
      }
      Store(value, json.get<I>());
    });
  }

  static void ReadFloat(const Json& json, const ValueType& type, void* value, const JsonPlace& place) {
    double number = 0;
    if (json.is_number()) {
      number = json.get<double>();
      constexpr double Most = std::numeric_limits<float>::max();
      if (type.size == sizeof(float) && std::abs(number) > Most) ThrowUnexpected(place, "a number up to 3.4e38", json);
    } else if (json == "NaN") {
      number = std::numeric_limits<double>::quiet_NaN();
    } else if (json == "Infinity" || json == "-Infinity") {
      number = json == "Infinity" ? HUGE_VAL : -HUGE_VAL;
    } else {
      ThrowUnexpected(place, "a number", json);
    }
    type.size == sizeof(float) ? Store(value, static_cast<float>(number)) : Store(value, number);
  }

  void ReadRecord(const Json& json, const RecordType& type, void* record, const JsonPlace& place) const {
    if (!json.is_object()) ThrowUnexpected(place, "an object", json);
    for (const auto& [key, member] : json.get_ref<const Json::object_t&>()) {
      for (const FieldInfo& field : type.fields()) {
        if (!field.isSaved || key != field.key) continue;
        Read(member, *field.type, static_cast<char*>(record) + field.offset, {&place, key});
        break;
      }
    }
  }

  void ReadList(const Json& json, const HolderType& type, void* list, const JsonPlace& place) const {
    if (!json.is_array() && !json.is_null()) ThrowUnexpected(place, "a list", json);
    int index = 0;
    type.Fill(list, json.size(), [&](void* element, void*) {
      Read(json[index], *type.element, element, {&place, {}, index});
      ++index;
    });
  }

  void ReadMap(const Json& json, const HolderType& type, void* map, const JsonPlace& place) const {
    if (!json.is_object() && !json.is_null()) ThrowUnexpected(place, "an object", json);
    auto member = json.begin();
    type.Fill(map, json.size(), [&](void* element, void* key) {
      const JsonPlace memberPlace{&place, member.key()};
      if (type.key->shape == ValueShape::Text) {
        *static_cast<std::string*>(key) = member.key();
      } else {
        ReadInteger(NumberIn(member.key()), *type.key, key, memberPlace);
      }
      Read(member.value(), *type.element, element, memberPlace);
      ++member;
    });
  }
  static Json NumberIn(const std::string& text) {
    std::int64_t number = 0;
    std::uint64_t large = 0;
    const char* const end = text.data() + text.size();
    if (std::from_chars(text.data(), end, number).ptr == end && !text.empty()) return number;
    if (std::from_chars(text.data(), end, large).ptr == end && !text.empty()) return large;
    return text;
  }

  void ReadHeld(const Json& json, const HolderType& type, void* holder, const JsonPlace& place) const {
    const bool isAbsent = type.shape == ValueShape::Optional && json.is_null();
    Placed(place, [&] {
      type.Fill(holder, isAbsent ? 0 : 1, [&](void* element, void*) { Read(json, *type.element, element, place); });
    });
  }

  void ReadPointer(const Json& json, const PointerType& type, void* pointer, const JsonPlace& place) const {
    if (json.is_null()) return type.set(pointer, nullptr);
    if (!json.is_object()) ThrowUnexpected(place, "an object", json);
    const auto name = json.find(KindKey);
    if (name == json.end() || !name->is_string()) {
      throw JsonError(place, fmt::format("expected a \"{}\" that names a kind of {}", KindKey, TypeName(*type.base)));
    }
    const RecordKind* const kind = RecordKind::Find(*type.base, name->get_ref<const std::string&>());
    if (!kind) {
      throw JsonError(place, fmt::format("no kind of {} is called {}", TypeName(*type.base), name->dump()));
    }
    type.set(pointer, kind->make());
    ReadRecord(json, *kind->record, const_cast<void*>(type.get(pointer)), place);
  }

  void ReadReference(const Json& json, const ReferenceType& type, void* reference, const JsonPlace& place) const {
    if (json.is_null()) {
      type.point(reference, nullptr);
      return;
    }
    if (!json.is_string()) ThrowUnexpected(place, "the name of an object", json);
    const std::string& name = json.get_ref<const std::string&>();
    try {
      _references->Point(type, reference, name);
    } catch (const Error& error) {  // perhaps about another file that was read for this one
      const JsonError placed(place, error.what(), error.Inner());
      if (!_references->CanMiss(name, placed)) throw placed;
      type.point(reference, nullptr);
    }
  }

  // Runs code of other modules, whose errors do not name the place.
  template <class F>
  static void Placed(const JsonPlace& place, F read) {
    try {
      read();
    } catch (const JsonError&) {
      throw;
    } catch (const Error& error) {
      throw JsonError(place, error.what(), error.Inner());
    }
  }

  const References* const _references;
};

}  // namespace

Json WriteValue(const ValueType& type, const void* value, const References* references) {
  return Writer(references).Write(type, value);
}

void ReadValue(const Json& json, const ValueType& type, void* value, const JsonPlace& place,
               const References* references) {
  Reader(references).Read(json, type, value, place);
}

void ReadHandwritten(const Json& json, const RecordType& type, void* record, const JsonPlace& place,
                     std::initializer_list<std::string_view> others, const References* references) {
  ReadValue(json, type, record, place, references);
  for (const auto& [key, value] : json.get_ref<const Json::object_t&>()) {
    const bool isField =
        std::ranges::any_of(type.fields(), [&](auto& field) { return field.isSaved && field.key == key; });
    if (isField || std::ranges::find(others, key) != others.end()) continue;
    Log::Warning("{}", place.Message(fmt::format("there is no field \"{}\"", key)));
  }
}

std::string detail::WriteJson(const ValueType& type, const void* value, JsonStyle style) {
  // Replaces invalid UTF-8: one damaged text must not cost the whole save.
  return WriteValue(type, value)
      .dump(style == JsonStyle::Indented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

void detail::ReadJson(std::string_view text, const ValueType& type, void* value) {
  const std::string name = TypeName(*type.type);
  const JsonPlace place{nullptr, name};
  Json json;
  try {
    json = ParseJson(text);
  } catch (const FormatError& error) {
    throw JsonError(place, error.what());
  }
  if (json.is_null()) ThrowUnexpected(place, "a value", json);
  ReadValue(json, type, value, place);
}

}  // namespace engine
