#include "net/json/value.h"

#include <fmt/format.h>

#include <bit>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/base/type_name.h"
#include "net/json/json_text.h"
#include "net/json/json_writer.h"

namespace net {
namespace {

constexpr std::size_t ManyEntries = 16;  // up to here a walk is quicker than a hash

const char* NameOf(ValueKind kind) {
  constexpr const char* names[] = {"none",   "a bool", "an integer", "a double", "a text",
                                   "a list", "a map",  "bytes",      "a record", "an error"};
  return names[static_cast<int>(kind)];
}

std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n";
  const std::size_t start = text.find_first_not_of(blanks);
  return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

double NumberIn(std::string_view text) {
  double number;
  if (!ParseNumber(Trimmed(text), number)) throw engine::FormatError(fmt::format("\"{}\" is no number", text));
  return number;
}

std::int64_t IntegerIn(std::string_view text) {
  std::string_view digits = Trimmed(text);
  if (digits.starts_with('+') && !digits.starts_with("+-")) digits.remove_prefix(1);
  std::int64_t number = 0;
  const auto [stop, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
  if (error == std::errc::invalid_argument || stop != digits.data() + digits.size()) {
    throw engine::FormatError(fmt::format("\"{}\" is no whole number", text));
  }
  if (error != std::errc()) throw engine::OutOfRangeError(fmt::format("{} does not fit an integer", text));
  return number;
}

}  // namespace

ValueMap::ValueMap(std::initializer_list<Entry> entries) {
  for (const Entry& entry : entries) (*this)[entry.key] = entry.value;
}

const Value* ValueMap::Find(std::string_view key) const {
  if (_slots.empty()) {
    for (const Entry& entry : _entries) {
      if (entry.key == key) return &entry.value;
    }
    return nullptr;
  }
  const std::size_t mask = _slots.size() - 1;
  for (std::size_t slot = std::hash<std::string_view>()(key) & mask; _slots[slot] != 0; slot = (slot + 1) & mask) {
    const Entry& entry = _entries[_slots[slot] - 1];
    if (entry.key == key) return &entry.value;
  }
  return nullptr;
}

Value* ValueMap::Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }

const Value& ValueMap::At(std::string_view key) const {
  if (const Value* value = Find(key)) return *value;
  throw engine::KeyMissingError(fmt::format("no \"{}\" among the {} entries of the map", key, _entries.size()));
}

Value& ValueMap::operator[](std::string_view key) {
  if (Value* value = Find(key)) return *value;
  _entries.push_back({std::string(key), Value()});
  AddToIndex();
  return _entries.back().value;
}

bool ValueMap::Add(std::string_view key, Value value) {
  const std::size_t size = _entries.size();
  Value& place = (*this)[key];
  if (_entries.size() == size) return false;
  place = std::move(value);
  return true;
}

bool ValueMap::operator==(const ValueMap& other) const { return _entries == other._entries; }

// Takes in the newest entry. The table stays at most half full.
void ValueMap::AddToIndex() {
  if (_entries.size() <= ManyEntries) return;
  const auto add = [this](std::size_t position) {
    const std::size_t mask = _slots.size() - 1;
    std::size_t slot = std::hash<std::string_view>()(_entries[position].key) & mask;
    while (_slots[slot] != 0) slot = (slot + 1) & mask;
    _slots[slot] = static_cast<std::uint32_t>(position + 1);
  };
  if (_entries.size() * 2 <= _slots.size()) return add(_entries.size() - 1);
  _slots.assign(std::bit_ceil(_entries.size() * 4), 0);
  for (std::size_t position = 0; position < _entries.size(); ++position) add(position);
}

ValueKind Value::Kind() const {
  constexpr ValueKind kinds[] = {ValueKind::None,   ValueKind::Bool,   ValueKind::Integer, ValueKind::Integer,
                                 ValueKind::Double, ValueKind::Text,   ValueKind::List,    ValueKind::Map,
                                 ValueKind::Bytes,  ValueKind::Record, ValueKind::Error};
  return kinds[_data.index()];
}

bool Value::ToBool() const {
  switch (Kind()) {
    case ValueKind::None:
      return false;
    case ValueKind::Bool:
      return As<bool>();
    case ValueKind::Integer:
      return !If<std::int64_t>() || As<std::int64_t>() != 0;
    case ValueKind::Double:
      return As<double>() != 0;
    case ValueKind::Text:
      break;
    default:
      ThrowNot(typeid(bool));
  }
  std::string word(Trimmed(As<std::string>()));
  for (char& c : word) c |= 0x20;
  if (word != "true" && word != "false") {
    throw engine::FormatError(fmt::format("\"{}\" is neither true nor false", As<std::string>()));
  }
  return word == "true";
}

std::int32_t Value::ToInt32() const {
  const std::int64_t number = ToInt64();
  if (number != static_cast<std::int32_t>(number)) {
    throw engine::OutOfRangeError(fmt::format("{} does not fit 32 bits", number));
  }
  return static_cast<std::int32_t>(number);
}

std::int64_t Value::ToInt64() const {
  switch (Kind()) {
    case ValueKind::None:
      return 0;
    case ValueKind::Bool:
      return As<bool>();
    case ValueKind::Integer:
      if (const std::int64_t* number = If<std::int64_t>()) return *number;
      break;
    case ValueKind::Double:
      if (const double number = std::nearbyint(As<double>()); number >= -0x1p63 && number < 0x1p63) {
        return static_cast<std::int64_t>(number);
      }
      break;
    case ValueKind::Text:
      return IntegerIn(As<std::string>());
    default:
      ThrowNot(typeid(std::int64_t));
  }
  throw engine::OutOfRangeError(fmt::format("{} does not fit an integer", ToText()));
}

double Value::ToDouble() const {
  switch (Kind()) {
    case ValueKind::None:
      return 0;
    case ValueKind::Bool:
      return As<bool>();
    case ValueKind::Integer:
      return If<std::int64_t>() ? static_cast<double>(As<std::int64_t>()) : static_cast<double>(As<std::uint64_t>());
    case ValueKind::Double:
      return As<double>();
    case ValueKind::Text:
      return NumberIn(As<std::string>());
    default:
      ThrowNot(typeid(double));
  }
}

std::string Value::ToText() const {
  switch (Kind()) {
    case ValueKind::None:
      return {};
    case ValueKind::Bool:
      return As<bool>() ? "True" : "False";
    case ValueKind::Integer:
      return If<std::int64_t>() ? std::to_string(As<std::int64_t>()) : std::to_string(As<std::uint64_t>());
    case ValueKind::Double: {
      std::string text;
      AppendNumber(text, As<double>());
      return text;
    }
    case ValueKind::Text:
      return As<std::string>();
    case ValueKind::Error:
      return As<engine::Error>().what();
    default:
      break;
  }
  JsonWriter writer;
  WriteTo(writer);
  return writer.TakeText();
}

void Value::WriteTo(JsonWriter& writer) const {
  switch (Kind()) {
    case ValueKind::None:
      return writer.WriteNull();
    case ValueKind::Bool:
      return writer.WriteBool(As<bool>());
    case ValueKind::Integer:
      return If<std::int64_t>() ? writer.WriteLong(As<std::int64_t>()) : writer.WriteULong(As<std::uint64_t>());
    case ValueKind::Double:
      return writer.WriteDouble(As<double>());
    case ValueKind::Text:
      return writer.WriteString(As<std::string>());
    case ValueKind::Error:
      return writer.WriteString(As<engine::Error>().what());
    case ValueKind::Record:
      return As<RecordValue>().write(As<RecordValue>().data.get(), writer);
    case ValueKind::List:
      writer.WriteArrayStart();
      for (const Value& item : As<ValueList>()) item.WriteTo(writer);
      return writer.WriteArrayEnd();
    case ValueKind::Map:
      writer.WriteObjectStart();
      for (const ValueMap::Entry& entry : As<ValueMap>()) {
        writer.WritePropertyName(entry.key);
        entry.value.WriteTo(writer);
      }
      return writer.WriteObjectEnd();
    case ValueKind::Bytes:
      writer.WriteArrayStart();
      for (const std::uint8_t byte : As<Bytes>()) writer.WriteInt(byte);
      return writer.WriteArrayEnd();
  }
}

void Value::ThrowNot(const std::type_info& wanted) const {
  throw engine::CastError(fmt::format("the value is {}, not {}", NameOf(Kind()), engine::TypeName(wanted)));
}

}  // namespace net
