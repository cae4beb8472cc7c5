// Base64 text, and text that may not be valid UTF-8.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::string ToBase64(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> FromBase64(std::string_view text);  // skips white space; throws FormatError

bool IsUtf8(std::string_view text);
std::string RepairUtf8(std::string_view text);  // replaces invalid bytes by U+FFFD

}  // namespace engine
