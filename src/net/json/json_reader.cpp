/*
 * Turns the lexer's symbols into JSON tokens, one for each successful Read, while checking that
 * they follow the grammar. Read decides from the last token, the depth and _hasItems what may come
 * next, and leaves values to ReadValue, which opens an array or object or classifies a scalar.
 * What a scalar holds stays in _integer, _double or the lexer's text until the next Read, so the
 * accessor called must suit the current token. A symbol out of place throws JsonError.
 */
#include "net/json/json_reader.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <vector>

namespace net {
namespace {

std::string Describe(GrammarSymbol symbol) {
  switch (symbol) {
    case GrammarSymbol::StringChars:
      return "string";
    case GrammarSymbol::NumberLiteral:
      return "number";
    case GrammarSymbol::TrueLiteral:
      return "true";
    case GrammarSymbol::FalseLiteral:
      return "false";
    case GrammarSymbol::NullLiteral:
      return "null";
    default:
      return fmt::format("'{}'", static_cast<char>(symbol));
  }
}

}  // namespace

bool JsonReader::Read() {
  // The last token is the sole record that a name still waits for its value, so it must be looked
  // at before it is cleared.
  const bool isValueDue = _token == JsonReaderToken::PropertyName;
  _token = JsonReaderToken::None;
  if (!ReadSymbol()) return false;

  if (isValueDue) {
    if (_lexer.Token() != GrammarSymbol::Colon) Reject();
    ReadSymbol();
    ReadValue();
    return true;
  }

  const bool isInObject = IsInObject();
  if (_depth > 0) {
    // The closing bracket is tested before the comma and not after it, so "[]" and "[1]" end here,
    // while in "[1,]" the bracket reaches ReadValue and is rejected.
    if (_lexer.Token() == (isInObject ? GrammarSymbol::ObjectClose : GrammarSymbol::ArrayClose)) {
      Close(isInObject ? JsonReaderToken::ObjectEnd : JsonReaderToken::ArrayEnd);
      return true;
    }
    if (_hasItems) {
      if (_lexer.Token() != GrammarSymbol::Comma) Reject();
      ReadSymbol();
    }
  }
  if (!isInObject) {
    ReadValue();
    return true;
  }
  if (_lexer.Token() != GrammarSymbol::StringChars) Reject();
  _token = JsonReaderToken::PropertyName;
  return true;
}

// False at the end of a complete text.
bool JsonReader::ReadSymbol() {
  if (_lexer.NextToken()) return true;
  if (_depth > 0) RejectEnd();
  return false;
}

void JsonReader::ReadValue() {
  _hasItems = true;
  switch (_lexer.Token()) {
    case GrammarSymbol::ObjectOpen:
      return Open(JsonReaderToken::ObjectStart, true);
    case GrammarSymbol::ArrayOpen:
      return Open(JsonReaderToken::ArrayStart, false);
    default:
      break;
  }
  // Brackets that open something were handled above, so this is a scalar or a stray symbol at the
  // top level.
  if (_depth == 0) Reject();

  switch (_lexer.Token()) {
    case GrammarSymbol::StringChars:
      _token = JsonReaderToken::String;
      break;
    case GrammarSymbol::NumberLiteral:
      ClassifyNumber();
      break;
    case GrammarSymbol::NullLiteral:
      _token = JsonReaderToken::Null;
      break;
    case GrammarSymbol::TrueLiteral:
    case GrammarSymbol::FalseLiteral:
      _token = JsonReaderToken::Boolean;
      _integer = _lexer.Token() == GrammarSymbol::TrueLiteral;
      break;
    default:
      Reject();
  }
}

// Tries int64, then uint64, then double. An overflowing integer still stops at the end of the
// digits, whereas "1.5" stops at the point and goes straight to double. 18446744073709551615 fails
// as int64 but fits uint64; 99999999999999999999 fits neither and becomes 1e20.
void JsonReader::ClassifyNumber() {
  const std::string_view digits = _lexer.StringValue();
  const char* const end = digits.data() + digits.size();
  const auto [stop, error] = std::from_chars(digits.data(), end, _integer);
  if (stop == end) {
    if (error == std::errc()) {
      _token = _integer == static_cast<std::int32_t>(_integer) ? JsonReaderToken::Int : JsonReaderToken::Long;
      return;
    }
    std::uint64_t large;
    if (std::from_chars(digits.data(), end, large).ec == std::errc()) {
      _integer = static_cast<std::int64_t>(large);
      _token = JsonReaderToken::ULong;
      return;
    }
  }
  if (!ParseNumber(digits, _double) || std::isinf(_double)) {
    throw JsonError(fmt::format("the JSON number {} is too large", digits.substr(0, 40)));
  }
  _token = JsonReaderToken::Double;
}

void JsonReader::Open(JsonReaderToken token, bool isObject) {
  // Checked before the write below, because _isObject has just MaxJsonDepth bits.
  if (_depth == MaxJsonDepth) throw JsonError(fmt::format("the JSON text is nested more than {} deep", MaxJsonDepth));
  _isObject[_depth++] = isObject;
  _hasItems = false;
  _token = token;
}

void JsonReader::Close(JsonReaderToken token) {
  --_depth;
  // The array or object just closed is itself an item of the outer one.
  _hasItems = true;
  _token = token;
}

double JsonReader::Number() const {
  switch (_token) {
    case JsonReaderToken::Double:
      return _double;
    case JsonReaderToken::ULong:
      // Without the inner cast, a number from 2^63 up would come out negative.
      return static_cast<double>(static_cast<std::uint64_t>(_integer));
    default:
      return static_cast<double>(_integer);
  }
}

Value JsonReader::Value() const {
  switch (_token) {
    case JsonReaderToken::PropertyName:
    case JsonReaderToken::String:
      return Text();
    case JsonReaderToken::Int:
    case JsonReaderToken::Long:
      return _integer;
    case JsonReaderToken::ULong:
      return static_cast<std::uint64_t>(_integer);
    case JsonReaderToken::Double:
      return _double;
    case JsonReaderToken::Boolean:
      return Flag();
    default:
      return {};
  }
}

// Only needed for errors, so it is computed by reading the text again.
std::string JsonReader::Path(int depth) const {
  std::vector<std::string> names;  // one for each open array or object
  // The index of the next item in an array, or -1 for an object.
  std::vector<int> counts;
  JsonReader walk(_lexer.Text());
  try {
    // Stops at the token that this reader has reached, or by the same exception.
    while (walk._lexer.Position() < _lexer.Position() && walk.Read()) {
      const JsonReaderToken token = walk.Token();
      if (token == JsonReaderToken::ObjectEnd || token == JsonReaderToken::ArrayEnd) {
        names.pop_back();
        counts.pop_back();
      } else if (token == JsonReaderToken::PropertyName) {
        names.back() = fmt::format(".{}", walk.Text());
      } else {
        // Names the item by its index and moves the count on; in an object the property name has
        // already set it. At the third item of "pets", names holds ".pets" and "[2]".
        if (!counts.empty() && counts.back() >= 0) names.back() = fmt::format("[{}]", counts.back()++);
        if (token == JsonReaderToken::ObjectStart || token == JsonReaderToken::ArrayStart) {
          names.emplace_back();
          counts.push_back(token == JsonReaderToken::ArrayStart ? 0 : -1);
        }
      }
    }
  } catch (const JsonError&) {  // reached the error again
  }
  std::string path;
  for (std::size_t i = static_cast<std::size_t>(depth); i < names.size(); ++i) path += names[i];
  return path.starts_with('.') ? path.substr(1) : path;
}

void JsonReader::RejectEnd() const { throw JsonError("the JSON text ends before its last array or object is closed"); }

void JsonReader::Reject() const {
  throw JsonError(fmt::format("unexpected {} in JSON at byte {}", Describe(_lexer.Token()), _lexer.Position()));
}

}  // namespace net
