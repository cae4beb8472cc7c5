// A dynamically typed value: what JSON text decodes to, and what hub calls and socket events carry.
//
//   Value person = ValueMap{{"name", "Ada"}, {"age", 36}};
//   int age = person.As<ValueMap>().At("age").ToInt32();
//   if (const ValueList* list = value.If<ValueList>()) ...
//
// It can also hold custom records and errors: `value.If<Person>()`, `value.If<SocketError>()`. JsonMapper::ToValue
// converts anything that can be written as JSON.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <variant>
#include <vector>

#include "engine/base/errors.h"
#include "net/io/bytes.h"

namespace net {

class JsonWriter;
class Value;

using ValueList = std::vector<Value>;

enum class ValueKind { None, Bool, Integer, Double, Text, List, Map, Bytes, Record, Error };

// Maps strings to values, in insertion order. Lookups stay fast no matter how many keys a peer sends.
class ValueMap {
 public:
  struct Entry;

  ValueMap();
  ValueMap(std::initializer_list<Entry> entries);
  ValueMap(const ValueMap& other);
  ValueMap(ValueMap&& other) noexcept;
  ValueMap& operator=(const ValueMap& other);
  ValueMap& operator=(ValueMap&& other) noexcept;
  ~ValueMap();

  const Value* Find(std::string_view key) const;  // null when absent
  Value* Find(std::string_view key);
  bool Has(std::string_view key) const { return Find(key) != nullptr; }
  const Value& At(std::string_view key) const;  // throws KeyMissingError

  Value& operator[](std::string_view key);      // inserts none if absent
  bool Add(std::string_view key, Value value);  // false, changing nothing, if the key exists

  std::size_t Size() const;
  bool IsEmpty() const { return Size() == 0; }
  const Entry* begin() const;
  const Entry* end() const;
  Entry* begin();
  Entry* end();

  bool operator==(const ValueMap& other) const;  // order matters

 private:
  void AddToIndex();

  std::vector<Entry> _entries;
  std::vector<std::uint32_t> _slots;  // hash table of positions + 1, once there are many entries
};

// A type-erased record.
struct RecordValue {
  std::shared_ptr<const void> data;
  const std::type_info* type;
  void (*write)(const void* data, JsonWriter& writer);

  bool operator==(const RecordValue& other) const { return data == other.data; }
};

template <class T>
concept ValueLetter = std::same_as<T, char> || std::same_as<T, char8_t> || std::same_as<T, char16_t> ||
                      std::same_as<T, char32_t> || std::same_as<T, wchar_t>;
template <class T>
concept ValueNumber = std::integral<T> && !std::same_as<T, bool> && !ValueLetter<T>;

class Value {
 public:
  Value() = default;
  Value(std::nullptr_t) {}
  Value(std::same_as<bool> auto flag) : _data(flag) {}
  Value(ValueNumber auto number) {
    if constexpr (std::is_unsigned_v<decltype(number)>) {
      if (number > static_cast<std::uint64_t>(INT64_MAX)) {
        _data = static_cast<std::uint64_t>(number);
        return;
      }
    }
    _data = static_cast<std::int64_t>(number);
  }
  Value(double number) : _data(number) {}
  Value(ValueLetter auto letter)  // stored as text
      : _data(TextOf(static_cast<std::make_unsigned_t<decltype(letter)>>(letter))) {}
  Value(const char* text) : _data(std::string(text)) {}
  Value(std::string_view text) : _data(std::string(text)) {}
  Value(std::string text) : _data(std::move(text)) {}
  Value(ValueList list) : _data(std::move(list)) {}
  Value(ValueMap map) : _data(std::move(map)) {}
  Value(Bytes bytes) : _data(std::move(bytes)) {}
  Value(RecordValue record) : _data(std::move(record)) {}
  template <std::derived_from<engine::Error> E>
  Value(E error) : _data(ErrorPointer(std::make_shared<E>(std::move(error)))) {}

  ValueKind Kind() const;
  bool IsNone() const { return _data.index() == 0; }

  // The content as it is stored, or null if it has another type. T is bool, std::int64_t (any integer that fits),
  // std::uint64_t (only larger ones), double, std::string, ValueList, ValueMap, Bytes, an error or a record type.
  template <class T>
  const T* If() const;
  template <class T>
  T* If() {
    return const_cast<T*>(std::as_const(*this).template If<T>());
  }
  template <class T>
  const T& As() const {  // throws CastError for another type
    if (const T* content = If<T>()) return *content;
    ThrowNot(typeid(T));
  }
  template <class T>
  T& As() {
    return const_cast<T&>(std::as_const(*this).template As<T>());
  }

  // Convert between bools, numbers and strings; none counts as 0. Halves are rounded to even. They throw
  // OutOfRangeError for a number that does not fit, FormatError for a malformed string and CastError for other kinds.
  bool ToBool() const;
  std::int32_t ToInt32() const;
  std::int64_t ToInt64() const;
  double ToDouble() const;
  template <ValueLetter T>
  T ToLetter() const {  // from a string of one character, or from its code
    const char32_t letter = CodeOfLetter();
    if (letter > std::numeric_limits<std::make_unsigned_t<T>>::max()) ThrowTooLarge();
    return static_cast<T>(letter);
  }

  // For display and for text fields: "" for none, "True", "1" for 1.0, "1E+20"; lists, maps and records as JSON.
  std::string ToText() const;

  void WriteTo(JsonWriter& writer) const;  // an error is written as its message

  bool operator==(const Value& other) const = default;

 private:
  using ErrorPointer = std::shared_ptr<const engine::Error>;
  using Data = std::variant<std::monostate, bool, std::int64_t, std::uint64_t, double, std::string, ValueList, ValueMap,
                            Bytes, RecordValue, ErrorPointer>;

  template <class T>
  static constexpr bool IsStored = std::is_constructible_v<Data, std::in_place_type_t<T>, const T&>;
  static std::string TextOf(char32_t letter);
  char32_t CodeOfLetter() const;
  [[noreturn]] void ThrowTooLarge() const;
  [[noreturn]] void ThrowNot(const std::type_info& wanted) const;

  Data _data;
};

struct ValueMap::Entry {
  std::string key;
  Value value;

  bool operator==(const Entry&) const = default;
};

inline ValueMap::ValueMap() = default;
inline ValueMap::ValueMap(const ValueMap& other) = default;
inline ValueMap::ValueMap(ValueMap&& other) noexcept = default;
inline ValueMap& ValueMap::operator=(const ValueMap& other) = default;
inline ValueMap& ValueMap::operator=(ValueMap&& other) noexcept = default;
inline ValueMap::~ValueMap() = default;
inline std::size_t ValueMap::Size() const { return _entries.size(); }
inline const ValueMap::Entry* ValueMap::begin() const { return _entries.data(); }
inline const ValueMap::Entry* ValueMap::end() const { return _entries.data() + _entries.size(); }
inline ValueMap::Entry* ValueMap::begin() { return _entries.data(); }
inline ValueMap::Entry* ValueMap::end() { return _entries.data() + _entries.size(); }

template <class T>
const T* Value::If() const {
  if constexpr (std::derived_from<T, engine::Error>) {
    const ErrorPointer* error = std::get_if<ErrorPointer>(&_data);
    return error ? dynamic_cast<const T*>(error->get()) : nullptr;
  } else if constexpr (IsStored<T>) {
    return std::get_if<T>(&_data);
  } else {
    const RecordValue* record = std::get_if<RecordValue>(&_data);
    return record && *record->type == typeid(T) ? static_cast<const T*>(record->data.get()) : nullptr;
  }
}

}  // namespace net
