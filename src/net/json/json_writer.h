// Writes compact JSON call by call, and throws for any call that would make it malformed.
//
//   JsonWriter writer;
//   writer.WriteObjectStart();
//   writer.WritePropertyName("name");
//   writer.WriteString("Ada");
//   writer.WriteObjectEnd();
//   Send(writer.TakeText());
//
// The text is always a single object or array, in pure ASCII, nested at most 100 levels deep.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "net/json/json_text.h"

namespace net {

class JsonWriter {
 public:
  enum class Digits { Fifteen, All };
  explicit JsonWriter(Digits ofDoubles = Digits::Fifteen) : _digits(ofDoubles) {}

  void WriteObjectStart() { Open(Scope::Object, '{'); }
  void WriteObjectEnd() { Close(Scope::Object, '}'); }
  void WriteArrayStart() { Open(Scope::Array, '['); }
  void WriteArrayEnd() { Close(Scope::Array, ']'); }
  void WritePropertyName(std::string_view name);

  void WriteNull();
  void WriteBool(bool flag);
  void WriteInt(std::int32_t number) { WriteLong(number); }
  void WriteLong(std::int64_t number);
  void WriteULong(std::uint64_t number);
  void WriteFloat(float number);    // enough digits to read back as the same number
  void WriteDouble(double number);  // always with a fraction or an exponent, so that it reads back as a double
  void WriteString(std::string_view text);
  void WriteJson(std::string_view value);  // already encoded, such as an exact decimal; not validated

  const std::string& GetText() const { return _text; }
  std::string TakeText();  // resets the writer
  void Reset();

 private:
  enum class Scope : std::uint8_t { Top, Array, Object, ObjectValue };  // ObjectValue: after a name, before its value

  void Open(Scope kind, char bracket);
  void Close(Scope kind, char bracket);
  void BeginValue();
  void EndValue();
  [[noreturn]] void Refuse(const char* call) const;
  void WriteAllDigits(auto number);

  const Digits _digits;
  std::string _text;
  std::vector<Scope> _outer;
  Scope _scope = Scope::Top;
  bool _hasItems = false;  // in the innermost scope
};

}  // namespace net
