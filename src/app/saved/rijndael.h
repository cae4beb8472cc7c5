// The Rijndael cipher with blocks and keys of 256 bits. AES, which is all that libraries offer, is the same cipher with
// blocks of 128 bits; the saved files use the larger ones. For these files only: table lookups depend on the key, which
// allows timing attacks.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace app {

class Rijndael256 {
 public:
  static constexpr std::size_t Size = 32;  // of a block, and of the key, in bytes
  using Block = std::array<std::uint8_t, Size>;

  explicit Rijndael256(const Block& key);

  Block EncryptBlock(const Block& block) const;
  Block DecryptBlock(const Block& block) const;

  // Whole texts, as a chain of blocks: `start` is the initialization vector, and the last block is padded.
  std::vector<std::uint8_t> Encrypt(std::span<const std::uint8_t> text, const Block& start) const;
  // Throws a FormatError if the padding is wrong, which almost always reveals a wrong key.
  std::vector<std::uint8_t> Decrypt(std::span<const std::uint8_t> secret, const Block& start) const;

 private:
  static constexpr int Columns = 8;  // of 4 bytes
  static constexpr int Rounds = 14;
  using State = std::array<std::uint32_t, Columns>;

  std::array<State, Rounds + 1> _encryptKeys;
  std::array<State, Rounds + 1> _decryptKeys;
};

}  // namespace app
