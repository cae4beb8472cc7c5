// Shared by everything that reads or writes JSON.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/errors.h"

namespace net {

// Malformed JSON text, or JSON that does not match the expected type.
class JsonError : public engine::Error {
 public:
  using Error::Error;
};

// The nesting limit, so that no input can exhaust the stack.
inline constexpr int MaxJsonDepth = 100;

// Some editors and servers start a text with a byte order mark.
inline std::size_t ByteOrderMarkLength(std::string_view text) { return text.starts_with("\xEF\xBB\xBF") ? 3 : 0; }

// Quotes a string in pure ASCII: other characters become \uXXXX, one for each UTF-16 unit.
enum class HexDigits { Upper, Lower };
void AppendQuoted(std::string& out, std::string_view text, HexDigits digits);

// Appends the character that a \uXXXX escape stands for. The second half of a surrogate pair joins the first; an
// unpaired half is kept as it is.
void AppendUtf16Unit(std::string& out, char16_t unit);

// Parses all of `text` as a JSON number; infinity if it is too large. False if it is not a number.
bool ParseNumber(std::string_view text, double& number);

}  // namespace net
