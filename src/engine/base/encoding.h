// Bytes as Base64 text, and texts that claim to be UTF-8.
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
std::string RepairUtf8(std::string_view text);  // with U+FFFD in place of what is no UTF-8

}  // namespace engine
