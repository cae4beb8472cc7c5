// Secure random numbers, hashes, and keys from pass phrases.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Bytes = std::vector<std::uint8_t>;

Bytes StrongRandom(std::size_t count);
// A new identifier: 32 hexadecimal digits in groups of 8, 4, 4, 4 and 12.
std::string NewGuid();

// PBKDF2 with HMAC-SHA1, the key of the saved files.
Bytes DeriveKey(std::string_view passPhrase, std::span<const std::uint8_t> salt, unsigned iterations,
                std::size_t length);

enum class HashKind { Md5, Sha1, Sha256 };
Bytes Hash(HashKind kind, std::string_view data);
std::string ToHex(std::span<const std::uint8_t> bytes);  // in lower case

}  // namespace engine
