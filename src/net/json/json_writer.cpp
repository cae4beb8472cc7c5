/*
 * Builds JSON text by appending to _text, with a small state machine that refuses a call in the
 * wrong place. _scope says what may come next, and _outer holds the scopes to return to. The
 * scalar writers put their text between BeginValue, which checks the place and adds a comma in
 * arrays, and EndValue, which moves from a property's value back to its object. Open and Close do
 * the same for arrays and objects.
 */
#include "net/json/json_writer.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <utility>

#include "engine/base/text.h"

namespace net {

void JsonWriter::WritePropertyName(std::string_view name) {
  if (_scope != Scope::Object) Refuse("a property name");
  if (_hasItems) _text += ',';
  AppendQuoted(_text, name, HexDigits::Upper);
  _text += ':';
  _scope = Scope::ObjectValue;
}

void JsonWriter::WriteNull() {
  BeginValue();
  _text += "null";
  EndValue();
}

void JsonWriter::WriteBool(bool flag) {
  BeginValue();
  _text += flag ? "true" : "false";
  EndValue();
}

void JsonWriter::WriteLong(std::int64_t number) {
  BeginValue();
  const fmt::format_int digits(number);
  _text.append(digits.data(), digits.size());
  EndValue();
}

void JsonWriter::WriteULong(std::uint64_t number) {
  BeginValue();
  const fmt::format_int digits(number);
  _text.append(digits.data(), digits.size());
  EndValue();
}

void JsonWriter::WriteFloat(float number) { WriteAllDigits(number); }

void JsonWriter::WriteAllDigits(auto number) {
  if (!std::isfinite(number)) throw JsonError(fmt::format("JSON has no number for {}", number));
  BeginValue();
  char buffer[32];
  const char* end = std::to_chars(buffer, buffer + sizeof buffer, number).ptr;
  const std::string_view digits(buffer, end);
  _text += digits;
  if (digits.find_first_of(".e") == digits.npos) _text += ".0";
  EndValue();
}

void JsonWriter::WriteDouble(double number) {
  // Rounded to 15 digits, the largest numbers would be too large to be read.
  if (_digits == Digits::All || std::abs(number) > 1.79769313486231e308) return WriteAllDigits(number);
  // NaN ends up here, as it fails the comparison above; infinity has already gone to
  // WriteAllDigits, which throws too.
  if (!std::isfinite(number)) throw JsonError(fmt::format("JSON has no number for {}", number));
  BeginValue();
  const std::string digits = engine::ToText(number);
  _text += digits;
  if (digits.find_first_of(".E") == digits.npos) _text += ".0";
  EndValue();
}

void JsonWriter::WriteString(std::string_view text) {
  BeginValue();
  AppendQuoted(_text, text, HexDigits::Upper);
  EndValue();
}

void JsonWriter::WriteJson(std::string_view value) {
  BeginValue();
  _text += value;
  EndValue();
}

std::string JsonWriter::TakeText() {
  std::string text = std::move(_text);
  // A moved-from string may hold anything, so Reset has to clear it.
  Reset();
  return text;
}

void JsonWriter::Reset() {
  _text.clear();
  _outer.clear();
  _scope = Scope::Top;
  _hasItems = false;
}

void JsonWriter::Open(Scope kind, char bracket) {
  if (_scope == Scope::Object || (_scope == Scope::Top && !_text.empty())) Refuse("an object or array");
  if (_outer.size() == MaxJsonDepth)
    throw JsonError(fmt::format("the value is nested more than {} deep", MaxJsonDepth));
  // In an object the comma came with the property name.
  if (_scope == Scope::Array && _hasItems) _text += ',';
  _text += bracket;
  // By the time the new scope closes, the property has its value, so Object is the scope to return
  // to.
  _outer.push_back(_scope == Scope::ObjectValue ? Scope::Object : _scope);
  _scope = kind;
  _hasItems = false;
}

void JsonWriter::Close(Scope kind, char bracket) {
  if (_scope != kind) Refuse(kind == Scope::Array ? "the end of an array" : "the end of an object");
  _text += bracket;
  // An open array or object has an outer scope, at least Top, so _outer is not empty here.
  _scope = _outer.back();
  _outer.pop_back();
  _hasItems = true;
}

void JsonWriter::BeginValue() {
  if (_scope == Scope::Array) {
    if (_hasItems) _text += ',';
  } else if (_scope != Scope::ObjectValue) {
    Refuse("a value");
  }
}

void JsonWriter::EndValue() {
  if (_scope == Scope::ObjectValue) _scope = Scope::Object;
  _hasItems = true;
}

void JsonWriter::Refuse(const char* call) const {
  if (_scope == Scope::Top && !_text.empty()) throw JsonError("the JSON text is complete: nothing can follow it");
  // In the order of Scope, which serves as the index.
  constexpr const char* places[] = {"before the first object or array", "in an array",
                                    "in an object between properties", "after a property name"};
  throw JsonError(fmt::format("{} cannot be written {}", call, places[static_cast<int>(_scope)]));
}

}  // namespace net
