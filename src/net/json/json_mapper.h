// Converts records to JSON and back. A record lists its fields once:
//
//   struct Person {
//     std::string name;
//     int age = 0;
//     static auto Fields() { return FieldList(Field("name", &Person::name), Field("age", &Person::age)); }
//   };
//   std::string text = JsonMapper::ToJson(person);
//   Person person = JsonMapper::ToObject<Person>(text);
//
// Fields are written in the order of the list and read by name, ignoring case. Unknown members are skipped, and fields
// missing from the text keep their value. Besides records, this supports numbers, strings, enumerations (as numbers),
// dates, optionals, smart pointers, sequences, maps with string keys, and Value for dynamic data.
//
// A field can also be a getter, a setter or both; with a getter alone it is only written, with a setter only read:
//
//   Field("age", &Person::Age, &Person::SetAge)
//
// The top level must be an object, an array or a map. Mismatches throw JsonError, OutOfRangeError for a number too
// large for its field, or FormatError for a string that cannot be converted.
#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/base/encoding.h"
#include "engine/base/field_list.h"
#include "engine/base/type_name.h"
#include "net/json/json_reader.h"
#include "net/json/json_writer.h"
#include "net/json/value.h"

namespace net {

using engine::Field;
using engine::FieldList;

template <class T, class Getter, class U, class Setter>
constexpr auto Field(const char* key, Getter T::* getter, Setter U::* setter) {
  return FieldList(Field(key, getter), Field(key, setter));
}

template <class T>
concept MappedMap = std::ranges::range<T> && requires(T map, std::string key) { map.try_emplace(key); };
template <class T>
concept MappedList =
    std::ranges::range<T> && !std::convertible_to<T, std::string_view> && requires(T list) { list.pop_back(); };
template <class T>
concept MappedOptional = requires(T item) { item.reset(), *item; };  // includes smart pointers
template <class T>
concept MappedNumber = (std::integral<T> && !std::same_as<T, bool>) || std::floating_point<T>;

class JsonMapper {
 public:
  template <class T>
  static std::string ToJson(const T& value) {
    JsonWriter writer;
    WriteValue(value, writer);
    return writer.TakeText();
  }

  // Reads the first object or array and ignores the rest.
  template <class T>
  static T ToObject(std::string_view text) {
    JsonReader reader(text);
    return ToObject<T>(reader);
  }
  template <class T>
  static T ToObject(JsonReader& reader) {
    const int depth = reader.Depth();
    if (!reader.Read()) throw JsonError("there is no JSON text to read a " + engine::TypeName<T>() + " from");
    T target{};
    try {
      ReadValue(reader, target);
    } catch (const engine::Error&) {
      ThrowWithPlace(reader, depth);
    }
    return target;
  }

  // Converts lists and maps element by element. A record is stored as it is, and becomes JSON only when the value is
  // written.
  template <class T>
  static Value ToValue(T value);

  // The T stored in the value, or the one its JSON describes.
  template <class T>
  static T FromValue(const Value& value);

  // Registers a conversion from a JSON type J (bool, std::int32_t, std::int64_t, double or std::string) to T. It takes
  // precedence over the built-in conversions: between numbers, where fractions are rounded by adding 0.5 and
  // truncating; from strings to characters, dates and, in Base64, bytes; and any implicit conversion to a class.
  template <class J, class T>
  static void RegisterImporter(T (*importer)(const J&)) {
    Importer<J, T> = importer;
  }

  template <class T>
  static void WriteValue(const T& value, JsonWriter& writer);

  // The reader must be at the first token of the value, and is left at its last.
  template <class T>
  static void ReadValue(JsonReader& reader, T& target);
  static void SkipValue(JsonReader& reader);

 private:
  template <class J, class T>
  static inline std::atomic<T (*)(const J&)> Importer = nullptr;

  template <class T>
  static void ReadRecord(JsonReader& reader, T& target);
  template <class T, class M>
    requires std::is_object_v<M>
  static void ReadField(JsonReader& reader, T& target, M T::* member) {
    ReadValue(reader, target.*member);
  }
  template <class T, class R, class M>
  static void ReadField(JsonReader& reader, T& target, R (T::*setter)(M)) {
    using Plain = std::remove_cvref_t<M>;
    std::conditional_t<std::same_as<Plain, std::string_view>, std::string, Plain> value{};
    ReadValue(reader, value);
    (target.*setter)(std::move(value));
  }
  template <class T>
  static void ReadList(JsonReader& reader, T& target);
  template <class T>
  static void ReadMap(JsonReader& reader, T& target);
  template <class T>
  static bool Import(const auto& value, T& target);  // false if there is no such conversion
  template <MappedNumber T>
  static T ToNumber(MappedNumber auto value);

  static void ReadAny(JsonReader& reader, Value& target);
  static std::string DateText(engine::DateTime time);
  static engine::DateTime ParseDate(const std::string& text);
  static bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c | 0x20 : c; };
    return a == b || std::ranges::equal(a, b, {}, lower, lower);
  }
  [[noreturn]] static void ThrowCannotAssign(const JsonReader& reader, const std::type_info& type);
  [[noreturn]] static void ThrowOutOfRange(const Value& number, const std::type_info& type);
  [[noreturn]] static void ThrowRepeated(std::string_view key);
  [[noreturn]] static void ThrowWithPlace(const JsonReader& reader, int depth);  // rethrows the current exception
};

template <class T>
void JsonMapper::WriteValue(const T& value, JsonWriter& writer) {
  if constexpr (std::same_as<T, Value>) {
    value.WriteTo(writer);
  } else if constexpr (std::same_as<T, bool>) {
    writer.WriteBool(value);
  } else if constexpr (std::same_as<T, float>) {
    writer.WriteFloat(value);
  } else if constexpr (std::same_as<T, double>) {
    writer.WriteDouble(value);
  } else if constexpr (ValueLetter<T>) {
    writer.WriteString(Value(value).As<std::string>());
  } else if constexpr (std::unsigned_integral<T>) {
    writer.WriteULong(value);
  } else if constexpr (std::integral<T>) {
    writer.WriteLong(value);
  } else if constexpr (std::is_enum_v<T>) {
    WriteValue(static_cast<std::underlying_type_t<T>>(value), writer);
  } else if constexpr (std::convertible_to<const T&, std::string_view>) {
    writer.WriteString(value);
  } else if constexpr (std::same_as<T, engine::DateTime>) {
    writer.WriteString(DateText(value));
  } else if constexpr (MappedOptional<T>) {
    value ? WriteValue(*value, writer) : writer.WriteNull();
  } else if constexpr (engine::HasFields<T>) {
    writer.WriteObjectStart();
    const auto write = [&]<class Owner, class M>(const engine::FieldOf<Owner, M>& field) {
      if constexpr (std::invocable<M Owner::*, const T&>) {  // not a setter
        writer.WritePropertyName(field.key);
        WriteValue(std::invoke(field.member, value), writer);
      }
    };
    T::Fields()(write);
    writer.WriteObjectEnd();
  } else if constexpr (MappedMap<T> || std::same_as<T, ValueMap>) {
    writer.WriteObjectStart();
    for (const auto& [key, item] : value) {
      writer.WritePropertyName(key);
      WriteValue(item, writer);
    }
    writer.WriteObjectEnd();
  } else {
    static_assert(std::ranges::range<T>, "a record needs a Fields() list");
    writer.WriteArrayStart();
    for (const auto& item : value) WriteValue(item, writer);
    writer.WriteArrayEnd();
  }
}

template <class T>
void JsonMapper::ReadValue(JsonReader& reader, T& target) {
  static_assert(!std::same_as<T, std::string_view>, "a view cannot hold the text that was read: use std::string");
  if constexpr (std::same_as<T, Value>) {
    return ReadAny(reader, target);
  } else if constexpr (MappedOptional<T>) {
    if (reader.Token() == JsonReaderToken::Null) return target.reset();
    if constexpr (requires { target.emplace(); }) {
      target.emplace();
    } else {
      target = std::make_unique<typename T::element_type>();
    }
    ReadValue(reader, *target);
  } else {
    bool isRead = false;
    switch (reader.Token()) {
      case JsonReaderToken::Boolean:
        isRead = Import(reader.Flag(), target);
        break;
      case JsonReaderToken::Int:
        isRead = Import(static_cast<std::int32_t>(reader.Integer()), target);
        break;
      case JsonReaderToken::Long:
        isRead = Import(reader.Integer(), target);
        break;
      case JsonReaderToken::ULong:
        isRead = Import(static_cast<std::uint64_t>(reader.Integer()), target);
        break;
      case JsonReaderToken::Double:
        isRead = Import(reader.Number(), target);
        break;
      case JsonReaderToken::String:
        if constexpr (std::same_as<T, std::string>) {
          target = reader.Text();
          return;
        }
        isRead = Import(std::string(reader.Text()), target);
        break;
      case JsonReaderToken::Null:
        if constexpr (std::is_class_v<T>) {
          target = T();
          return;
        }
        break;
      case JsonReaderToken::ArrayStart:
        if constexpr (MappedList<T>) return ReadList(reader, target);
        break;
      case JsonReaderToken::ObjectStart:
        if constexpr (engine::HasFields<T>) return ReadRecord(reader, target);
        if constexpr (MappedMap<T> || std::same_as<T, ValueMap>) return ReadMap(reader, target);
        break;
      default:
        break;
    }
    if (!isRead) ThrowCannotAssign(reader, typeid(T));
  }
}

template <class T>
void JsonMapper::ReadRecord(JsonReader& reader, T& target) {
  struct Member {
    std::string_view name;
    std::function<void(JsonReader& reader, T& target)> read;
  };
  static const std::vector<Member> members = [] {
    std::vector<Member> found;
    const auto add = [&]<class Owner, class M>(const engine::FieldOf<Owner, M>& field) {
      if constexpr (std::is_object_v<M> || !std::invocable<M Owner::*, const T&>) {  // not a getter
        found.push_back({field.key, [member = field.member](JsonReader& reader, T& target) {
                           ReadField<Owner>(reader, target, member);
                         }});
      }
    };
    T::Fields()(add);
    return found;
  }();

  std::size_t next = 0;  // most texts list the members in our order
  while (reader.Read() && reader.Token() != JsonReaderToken::ObjectEnd) {
    const std::string_view name = reader.Text();
    if (next == members.size() || members[next].name != name) {
      const auto isNamed = [&](const Member& member) { return EqualsIgnoringCase(member.name, name); };
      next = std::ranges::find_if(members, isNamed) - members.begin();
    }
    if (next == members.size()) {
      SkipValue(reader);
      continue;
    }
    reader.Read();
    members[next].read(reader, target);
    ++next;
  }
}

template <class T>
void JsonMapper::ReadList(JsonReader& reader, T& target) {
  target.clear();
  while (reader.Read() && reader.Token() != JsonReaderToken::ArrayEnd) {
    std::ranges::range_value_t<T> item{};
    ReadValue(reader, item);
    target.push_back(std::move(item));
  }
}

template <class T>
void JsonMapper::ReadMap(JsonReader& reader, T& target) {
  target = T();
  while (reader.Read() && reader.Token() != JsonReaderToken::ObjectEnd) {
    const std::size_t size = std::ranges::size(target);
    auto& item = target[std::string(reader.Text())];
    if (std::ranges::size(target) == size) ThrowRepeated(reader.Text());
    reader.Read();
    ReadValue(reader, item);
  }
}

template <class T>
bool JsonMapper::Import(const auto& value, T& target) {
  using J = std::remove_cvref_t<decltype(value)>;
  if constexpr (std::same_as<T, J>) {
    target = value;
    return true;
  }
  if (const auto importer = Importer<J, T>.load(std::memory_order_relaxed)) {
    target = importer(value);
    return true;
  }
  if constexpr (ValueLetter<T>) {
    target = Value(value).template ToLetter<T>();
  } else if constexpr (MappedNumber<T> && MappedNumber<J>) {
    target = ToNumber<T>(value);
  } else if constexpr (std::is_enum_v<T> && MappedNumber<J>) {
    target = static_cast<T>(ToNumber<std::underlying_type_t<T>>(value));
  } else if constexpr (std::same_as<T, engine::DateTime> && std::same_as<J, std::string>) {
    target = ParseDate(value);
  } else if constexpr (std::same_as<T, Bytes> && std::same_as<J, std::string>) {
    target = engine::FromBase64(value);
  } else if constexpr (std::is_class_v<T> && std::convertible_to<J, T>) {
    target = value;
  } else {
    return false;
  }
  return true;
}

template <MappedNumber T>
T JsonMapper::ToNumber(MappedNumber auto value) {
  if constexpr (std::floating_point<T>) {
    return static_cast<T>(value);
  } else if constexpr (std::integral<decltype(value)>) {
    if (!std::in_range<T>(value)) ThrowOutOfRange(value, typeid(T));
    return static_cast<T>(value);
  } else {
    const bool isWhole = std::trunc(value) == value;  // adding 0.5 could change a large whole number
    const double whole = isWhole ? value : std::trunc(value + 0.5);
    const double limit = std::ldexp(1.0, std::numeric_limits<T>::digits);
    if (whole >= limit || whole < (std::is_signed_v<T> ? -limit : 0)) ThrowOutOfRange(value, typeid(T));
    return static_cast<T>(whole);
  }
}

template <class T>
Value JsonMapper::ToValue(T value) {
  if constexpr (std::convertible_to<T, Value>) {
    return value;
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<std::underlying_type_t<T>>(value);
  } else if constexpr (requires { value.has_value(); }) {
    return value ? ToValue(*std::move(value)) : Value();
  } else if constexpr (MappedMap<T>) {
    ValueMap map;
    for (auto& [key, item] : value) map[key] = ToValue(std::move(item));
    return map;
  } else if constexpr (std::ranges::range<T>) {
    ValueList list;
    for (auto& item : value) list.push_back(ToValue(std::move(item)));
    return list;
  } else {
    return RecordValue{std::make_shared<const T>(std::move(value)), &typeid(T),
                       [](const void* data, JsonWriter& writer) { WriteValue(*static_cast<const T*>(data), writer); }};
  }
}

template <class T>
T JsonMapper::FromValue(const Value& value) {
  if constexpr (std::copy_constructible<T>) {
    if (const T* own = value.If<T>()) return *own;
  }
  JsonWriter writer(JsonWriter::Digits::All);
  Value(ValueList{value}).WriteTo(writer);  // JSON text cannot be a bare number or string
  JsonReader reader(writer.GetText());
  reader.Read();
  return ToObject<T>(reader);
}

}  // namespace net
