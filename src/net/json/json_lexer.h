// Splits JSON text into tokens for JsonReader. Lenient with handwritten text: allows both kinds of comments between
// tokens, and single-quoted strings.
#pragma once

#include <string>
#include <string_view>

#include "net/json/json_text.h"

namespace net {

enum class GrammarSymbol : char {
  Comma = ',',
  Colon = ':',
  ArrayOpen = '[',
  ArrayClose = ']',
  ObjectOpen = '{',
  ObjectClose = '}',
  StringChars = '"',
  NumberLiteral = '0',
  TrueLiteral = 't',
  FalseLiteral = 'f',
  NullLiteral = 'n',
};

class JsonLexer {
 public:
  explicit JsonLexer(std::string_view text) : _next(text.data()), _end(text.data() + text.size()), _start(_next) {
    _next += ByteOrderMarkLength(text);
  }

  // False at the end of the text, even inside a string or comment or directly after a number. Throws JsonError for an
  // unexpected character.
  bool NextToken();

  GrammarSymbol Token() const { return _token; }

  // The decoded string, or the digits of the number; valid until the next token.
  std::string_view StringValue() const { return _value; }

  std::size_t Position() const { return _next - _start; }  // in bytes, after the token
  std::string_view Text() const { return {_start, _end}; }

 private:
  bool SkipBlanks();
  void SkipComment();
  bool ReadString(char quote);
  void ReadEscape();
  bool ReadNumber();
  void SkipDigits();
  void ReadKeyword(std::string_view word);
  [[noreturn]] void Reject() const;

  const char* _next;
  const char* _end;
  const char* _start;
  GrammarSymbol _token{};
  std::string_view _value;
  std::string _decoded;  // a string with escapes; without them, the value points into the text
};

}  // namespace net
