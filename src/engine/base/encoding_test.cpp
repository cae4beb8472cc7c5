/*
 * Checks Base64 in both directions and the repair of broken UTF-8.
 */
#include "engine/base/encoding.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"

namespace engine {
namespace {

std::string Decode(std::string_view text) {
  const auto bytes = FromBase64(text);
  return std::string(bytes.begin(), bytes.end());
}

TEST(Base64, EncodesAndDecodes) {
  // Covers two, one and no padding characters, and a byte above 127.
  for (const auto& [plain, encoded] : {std::pair("", ""), {"f", "Zg=="}, {"fo", "Zm8="}, {"foob\xff", "Zm9vYv8="}}) {
    const std::string_view text = plain;
    EXPECT_EQ(ToBase64({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}), encoded);
    EXPECT_EQ(Decode(encoded), text);
  }
  EXPECT_EQ(Decode("Zm 8=\r\n"), "fo");
}

TEST(Base64, RejectsInvalidText) {
  // In turn: one padding character missing, both missing, a foreign character, and data after the
  // padding.
  for (const auto* text : {"Zg=", "Zg", "Z*==", "Zg==Zg=="}) EXPECT_THROW(FromBase64(text), FormatError) << text;
}

TEST(Utf8, ReplacesOnlyInvalidBytes) {
  EXPECT_TRUE(IsUtf8("caf\u00e9 \U0001F600"));
  EXPECT_EQ(RepairUtf8("caf\u00e9"), "caf\u00e9");
  // The b is written as \x62 because "\xffb" would be read as a single escape.
  EXPECT_EQ(RepairUtf8("a\xff\x62"), "a\uFFFDb");
  EXPECT_EQ(RepairUtf8("a\xe2\x82"), "a\uFFFD");  // cut in the middle of a character
}

}  // namespace
}  // namespace engine
