/*
 * Converts JSON text to a Value and back. Decoding consumes a view of the text from the front,
 * with one function per kind of syntax that calls ReadValue again for nested values. Encoding
 * walks the Value recursively and appends to a single string. Both limit the nesting by
 * MaxJsonDepth, which bounds the recursion, and both report failure through a bool that the public
 * functions turn into an empty result, so that partial output never leaves them.
 */
#include "net/http/http_json.h"

#include <charconv>
#include <cmath>

#include "engine/base/text.h"
#include "net/json/json_text.h"
#include "net/json/json_writer.h"

namespace net {
namespace {

// Each function returns false at the first error that cannot be tolerated, which ends the decoding.
class Decoder {
 public:
  // Skips a byte order mark. The decoder keeps only a view, so the text must outlive it.
  explicit Decoder(std::string_view text) : _rest(text.substr(ByteOrderMarkLength(text))) {}

  // The first character decides the kind. Text, lists and maps are first stored empty in the value
  // and then filled in place, so after a failure the value may hold a part of the content.
  bool ReadValue(Value& value) {
    switch (LookAhead()) {
      case '"':
        return ReadString((value = std::string()).As<std::string>());
      case '{':
        return ReadItems('}', [&, &map = (value = ValueMap()).As<ValueMap>()] { return ReadMember(map); });
      case '[':
        return ReadItems(']',
                         [&, &list = (value = ValueList()).As<ValueList>()] { return ReadValue(list.emplace_back()); });
      case 't':
        value = true;
        return Take("true");
      case 'f':
        value = false;
        return Take("false");
      case 'n':
        value = {};
        return Take("null");
      default:
        return ReadNumber(value);
    }
  }

 private:
  // The next non-blank character; 0 at the end.
  char LookAhead() {
    // If only blanks are left, the search returns npos, and the minimum limits this to what is
    // there to remove.
    _rest.remove_prefix(std::min(_rest.find_first_not_of(" \t\r\n"), _rest.size()));
    return _rest.empty() ? '\0' : _rest[0];
  }

  bool Take(std::string_view expected) {
    if (!_rest.starts_with(expected)) return false;
    _rest.remove_prefix(expected.size());
    return true;
  }

  // Reads a list or map from its opening to its closing bracket. Commas are skipped wherever an
  // item could start, so missing and surplus ones are tolerated: "[1,,2 3,]" yields 1, 2 and 3.
  template <class ReadItem>
  bool ReadItems(char end, ReadItem&& readItem) {
    // Counts the open brackets. Failing paths need not count down again, because they end the
    // decoding.
    if (++_depth > MaxJsonDepth) return false;
    _rest.remove_prefix(1);
    for (char next; (next = LookAhead()) != end;) {
      if (next != ',' ? !readItem() : !Take(",")) return false;
    }
    _rest.remove_prefix(1);
    --_depth;
    return true;
  }

  bool ReadMember(ValueMap& map) {
    std::string name;
    return LookAhead() == '"' && ReadString(name) && LookAhead() == ':' && Take(":") && ReadValue(map[name]);
  }

  // Copies whole stretches up to the next quote or backslash. For "a\nb" it appends a, lets
  // ReadEscape add the line break, then appends b and stops at the quote. A missing closing quote
  // is an error.
  bool ReadString(std::string& text) {
    _rest.remove_prefix(1);
    while (true) {
      const std::size_t length = _rest.find_first_of("\"\\");
      if (length == _rest.npos) return false;
      text.append(_rest, 0, length);
      const bool isEnd = _rest[length] == '"';
      _rest.remove_prefix(length + 1);
      if (isEnd) return true;
      if (!ReadEscape(text)) return false;
    }
  }

  // Unknown escapes are ignored.
  bool ReadEscape(std::string& text) {
    if (_rest.empty()) return false;
    const char letter = _rest[0];
    _rest.remove_prefix(1);
    // Both texts are read by the same index: n is at position 5, and so is the line break.
    constexpr std::string_view letters = "\"\\/bfnrt";
    constexpr std::string_view meanings = "\"\\/\b\f\n\r\t";
    if (const std::size_t known = letters.find(letter); known != letters.npos) text += meanings[known];
    if (letter == 'u') return ReadUnit(text);
    while (!_rest.empty() && (_rest[0] & 0xc0) == 0x80) _rest.remove_prefix(1);  // the rest of a non-ASCII character
    return true;
  }

  bool ReadUnit(std::string& text) {
    const std::string_view digits = engine::Trim(_rest.substr(0, 4));
    std::uint16_t unit;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), unit, 16);
    if (_rest.size() < 4 || error != std::errc() || end != digits.data() + digits.size()) return false;
    _rest.remove_prefix(4);
    AppendUtf16Unit(text, unit);
    return true;
  }

  bool ReadNumber(Value& value) {
    const std::string_view digits = _rest.substr(0, _rest.find_first_not_of("0123456789+-.eE"));
    double number;
    if (!ParseNumber(digits, number) || std::isinf(number)) return false;
    _rest.remove_prefix(digits.size());
    value = number;
    // A double has 53 bits, but ids need all of their digits.
    std::int64_t whole;
    const char* const digitsEnd = digits.data() + digits.size();
    const auto [end, error] = std::from_chars(digits.data(), digitsEnd, whole);
    // 9007199254740993 would become ...992 as a double, so it is stored as an integer instead.
    // Smaller numbers stay doubles, and so do "1e20", where the integer ends at the e, and whole
    // numbers beyond 64 bits.
    if (std::abs(number) >= 0x1p53 && error == std::errc() && end == digitsEnd) value = whole;
    return true;
  }

  std::string_view _rest;
  int _depth = 0;
};

bool Append(std::string& out, const Value& value, int depth);

// The two characters of brackets enclose the items. If an item fails, the text written so far
// remains in out, and the caller must discard it.
bool AppendItems(std::string& out, std::string_view brackets, const auto& items, auto&& appendItem) {
  out += brackets[0];
  bool isFirst = true;
  for (const auto& item : items) {
    if (!isFirst) out += ',';
    isFirst = false;
    if (!appendItem(item)) return false;
  }
  out += brackets[1];
  return true;
}

// Records encode themselves.
bool AppendRecord(std::string& out, const Value& record) {
  try {
    // The record is written as the only item of an array, whose brackets are then cut off: "[{}]"
    // has 4 characters, and the 2 from position 1 are "{}". As out is changed last, an error
    // leaves it as it was.
    JsonWriter writer;
    writer.WriteArrayStart();
    record.WriteTo(writer);
    writer.WriteArrayEnd();
    const std::string text = writer.TakeText();
    out.append(text, 1, text.size() - 2);
    return true;
  } catch (const JsonError&) {
    return false;
  }
}

// The outermost value has depth 0, and each list or map around a value adds 1.
bool Append(std::string& out, const Value& value, int depth) {
  if (depth > MaxJsonDepth) return false;
  switch (value.Kind()) {
    case ValueKind::None:
      out += "null";
      return true;
    case ValueKind::Bool:
      out += value.As<bool>() ? "true" : "false";
      return true;
    case ValueKind::Integer:
      out += value.ToText();
      return true;
    case ValueKind::Double:
      // JSON has no notation for infinity or NaN.
      if (!std::isfinite(value.ToDouble())) return false;
      out += engine::ToText(value.ToDouble());
      return true;
    case ValueKind::Text:
      AppendQuoted(out, value.As<std::string>(), HexDigits::Lower);
      return true;
    case ValueKind::Bytes:
      // Bytes become a list of numbers, such as [1,255].
      return AppendItems(out, "[]", value.As<Bytes>(), [&](std::uint8_t byte) {
        out += std::to_string(byte);
        return true;
      });
    case ValueKind::List:
      return AppendItems(out, "[]", value.As<ValueList>(),
                         [&](const Value& item) { return Append(out, item, depth + 1); });
    case ValueKind::Map:
      return AppendItems(out, "{}", value.As<ValueMap>(), [&](const ValueMap::Entry& entry) {
        AppendQuoted(out, entry.key, HexDigits::Lower);
        out += ':';
        return Append(out, entry.value, depth + 1);
      });
    case ValueKind::Record:
      return AppendRecord(out, value);
    case ValueKind::Error:
      return false;
  }
  return false;
}

}  // namespace

// Invalid text and the text "null" both give an empty value. Callers who must tell them apart need
// TryDecode.
Value HttpJson::Decode(std::string_view text) {
  bool success;
  return TryDecode(text, success);
}

Value HttpJson::TryDecode(std::string_view text, bool& success) {
  Value value;
  success = Decoder(text).ReadValue(value);
  // Drops what was decoded before an error.
  return success ? value : Value();
}

std::optional<std::string> HttpJson::Encode(const Value& value) {
  std::string text;
  return Append(text, value, 0) ? std::optional(std::move(text)) : std::nullopt;
}

}  // namespace net
