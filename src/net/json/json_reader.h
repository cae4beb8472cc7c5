// Reads JSON text token by token, without building a document.
//
//   JsonReader reader(R"({"name": "Ada"})");
//   while (reader.Read()) Handle(reader.Token(), reader.Value());
//
// The text must outlive the reader. It may contain several objects or arrays in a row; a bare number or string at the
// top level is an error. Errors throw JsonError and end the reading.
#pragma once

#include <bitset>
#include <cstdint>
#include <string_view>

#include "net/json/json_lexer.h"
#include "net/json/json_text.h"
#include "net/json/value.h"

namespace net {

enum class JsonReaderToken {
  None,
  ObjectStart,
  PropertyName,
  ObjectEnd,
  ArrayStart,
  ArrayEnd,
  Int,
  Long,  // does not fit in 32 bits
  Double,
  String,
  Boolean,
  Null,
  ULong,  // does not fit in Long; larger integers become Double
};

class JsonReader {
 public:
  explicit JsonReader(std::string_view text) : _lexer(text) {}

  bool Read();  // false at the end of the text

  JsonReaderToken Token() const { return _token; }
  net::Value Value() const;  // of a property name, string, number or bool; otherwise none

  // The same without a copy, for specific tokens.
  std::string_view Text() const { return _lexer.StringValue(); }  // PropertyName, String; valid until the next Read
  std::int64_t Integer() const { return _integer; }               // Int, Long; for ULong, its bits
  double Number() const;                                          // any number
  bool Flag() const { return _integer != 0; }                     // Boolean

  int Depth() const { return _depth; }  // the number of open arrays and objects
  // The current position, such as "pets[2].name", relative to the outermost `depth` arrays and objects.
  std::string Path(int depth = 0) const;

 private:
  bool ReadSymbol();
  void ReadValue();
  void ClassifyNumber();
  void Open(JsonReaderToken token, bool isObject);
  void Close(JsonReaderToken token);
  bool IsInObject() const { return _depth > 0 && _isObject[_depth - 1]; }
  [[noreturn]] void RejectEnd() const;  // out of line, so that ReadSymbol can be inlined
  [[noreturn]] void Reject() const;

  JsonLexer _lexer;
  JsonReaderToken _token = JsonReaderToken::None;
  std::int64_t _integer = 0;
  double _double = 0;

  std::bitset<MaxJsonDepth> _isObject;  // the open arrays and objects, outermost first
  int _depth = 0;
  bool _hasItems = false;  // in the innermost one; a comma must precede the next item
};

}  // namespace net
