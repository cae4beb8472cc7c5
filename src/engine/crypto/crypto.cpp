/*
 * Wraps GnuTLS functions for random bytes, key derivation and digests, returning byte vectors or
 * text. Check turns the library's negative result codes into exceptions, so callers never receive
 * a half-filled buffer.
 */
#include "engine/crypto/crypto.h"

#include <fmt/format.h>
#include <gnutls/crypto.h>
#include <gnutls/gnutls.h>

#include "engine/base/errors.h"

namespace engine {
namespace {

void Check(int result, const char* what) {
  if (result < 0) throw Error(fmt::format("{}: {}", what, gnutls_strerror(result)));
}

gnutls_datum_t AsDatum(const void* data, std::size_t size) {
  // The struct has no const variant, hence the cast; the inputs are only read.
  return {static_cast<unsigned char*>(const_cast<void*>(data)), static_cast<unsigned>(size)};
}

}  // namespace

Bytes StrongRandom(std::size_t count) {
  Bytes bytes(count);
  Check(gnutls_rnd(GNUTLS_RND_KEY, bytes.data(), count), "random bytes");
  return bytes;
}

std::string NewGuid() {
  auto bytes = StrongRandom(16);
  // Keeps the low four bits and sets the high ones to 4: 0xAB becomes 0x4B.
  bytes[6] = static_cast<std::uint8_t>((bytes[6] & 0x0F) | 0x40);  // version 4: random
  // The top two bits become 10, so this byte's first digit is 8, 9, a or b: 0xFF becomes 0xBF.
  bytes[8] = static_cast<std::uint8_t>((bytes[8] & 0x3F) | 0x80);
  auto text = ToHex(bytes);
  // Positions count the dashes already inserted, so they must ascend.
  for (const std::size_t at : {8, 13, 18, 23}) text.insert(at, 1, '-');
  return text;
}

Bytes DeriveKey(std::string_view passPhrase, std::span<const std::uint8_t> salt, unsigned iterations,
                std::size_t length) {
  const auto phrase = AsDatum(passPhrase.data(), passPhrase.size());
  const auto saltDatum = AsDatum(salt.data(), salt.size());
  Bytes key(length);
  Check(gnutls_pbkdf2(GNUTLS_MAC_SHA1, &phrase, &saltDatum, iterations, key.data(), length), "deriving a key");
  return key;
}

Bytes Hash(HashKind kind, std::string_view data) {
  // Indexed by HashKind, so the order must match the enum's.
  static constexpr gnutls_digest_algorithm_t Algorithms[] = {GNUTLS_DIG_MD5, GNUTLS_DIG_SHA1, GNUTLS_DIG_SHA256};
  const auto algorithm = Algorithms[static_cast<int>(kind)];
  Bytes hash(gnutls_hash_get_len(algorithm));
  Check(gnutls_hash_fast(algorithm, data.data(), data.size(), hash.data()), "hashing");
  return hash;
}

std::string ToHex(std::span<const std::uint8_t> bytes) { return fmt::format("{:02x}", fmt::join(bytes, "")); }

}  // namespace engine
