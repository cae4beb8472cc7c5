/*
 * Checks the encryption of saved texts in two layers. The block cipher is compared with fixed
 * results, first for single blocks and then for a chain, because a mere round trip would also pass
 * if both directions made the same mistake. The layer with the pass phrase gives a new result at
 * each call, so it is tested by round trips, sizes, one stored text and damaged input.
 */
#include "app/saved/string_cipher.h"

#include <gtest/gtest.h>

#include "app/saved/rijndael.h"
#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/crypto/crypto.h"

namespace app {
namespace {

// Reads two digits per byte, so "0a0c" gives 10 and 12. The number of digits must be even, since
// each round drops two.
std::vector<std::uint8_t> Bytes(std::string_view hex) {
  std::vector<std::uint8_t> bytes;
  for (; !hex.empty(); hex.remove_prefix(2)) {
    bytes.push_back(static_cast<std::uint8_t>(std::stoi(std::string(hex.substr(0, 2)), nullptr, 16)));
  }
  return bytes;
}
// Takes the digits of one block at most, because the copy has no bound of its own. After fewer
// digits, the rest of the block stays zero.
Rijndael256::Block BlockOf(std::string_view hex) {
  Rijndael256::Block block{};
  std::ranges::copy(Bytes(hex), block.begin());
  return block;
}

TEST(Rijndael256, EncryptsKnownBlocks) {
  struct {
    const char *key, *text, *secret;
  } const cases[] = {{"0a0c0e10121416181a1c1e20222426282a2c2e30323436383a3c3e4042444648",
                      "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f",
                      "45af6c269326fd935edd24733cff74fc1aa358841a6cd80b79f242d983f8ff2e"},
                     {"0000000000000000000000000000000000000000000000000000000000000000",
                      "0000000000000000000000000000000000000000000000000000000000000000",
                      "c6227e7740b7e53b5cb77865278eab0726f62366d9aabad908936123a1fc8af3"},
                     {"8000000000000000000000000000000000000000000000000000000000000000",
                      "0000000000000000000000000000000000000000000000000000000000000000",
                      "e62abce069837b65309be4eda2c0e149fe56c07b7082d3287f592c4a4927a277"},
                     {"000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f",
                      "00112233445566778899aabbccddeeff102132435465768798a9bacbdcedfe0f",
                      "288fa9d23d00d9dc0a39b33fa92867c6488b5e0f18a6f74c072078ec815462e6"}};
  for (const auto& [key, text, secret] : cases) {
    const Rijndael256 cipher(BlockOf(key));
    EXPECT_EQ(engine::ToHex(cipher.EncryptBlock(BlockOf(text))), secret);
    EXPECT_EQ(engine::ToHex(cipher.DecryptBlock(BlockOf(secret))), text);
  }
}

TEST(Rijndael256, ChainsBlocksAndFillsTheLastOne) {
  const std::string key = "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f";
  const std::string start = "fffefdfcfbfaf9f8f7f6f5f4f3f2f1f0efeeedecebeae9e8e7e6e5e4e3e2e1e0";
  const std::string text =
      "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f202122232425262728292a2b2c2d2e2f3031323334353637"
      "38393a3b3c3d3e3f404142434445464748494a4b4c4d4e4f505152535455565758595a5b5c5d5e5f";
  const std::string secret =
      "e1c608ed646fc0db3cfdb18f639d43703979535afd0faa790e4ba03a1b4e828cc2381431cb097c06aa363bcc4228bd44ec987407543e9110"
      "0a7c689c6ee26a292a582c44f1258c62caab44e1a33e0610f1a14fb1fd08629097d2e969141fca10";
  const Rijndael256 cipher(BlockOf(key));
  const auto encrypted = cipher.Encrypt(Bytes(text), BlockOf(start));
  EXPECT_EQ(encrypted.size(), 4 * Rijndael256::Size);  // text that fills its last block gets one more
  // The text has 96 bytes, three full blocks, so the fourth encrypted block holds nothing but
  // padding. `secret` covers only the first three, hence the cut before comparing.
  EXPECT_EQ(engine::ToHex(encrypted).substr(0, secret.size()), secret);
  EXPECT_EQ(engine::ToHex(cipher.Decrypt(encrypted, BlockOf(start))), text);
}

TEST(StringCipher, DecryptsTextsOfAnyLength) {
  for (const std::size_t length : {0, 1, 31, 32, 33, 1000}) {
    const std::string text(length, 'x');
    const std::string secret = StringCipher::Encrypt(text, "phrase", 1);
    // Salt and initialization vector take 64 bytes, and at least one byte of padding follows the
    // text. So 31 bytes give 64 + 32 = 96, while 32 bytes need a second block and give 128.
    EXPECT_EQ(engine::FromBase64(secret).size(), 64 + (length / 32 + 1) * 32);
    EXPECT_EQ(secret.find_first_of(" \r\n"), secret.npos);
    EXPECT_EQ(StringCipher::Decrypt(secret, "phrase", 1), text);
    EXPECT_NE(StringCipher::Encrypt(text, "phrase", 1), secret);
  }
}

// Made with a fixed salt and initialization vector: the format of the files that players have.
TEST(StringCipher, ReadsFilesOfEarlierVersions) {
  // Only a stored text can reveal a change of the format: the round trips above would still pass
  // if Encrypt and Decrypt changed alike.
  EXPECT_EQ(StringCipher::Decrypt(
                "AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh9kZWZnaGlqa2xtbm9wcXJzdHV2d3h5ent8fX5/"
                "gIGCg37Bv7TN1qpnDxnr5UgTSeq3KFKpGK1JUDchleYleb23MEMsraD/pHKDOANK6Ds4Vp5YNHl2/zVEvjIALJTn1Ok=",
                "a phrase", 1),
            R"({"Name":"Höhle","Cells":[1,2,3]})");
}

TEST(StringCipher, RejectsInvalidTexts) {
  const std::string secret = StringCipher::Encrypt("{}", "phrase", 1);
  const auto cut = [&](std::size_t size) {
    auto bytes = engine::FromBase64(secret);
    bytes.resize(size);
    return engine::ToBase64(bytes);
  };
  // The whole text has 64 + 32 = 96 bytes. The cuts end within the salt and initialization vector,
  // right after them, and one byte before the end of the only block.
  for (const std::string& bad : {std::string(), std::string("no Base64!"), cut(10), cut(64), cut(95)}) {
    EXPECT_THROW(StringCipher::Decrypt(bad, "phrase", 1), engine::FormatError) << bad;
  }
  int refused = 0;  // by chance, one wrong phrase in 255 leaves valid padding
  for (int i = 0; i < 20; ++i) {
    try {
      StringCipher::Decrypt(secret, "other " + std::to_string(i), 1);
    } catch (const engine::FormatError&) {
      ++refused;
    }
  }
  // The salt is new in each run, so the number of lucky phrases varies. Up to five of the 20 may
  // pass.
  EXPECT_GE(refused, 15);
}

}  // namespace
}  // namespace app
