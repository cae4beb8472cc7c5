/*
 * Converts between values in memory and JSON, guided by run-time type descriptions instead of code
 * for each type. WriteValue switches on the shape of a description and recurses through records,
 * lists, maps and holders. Reader::Read mirrors it and hands down a JsonPlace linked to its
 * parent's, so that an error can tell where in the document it arose. Untyped pointers are cast to
 * what the shape promises, so a description must match its value. The reader also takes forms the
 * writer does not produce, such as hexadecimal colors, lists of numbers, and null for empty
 * values.
 */
#include "engine/data/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <nlohmann/json.hpp>

#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/data/json_document.h"

namespace engine {

namespace {

// Calls `f(I())` with the integer type of a described number.
template <class F>
auto WithInteger(const ValueType& type, F f) {
  // The argument given to `f` is a zero that only carries the type. As the return type is deduced,
  // all branches must agree on it; WriteValue's callback therefore states `-> Json` instead of
  // returning the number's own type.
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

// Copying bytes makes no demands on the alignment of the address. T must have exactly the size of
// the described value, because that many bytes are overwritten; ReadFloat converts to float for
// this reason.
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

// JSON has no literals for these.
Json WriteDouble(double number) {
  // ReadFloat accepts the same three texts, so these values survive being written and read.
  if (std::isnan(number)) return "NaN";
  if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
  return number;
}

// The library prints the shortest text that identifies a double: 0.1f would become 0.10000000149011612.
Json WriteFloat(float number) {
  if (!std::isfinite(number)) return WriteDouble(number);
  char text[32];
  // to_chars gives the shortest text that identifies the float, such as 0.1, and reading it back
  // yields the double that prints the same way. If that double did not narrow to the same float,
  // the plain widened value would be written instead.
  const auto end = std::to_chars(text, text + sizeof text, number).ptr;
  double printed = 0;
  std::from_chars(text, end, printed);
  return static_cast<float>(printed) == number ? printed : static_cast<double>(number);
}

Json WriteNumbers(const NumbersType& type, const void* numbers) {
  Json json = Json::object();
  for (std::size_t i = 0; i < type.Count(); ++i) {
    // The numbers lie side by side: with 4-byte floats, the third one starts at byte 8.
    json[type.names[i]] = WriteValue(*type.number, static_cast<const char*>(numbers) + i * type.number->size);
  }
  return json;
}

Json WriteRecord(const RecordType& type, const void* record) {
  Json json = Json::object();
  // Appending to the member storage keeps the order of the field list and skips the search for an
  // equal key that json[key] would make. It relies on the keys of a record being distinct.
  auto& members = json.get_ref<Json::object_t&>();
  members.reserve(type.fields().size());
  for (const FieldInfo& field : type.fields()) {
    if (!field.isSaved) continue;
    members.push_back({field.key, WriteValue(*field.type, static_cast<const char*>(record) + field.offset)});
  }
  return json;
}

Json WriteList(const HolderType& type, const void* list) {
  Json json = Json::array();
  type.Show(list, [&](const void* element, const void*) { json.push_back(WriteValue(*type.element, element)); });
  return json;
}

Json WriteMap(const HolderType& type, const void* map) {
  Json json = Json::object();
  auto& members = json.get_ref<Json::object_t&>();
  type.Show(map, [&](const void* element, const void* key) {
    const Json name = WriteValue(*type.key, key);
    // Member names must be texts. A text key is used as it is, without the quotes dump() would
    // add; the integer key 5 becomes "5", which NumberIn turns back into a number.
    members.push_back({name.is_string() ? name.get<std::string>() : name.dump(), WriteValue(*type.element, element)});
  });
  return json;
}

Json WriteHeld(const HolderType& type, const void* holder) {
  Json json;
  // Runs only if the holder has a value, so an empty one is written as null.
  type.Show(holder, [&](const void* element, const void*) { json = WriteValue(*type.element, element); });
  return json;
}

// --- Reading

class Reader {
 public:
  explicit Reader(const References* references) : _references(references) {}

  // Overwrites an existing value without rollback: if a later part throws, the parts already read
  // keep their new content.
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
      case ValueShape::Date:
        // The type check has to come first, as get_ref throws the library's own error, without a
        // place, on anything but a string.
        if (!json.is_string() ||
            !DateTime::TryParse(json.get_ref<const std::string&>(), *static_cast<DateTime*>(value))) {
          ThrowUnexpected(place, "a date", json);
        }
        return;
      case ValueShape::Numbers:
        // Must precede ReadNumbers, which rejects texts.
        if (json.is_string() && *type.type == typeid(Color)) {
          return ReadColor(json.get_ref<const std::string&>(), *static_cast<Color*>(value), place);
        }
        return ReadNumbers(json, static_cast<const NumbersType&>(type), value, place);
      case ValueShape::Record:
        return ReadRecord(json, static_cast<const RecordType&>(type), value, place);
      case ValueShape::List:
        return ReadList(json, static_cast<const HolderType&>(type), value, place);
      case ValueShape::Map:
        return ReadMap(json, static_cast<const HolderType&>(type), value, place);
      case ValueShape::Optional:
      case ValueShape::Holder:
        return ReadHeld(json, static_cast<const HolderType&>(type), value, place);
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
      // The library keeps signed and unsigned integers apart, so each is compared in its own type,
      // before any narrowing. For a one-byte unsigned field, 300 and -1 both fail, with "a number
      // from 0 to 255" as the expected range. A number such as 1.0 has been rejected above, being
      // a floating-point value.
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
      constexpr double MaxFloat = std::numeric_limits<float>::max();
      // Only 4-byte fields have this limit; a double takes whatever the library parsed.
      const bool fits = type.size != sizeof(float) || std::abs(number) <= MaxFloat;
      if (!fits) ThrowUnexpected(place, "a number up to 3.4e38", json);
    } else if (json == "NaN") {
      number = std::numeric_limits<double>::quiet_NaN();
    } else if (json == "Infinity" || json == "-Infinity") {
      number = json == "Infinity" ? HUGE_VAL : -HUGE_VAL;
    } else {
      ThrowUnexpected(place, "a number", json);
    }
    type.size == sizeof(float) ? Store(value, static_cast<float>(number)) : Store(value, number);
  }

  // Reads {"x": 1, "y": 2}; also [1, 2], as people write it, and null as zeros.
  void ReadNumbers(const Json& json, const NumbersType& type, void* numbers, const JsonPlace& place) const {
    const std::size_t count = type.Count();
    // A list must have exactly the right length: [1, 2, 3] for two numbers is an error. An object
    // may have further members, which are ignored, but must have all the named ones.
    const bool isList = json.is_array() && json.size() == count;
    if (!isList && !json.is_object() && !json.is_null()) {
      ThrowUnexpected(place, fmt::format("{} numbers", count), json);
    }
    // Comes before the return for null, which relies on these zeros.
    std::memset(numbers, 0, type.size);
    if (json.is_null()) return;
    for (std::size_t i = 0; i < count; ++i) {
      const auto member = isList ? json.begin() + static_cast<std::ptrdiff_t>(i) : json.find(type.names[i]);
      if (member == json.end()) throw JsonError(place, fmt::format("\"{}\" is missing", type.names[i]));
      Read(*member, *type.number, static_cast<char*>(numbers) + i * type.number->size, {&place, type.names[i]});
    }
  }

  // "#ff8000" or "#ff8000ff".
  static void ReadColor(const std::string& text, Color& color, const JsonPlace& place) {
    std::uint32_t rgba = 0;
    const char* const end = text.data() + text.size();
    const bool hasAlpha = text.size() == 9;
    if ((text.size() != 7 && !hasAlpha) || text[0] != '#' ||
        std::from_chars(text.data() + 1, end, rgba, 16).ptr != end) {
      ThrowUnexpected(place, "a color like \"#ff8000\"", text);
    }
    // "#ff8000ff" is read as 0xff8000ff: shifting out the last 8 bits leaves the color 0xff8000,
    // and the low byte 255 gives an alpha of 1. The check above requires that every character
    // after # was a hexadecimal digit.
    color = Color::FromHex(hasAlpha ? rgba >> 8 : rgba);
    if (hasAlpha) color.a = static_cast<float>(rgba & 255) / 255;
  }

  void ReadRecord(const Json& json, const RecordType& type, void* record, const JsonPlace& place) const {
    if (!json.is_object()) ThrowUnexpected(place, "an object", json);
    // Goes by the members of the JSON, not by the fields, so a field without a member keeps the
    // value it had, such as its default. Unknown keys and fields that are not saved are skipped
    // silently; ReadHandwritten is the one that warns.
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
    // The size of null is 0, so null empties the list.
    type.Fill(list, json.size(), [&](void* element, void*) {
      Read(json[index], *type.element, element, {&place, {}, index});
      ++index;
    });
  }

  void ReadMap(const Json& json, const HolderType& type, void* map, const JsonPlace& place) const {
    if (!json.is_object() && !json.is_null()) ThrowUnexpected(place, "an object", json);
    // Advances in step with Fill's callbacks, so it depends on one call for each counted member.
    auto member = json.begin();
    type.Fill(map, json.size(), [&](void* element, void* key) {
      const JsonPlace memberPlace{&place, member.key()};
      if (type.key->shape == ValueShape::Text) {
        *static_cast<std::string*>(key) = member.key();
      } else {
        // Goes through the same range check as ordinary integers, so a key too large for its type
        // is reported at its member.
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
    // The number must use up the whole text. "12a" stops early and is returned as text, which
    // ReadInteger then reports as not being a whole number.
    if (std::from_chars(text.data(), end, number).ptr == end && !text.empty()) return number;
    if (std::from_chars(text.data(), end, large).ptr == end && !text.empty()) return large;
    return text;
  }

  void ReadHeld(const Json& json, const HolderType& type, void* holder, const JsonPlace& place) const {
    // Null means absent only for an Optional. For other holders the element is still created and
    // decides itself what null means, so a held text becomes empty while a held bool throws.
    const bool isAbsent = type.shape == ValueShape::Optional && json.is_null();
    Placed(place, [&] {
      type.Fill(holder, isAbsent ? 0 : 1, [&](void* element, void*) { Read(json, *type.element, element, place); });
    });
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
    } catch (const Error& error) {  // may come from the file that is referred to
      // Restates the error with the place of the reference, as the original may name a place in
      // another file. CanMiss then decides between failing and going on with a null reference.
      const JsonError placed(place, error.what(), error.Inner());
      if (!_references->CanMiss(name, placed)) throw placed;
      type.point(reference, nullptr);
    }
  }

  // Runs code of other modules, whose errors do not name the place.
  template <class F>
  static void Placed(const JsonPlace& place, F read) {
    // A JsonError already names its more precise place and passes unchanged. The order of the
    // handlers matters, since the second would replace that place with this outer one.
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

Json WriteValue(const ValueType& type, const void* value) {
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
    case ValueShape::Date:
      return static_cast<const DateTime*>(value)->ToIso();
    case ValueShape::Numbers:
      return WriteNumbers(static_cast<const NumbersType&>(type), value);
    case ValueShape::Record:
      return WriteRecord(static_cast<const RecordType&>(type), value);
    case ValueShape::List:
      return WriteList(static_cast<const HolderType&>(type), value);
    case ValueShape::Map:
      return WriteMap(static_cast<const HolderType&>(type), value);
    case ValueShape::Optional:
    case ValueShape::Holder:
      return WriteHeld(static_cast<const HolderType&>(type), value);
    case ValueShape::Reference:  // files hold a name instead, given by SavedAs
    case ValueShape::Opaque:
      break;
  }
  throw NotSupportedError(TypeName(*type.type) + " has no form in files");
}

void ReadValue(const Json& json, const ValueType& type, void* value, const JsonPlace& place,
               const References* references) {
  Reader(references).Read(json, type, value, place);
}

void ReadHandwritten(const Json& json, const RecordType& type, void* record, const JsonPlace& place,
                     std::initializer_list<std::string_view> others, const References* references) {
  // Runs first, as it throws unless the JSON is an object, which the loop below takes for granted.
  ReadValue(json, type, record, place, references);
  for (const auto& [key, value] : json.get_ref<const Json::object_t&>()) {
    const bool isField =
        std::ranges::any_of(type.fields(), [&](auto& field) { return field.isSaved && field.key == key; });
    // `others` lists keys that are no fields but are still expected. Anything else only causes a
    // warning, so a misspelled key does not stop loading.
    if (isField || std::ranges::find(others, key) != others.end()) continue;
    Log::Warning("{}", place.Message(fmt::format("there is no field \"{}\"", key)));
  }
}

// An indent of -1 makes the library write everything on one line; 2 is the number of spaces for
// each level.
std::string detail::WriteJson(const ValueType& type, const void* value, JsonStyle style) {
  // Replaces invalid UTF-8: one damaged text must not make the whole save fail.
  return WriteValue(type, value)
      .dump(style == JsonStyle::Indented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

void detail::ReadJson(std::string_view text, const ValueType& type, void* value) {
  const std::string name = TypeName(*type.type);
  // The root of all places in this text; having no parent, it carries the name of the type.
  const JsonPlace place{nullptr, name};
  Json json;
  try {
    json = ParseJson(text);
  } catch (const FormatError& error) {
    throw JsonError(place, error.what());
  }
  // Refused only at the top: further down, null is a valid empty text, list, map or optional.
  if (json.is_null()) ThrowUnexpected(place, "a value", json);
  ReadValue(json, type, value, place);
}

}  // namespace engine
