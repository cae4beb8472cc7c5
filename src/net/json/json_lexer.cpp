/*
 * Moves one pointer forward through the text, one token per call of NextToken, which skips blanks
 * and comments and then chooses a reader by the first character. A reader leaves the pointer just
 * behind its token. Reject builds its message from the character under the pointer, so the pointer
 * must stand on the offending one, or at the end, before it is called.
 */
#include "net/json/json_lexer.h"

#include <fmt/format.h>

#include <charconv>

namespace net {
namespace {

bool IsBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

}  // namespace

bool JsonLexer::NextToken() {
  if (!SkipBlanks()) return false;
  const char c = *_next;
  switch (c) {
    case ',':
    case ':':
    case '[':
    case ']':
    case '{':
    case '}':
      ++_next;
      _token = static_cast<GrammarSymbol>(c);
      return true;
    case '"':
    case '\'':
      return ReadString(c);
    case 't':
      ReadKeyword("true");
      return true;
    case 'f':
      ReadKeyword("false");
      return true;
    case 'n':
      ReadKeyword("null");
      return true;
    default:
      // Also receives characters that start no token, such as "x"; SkipDigits then rejects them.
      return ReadNumber();
  }
}

bool JsonLexer::SkipBlanks() {
  for (; _next != _end; ++_next) {
    if (*_next == '/') {
      SkipComment();
      // The loop would otherwise step past _end. A closed comment leaves the pointer on its last
      // character, which the loop then skips.
      if (_next == _end) return false;
    } else if (!IsBlank(*_next)) {
      return true;
    }
  }
  return false;
}

// Stops at the last character of the comment, or at the end of the text if the comment is not closed.
void JsonLexer::SkipComment() {
  ++_next;
  if (_next == _end || (*_next != '/' && *_next != '*')) Reject();
  const std::string_view rest(_next + 1, _end - _next - 1);
  const std::string_view close = *_next == '/' ? "\n" : "*/";
  const std::size_t length = rest.find(close);
  _next = length == rest.npos ? _end : rest.data() + length + close.size() - 1;
}

bool JsonLexer::ReadString(char quote) {
  _token = GrammarSymbol::StringChars;
  const char* start = ++_next;
  while (_next != _end && *_next != quote && *_next != '\\') ++_next;
  if (_next != _end && *_next == quote) {
    _value = {start, static_cast<std::size_t>(_next++ - start)};
    return true;
  }

  // The first backslash ends the cheap path, where the value is a view into the text. From here
  // on, escapes and the plain runs between them are collected in _decoded.
  _decoded.assign(start, _next);
  while (_next != _end && *_next != quote) {
    ReadEscape();
    start = _next;
    while (_next != _end && *_next != quote && *_next != '\\') ++_next;
    _decoded.append(start, _next);
  }
  if (_next == _end) return false;
  ++_next;
  _value = _decoded;
  return true;
}

void JsonLexer::ReadEscape() {
  if (++_next == _end) Reject();
  constexpr std::string_view letters = "\"'/\\bfnrt";
  constexpr std::string_view meanings = "\"'/\\\b\f\n\r\t";
  // Both lists share their order: "n" is at index 6, and so is the line feed.
  if (const std::size_t letter = letters.find(*_next); letter != letters.npos) {
    _decoded += meanings[letter];
    ++_next;
    return;
  }
  if (*_next != 'u') Reject();

  ++_next;
  std::uint16_t unit = 0;
  const char* stop = std::from_chars(_next, _end - _next < 4 ? _end : _next + 4, unit, 16).ptr;
  if (stop != _next + 4) {
    _next = stop;
    Reject();
  }
  _next = stop;
  AppendUtf16Unit(_decoded, unit);
}

bool JsonLexer::ReadNumber() {
  const char* start = _next;
  if (*_next == '-') ++_next;
  // A leading zero stands alone: in "01" the "1" is left over and fails the check for a delimiter
  // below.
  if (_next != _end && *_next == '0') {
    ++_next;
  } else {
    SkipDigits();
  }
  if (_next != _end && *_next == '.') {
    ++_next;
    SkipDigits();
  }
  if (_next != _end && (*_next == 'e' || *_next == 'E')) {
    ++_next;
    if (_next != _end && (*_next == '+' || *_next == '-')) ++_next;
    SkipDigits();
  }
  // More digits could follow, so "12" alone gives no token, while "12 " and "12]" do.
  if (_next == _end) return false;
  if (!IsBlank(*_next) && *_next != ',' && *_next != ']' && *_next != '}') Reject();
  _token = GrammarSymbol::NumberLiteral;
  _value = {start, static_cast<std::size_t>(_next - start)};
  return true;
}

void JsonLexer::SkipDigits() {
  if (_next == _end || !IsDigit(*_next)) Reject();
  while (_next != _end && IsDigit(*_next)) ++_next;
}

void JsonLexer::ReadKeyword(std::string_view word) {
  // The symbols for keywords have the first letter as their value.
  _token = static_cast<GrammarSymbol>(word[0]);
  for (const char letter : word) {
    if (_next == _end || *_next != letter) Reject();
    ++_next;
  }
}

void JsonLexer::Reject() const {
  if (_next == _end) throw JsonError("the JSON text ends in the middle of a value");
  // Without the cast, a byte from 0x80 up could be negative where char is signed.
  const auto c = static_cast<unsigned char>(*_next);
  throw JsonError(c > 0x20 && c < 0x7f ? fmt::format("invalid character {:c} in JSON at byte {}", c, Position())
                                       : fmt::format("invalid byte {:#04x} in JSON at byte {}", c, Position()));
}

}  // namespace net
