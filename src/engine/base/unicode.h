// Unicode text. Strings are UTF-8; where a length counts UTF-16 units (an accented letter is one, an emoji two),
// convert, cut, and convert back. An unpaired surrogate survives both conversions.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

std::u16string ToUtf16(std::string_view text);  // invalid bytes become U+FFFD
std::string ToUtf8(std::u16string_view text);
std::size_t Utf16Length(std::string_view text);

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool IsUpper(char32_t letter);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

}  // namespace engine
