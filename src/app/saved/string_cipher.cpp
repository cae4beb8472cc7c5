/*
 * Turns text into Base64 that only needs the pass phrase and the iteration count to be read again.
 * The salt and the start block are random for every call, so the same text gives different
 * results. Both stand unencrypted in front of the encrypted bytes: 32 of salt, 32 of start, then
 * the rest.
 */
#include "app/saved/string_cipher.h"

#include <algorithm>

#include "app/saved/rijndael.h"
#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/crypto/crypto.h"

namespace app {
namespace {

using Block = Rijndael256::Block;
constexpr std::size_t Size = Rijndael256::Size;

Block ToBlock(std::span<const std::uint8_t> bytes) {
  Block block;
  // Takes the first 32 bytes and ignores what follows; the caller makes sure that there are
  // enough.
  std::copy_n(bytes.begin(), Size, block.begin());
  return block;
}

Rijndael256 CipherFor(std::string_view passPhrase, const Block& salt, unsigned iterations) {
  return Rijndael256(ToBlock(engine::DeriveKey(passPhrase, salt, iterations, Size)));
}

}  // namespace

std::string StringCipher::Encrypt(std::string_view text, std::string_view passPhrase, unsigned iterations) {
  const Block salt = ToBlock(engine::StrongRandom(Size));
  const Block start = ToBlock(engine::StrongRandom(Size));
  const auto secret = CipherFor(passPhrase, salt, iterations)
                          .Encrypt({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}, start);
  std::vector<std::uint8_t> all(salt.begin(), salt.end());
  all.insert(all.end(), start.begin(), start.end());
  all.insert(all.end(), secret.begin(), secret.end());
  return engine::ToBase64(all);
}

std::string StringCipher::Decrypt(std::string_view secret, std::string_view passPhrase, unsigned iterations) {
  const auto all = engine::FromBase64(secret);
  // Has to come before the blocks are cut out, which would read past the end of shorter data.
  if (all.size() <= 2 * Size) throw engine::FormatError("encrypted text: too short");
  const std::span<const std::uint8_t> bytes(all);
  const Rijndael256 cipher = CipherFor(passPhrase, ToBlock(bytes), iterations);
  const auto text = cipher.Decrypt(bytes.subspan(2 * Size), ToBlock(bytes.subspan(Size)));
  return std::string(text.begin(), text.end());
}

}  // namespace app
