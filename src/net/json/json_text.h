// What everybody shares who reads or writes JSON here.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/errors.h"

namespace net {

// JSON text that is malformed, or a value that does not fit its JSON.
class JsonError : public engine::Error {
 public:
  using Error::Error;
};

// More arrays and objects inside each other are refused, so that no input can exhaust the stack.
inline constexpr int MaxJsonDepth = 100;

// Some editors and servers begin a text with one.
inline std::size_t ByteOrderMarkLength(std::string_view text) { return text.starts_with("\xEF\xBB\xBF") ? 3 : 0; }

// In quotation marks and pure ASCII. Everything else becomes \uXXXX, one for each UTF-16 unit.
enum class HexDigits { Upper, Lower };
void AppendQuoted(std::string& out, std::string_view text, HexDigits digits);

// Adds what a \uXXXX escape stands for. The second half of a surrogate pair joins the first; a half that stays alone
// is kept as it is.
void AppendUtf16Unit(std::string& out, char16_t unit);

// The number that the whole of `text` is, as JSON writes it; infinity when it is too large. False when it is none.
bool ParseNumber(std::string_view text, double& number);

}  // namespace net
