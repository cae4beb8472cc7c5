/*
 * Compares derived keys and hashes with fixed expected values, and checks the form of new
 * identifiers.
 */
#include "engine/crypto/crypto.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

TEST(Crypto, DerivesTheKeysOfTheStandard) {
  const std::string salt = "salt";
  const std::span saltBytes(reinterpret_cast<const std::uint8_t*>(salt.data()), salt.size());
  EXPECT_EQ(ToHex(DeriveKey("password", saltBytes, 1, 20)), "0c0420aeb2698345cf5eac70bf2d83c965ad8ee6");
  // 40 bytes exceed one 20-byte SHA-1 result, so this also covers joining a second block.
  EXPECT_EQ(ToHex(DeriveKey("password", saltBytes, 2, 40)),
            "ea6c014dc72d6f8ccd1ed92ace1d41f0d8de8957cae93136266537a8d7bf4b76c51094cc1ae010b1");
}

TEST(Crypto, Hashes) {
  EXPECT_EQ(ToHex(Hash(HashKind::Md5, "abc")), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(ToHex(Hash(HashKind::Sha1, "abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
}

TEST(Crypto, CreatesUniqueIdentifiers) {
  const auto id = NewGuid();
  // Pins the version digit 4 and the variant digit; the size check adds up 32 digits and 4 dashes.
  EXPECT_THAT(id, testing::MatchesRegex("[0-9a-f]+-[0-9a-f]+-4[0-9a-f]+-[89ab][0-9a-f]+-[0-9a-f]+"));
  EXPECT_EQ(id.size(), 36);
  EXPECT_NE(id, NewGuid());
}

}  // namespace
}  // namespace engine
