#include "net/json/value.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

#include "engine/base/text.h"
#include "engine/base/type_name.h"
#include "engine/base/unicode.h"
#include "net/json/json_writer.h"

namespace net {
namespace {

constexpr std::size_t ManyEntries = 16;  // up to this size, a linear search is faster than hashing

// The names are indexed by the enum's number, so they must stay in the order of ValueKind.
const char* NameOf(ValueKind kind) {
  constexpr const char* names[] = {"none",   "a bool", "an integer", "a double", "a text",
                                   "a list", "a map",  "bytes",      "a record", "an error"};
  return names[static_cast<int>(kind)];
}

template <class T>
T Parsed(const std::string& text) {
  T result{};
  if (!engine::TryParse(text, result)) {
    throw engine::FormatError(fmt::format("\"{}\" cannot be converted to {}", text, engine::TypeName<T>()));
  }
  return result;
}

}  // namespace

// A repeated key keeps its first position but takes the last value.
ValueMap::ValueMap(std::initializer_list<Entry> entries) {
  for (const Entry& entry : entries) (*this)[entry.key] = entry.value;
}

// Without a table this compares entry by entry. With one, it starts at the slot given by the hash
// and steps forward, wrapping at the end, until the key or an empty slot turns up. Since the table
// is at most half full, there is an empty slot to stop at.
const Value* ValueMap::Find(std::string_view key) const {
  if (_slots.empty()) {
    for (const Entry& entry : _entries) {
      if (entry.key == key) return &entry.value;
    }
    return nullptr;
  }
  // The table size is a power of two, so this mask replaces a modulo.
  const std::size_t mask = _slots.size() - 1;
  for (std::size_t slot = std::hash<std::string_view>()(key) & mask; _slots[slot] != 0; slot = (slot + 1) & mask) {
    // Slots hold position + 1, which leaves 0 free to mean empty.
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

// The returned reference lasts until the next insertion, which may move the entries to new memory.
Value& ValueMap::operator[](std::string_view key) {
  if (Value* value = Find(key)) return *value;
  _entries.push_back({std::string(key), Value()});
  AddToIndex();
  return _entries.back().value;
}

// Whether the key was new shows in the size: operator[] adds an entry only for an absent key.
bool ValueMap::Add(std::string_view key, Value value) {
  const std::size_t size = _entries.size();
  Value& place = (*this)[key];
  if (_entries.size() == size) return false;
  place = std::move(value);
  return true;
}

bool ValueMap::operator==(const ValueMap& other) const { return _entries == other._entries; }

// Indexes the newest entry. The table stays at most half full.
void ValueMap::AddToIndex() {
  if (_entries.size() <= ManyEntries) return;
  // Doesn't compare keys, because operator[] has already made sure that the new key is absent.
  const auto add = [this](std::size_t position) {
    const std::size_t mask = _slots.size() - 1;
    std::size_t slot = std::hash<std::string_view>()(_entries[position].key) & mask;
    while (_slots[slot] != 0) slot = (slot + 1) & mask;
    _slots[slot] = static_cast<std::uint32_t>(position + 1);
  };
  if (_entries.size() * 2 <= _slots.size()) return add(_entries.size() - 1);
  // The 17th entry creates 128 slots (17 * 4 = 68, rounded up), which last up to 64 entries; the
  // 65th leads to 512. A new size changes the mask and so the slots, hence every entry is added
  // again.
  _slots.assign(std::bit_ceil(_entries.size() * 4), 0);
  for (std::size_t position = 0; position < _entries.size(); ++position) add(position);
}

// One kind for each alternative of Data, in the same order. Integer appears twice, for the signed
// and the unsigned form.
ValueKind Value::Kind() const {
  constexpr ValueKind kinds[] = {ValueKind::None,   ValueKind::Bool,   ValueKind::Integer, ValueKind::Integer,
                                 ValueKind::Double, ValueKind::Text,   ValueKind::List,    ValueKind::Map,
                                 ValueKind::Bytes,  ValueKind::Record, ValueKind::Error};
  return kinds[_data.index()];
}

// Text is parsed as a bool, not as a number. Going through a double is precise enough for the
// rest, as only zero matters.
bool Value::ToBool() const {
  const std::string* text = If<std::string>();
  return text ? Parsed<bool>(*text) : ToDouble() != 0;
}

std::int32_t Value::ToInt32() const {
  const std::int64_t number = ToInt64();
  if (!std::in_range<std::int32_t>(number)) ThrowTooLarge();
  return static_cast<std::int32_t>(number);
}

// Stored integers and text skip the double, which cannot hold every integer above 2^53.
std::int64_t Value::ToInt64() const {
  if (const std::int64_t* number = If<std::int64_t>()) return *number;
  if (const std::string* text = If<std::string>()) return Parsed<std::int64_t>(*text);
  const double number = std::nearbyint(ToDouble());
  // The upper bound is exclusive because 2^63 itself is one too large. Written as a negation, the
  // test also catches NaN, for which both comparisons are false; casting such numbers would be
  // undefined.
  if (!(number >= -0x1p63 && number < 0x1p63)) ThrowTooLarge();
  return static_cast<std::int64_t>(number);
}

double Value::ToDouble() const {
  if (IsNone()) return 0;
  if (const bool* flag = If<bool>()) return *flag;
  if (const std::int64_t* number = If<std::int64_t>()) return static_cast<double>(*number);
  if (const std::uint64_t* number = If<std::uint64_t>()) return static_cast<double>(*number);
  if (const double* number = If<double>()) return *number;
  if (const std::string* text = If<std::string>()) return Parsed<double>(*text);
  ThrowNot(typeid(double));
}

// Letters from 0x10000 on need two UTF-16 units. 0xD7C0 is 0xD800 less 0x40, which takes off the
// 0x10000 offset: 0x1F600 gives 0xD83D and 0xDE00.
std::string Value::TextOf(char32_t letter) {
  const auto unit = [](char32_t code) { return static_cast<char16_t>(code); };
  if (letter < 0x10000) return engine::ToUtf8(std::u16string{unit(letter)});
  return engine::ToUtf8(std::u16string{unit(0xD7C0 + (letter >> 10)), unit(0xDC00 + (letter & 0x3FF))});
}

char32_t Value::CodeOfLetter() const {
  const std::string* text = If<std::string>();
  // A value that is not text counts as a character code, with negative numbers raised to 0.
  if (!text) return static_cast<char32_t>(std::max(ToInt32(), 0));
  const std::u16string units = engine::ToUtf16(*text);
  if (units.size() == 1) return units[0];
  const bool isPair = units.size() == 2 && (units[0] & 0xFC00) == 0xD800;
  if (!isPair) throw engine::FormatError(fmt::format("\"{}\" is not a single character", *text));
  // Undoes the split in TextOf: 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
  return 0x10000 + ((units[0] & 0x3FFu) << 10) + (units[1] & 0x3FFu);
}

std::string Value::ToText() const {
  if (IsNone()) return {};
  if (const bool* flag = If<bool>()) return engine::ToText(*flag);
  if (const std::int64_t* number = If<std::int64_t>()) return engine::ToText(*number);
  if (const std::uint64_t* number = If<std::uint64_t>()) return engine::ToText(*number);
  if (const double* number = If<double>()) return engine::ToText(*number);
  if (const std::string* text = If<std::string>()) return *text;
  if (const engine::Error* error = If<engine::Error>()) return error->what();
  // Lists, maps, bytes and records get here.
  JsonWriter writer;
  WriteTo(writer);
  return writer.TakeText();
}

void Value::WriteTo(JsonWriter& writer) const {
  if (IsNone()) return writer.WriteNull();
  if (const bool* flag = If<bool>()) return writer.WriteBool(*flag);
  if (const std::int64_t* number = If<std::int64_t>()) return writer.WriteLong(*number);
  if (const std::uint64_t* number = If<std::uint64_t>()) return writer.WriteULong(*number);
  if (const double* number = If<double>()) return writer.WriteDouble(*number);
  if (const std::string* text = If<std::string>()) return writer.WriteString(*text);
  if (const engine::Error* error = If<engine::Error>()) return writer.WriteString(error->what());
  if (const RecordValue* record = If<RecordValue>()) return record->write(record->data.get(), writer);
  if (const ValueMap* map = If<ValueMap>()) {
    writer.WriteObjectStart();
    for (const auto& [key, value] : *map) {
      writer.WritePropertyName(key);
      value.WriteTo(writer);
    }
    return writer.WriteObjectEnd();
  }
  writer.WriteArrayStart();
  if (const ValueList* list = If<ValueList>()) {
    for (const Value& item : *list) item.WriteTo(writer);
  } else {
    // Bytes are the one kind left, so As cannot throw. They become an array of numbers, such as
    // [1,2].
    for (const std::uint8_t byte : As<Bytes>()) writer.WriteInt(byte);
  }
  writer.WriteArrayEnd();
}

void Value::ThrowTooLarge() const {
  throw engine::OutOfRangeError(fmt::format("{} does not fit into an integer", ToText()));
}

void Value::ThrowNot(const std::type_info& wanted) const {
  throw engine::CastError(fmt::format("the value is {}, not {}", NameOf(Kind()), engine::TypeName(wanted)));
}

}  // namespace net
