/*
 * Checks the HTTP helpers against fixed texts, from complete reads through scanning and conversion
 * to masking for the log. Most tests loop over small tables that put ordinary input beside
 * malformed input. Scanning has to end with the text, while number and date conversion has to
 * return the caller's default. The tests share no state, so their order does not matter.
 */
#include "net/io/http_extensions.h"

#include <gmock/gmock.h>

#include "net/io/testing.h"

namespace net {
namespace {

using engine::DateTime;
using testing::ElementsAre;
using testing::Optional;

TEST(HttpExtensions, ACompleteReadFailsIfTheServerCloses) {
  PieceStream stream({"abc", "de"});
  std::uint8_t buffer[4];
  HttpExtensions::ReadBuffer(stream, buffer);
  EXPECT_EQ(AsText(buffer), "abcd");
  // The first read took "abc" and the "d" of the second piece, so only "e" is left for a target of
  // four bytes.
  EXPECT_THROW(HttpExtensions::ReadBuffer(stream, buffer), engine::IoError);
}

TEST(HttpExtensions, ReadsQuotedAndPlainValues) {
  // The position ends one past the separator: in the first case the semicolon is at 6, which gives
  // 7. A quoted value may contain a semicolon, and scanning goes on to the comma at 10. Without a
  // separator the position ends one past the text, as 4 for "end".
  const struct {
    std::string_view text, value;
    std::size_t position;
  } cases[] = {{"  a b ; c", "a b ", 7}, {"\"  x;y\" ;z, n", "x;y", 11}, {"\"open", "open", 6}, {"end", "end", 4}};
  for (const auto& [text, value, end] : cases) {
    std::size_t position = 0;
    EXPECT_EQ(HttpExtensions::ReadPossibleQuotedText(text, position), value);
    EXPECT_EQ(position, end) << text;
  }
  // At the end of the text ReadUntil returns before its increment, so repeated calls do not move
  // the position further.
  std::size_t position = 3;
  EXPECT_EQ(HttpExtensions::ReadUntilChar("end", position, ','), "");
  EXPECT_EQ(position, 3u);
}

TEST(HttpExtensions, FindsAKeyAmongDirectives) {
  // Parts are split at commas and not trimmed, so the blank before the key stays in the first
  // element.
  EXPECT_THAT(HttpExtensions::GetKeyValue("no-cache, Max-Age=60", "max-age"), Optional(ElementsAre(" max-age", "60")));
  EXPECT_THAT(HttpExtensions::GetKeyValue("max-age=", "max-age"), Optional(ElementsAre("max-age")));
  EXPECT_EQ(HttpExtensions::GetKeyValue("no-cache", "max-age"), std::nullopt);
}

TEST(HttpExtensions, InvalidNumbersGiveTheDefault) {
  // The last number has 20 digits and does not fit 64 bits; it gives the default, not the nearest
  // limit.
  for (const auto& [text, value] :
       {std::pair(" 12 ", 12), {"-3", -3}, {"+4", 4}, {"5x", 7}, {"", 7}, {"+-4", 7}, {"99999999999999999999", 7}}) {
    EXPECT_EQ(HttpExtensions::ToInt64(text, 7), value) << text;
  }
}

TEST(HttpExtensions, ReadsDatesInAllCommonFormats) {
  const DateTime expected(1994, 11, 6, 8, 49, 37, engine::DateKind::Utc);
  // An offset is subtracted to reach UTC, so 09:49:37 +0100 is 08:49:37. Texts without a zone
  // count as UTC.
  for (const auto* text :
       {"Sun, 06 Nov 1994 08:49:37 GMT", "Sunday, 06-Nov-94 08:49:37 GMT", "Sun Nov  6 08:49:37 1994",
        "Sun, 06-Nov-1994 08:49:37 GMT", "Sun, 06 Nov 1994 09:49:37 +0100", "1994-11-06T08:49:37Z",
        "1994-11-06T09:49:37+01:00", "1994-11-06 08:49:37"}) {
    const auto time = HttpExtensions::ToDateTime(text, {});
    EXPECT_EQ(time, expected) << text;
    EXPECT_EQ(time.Kind(), engine::DateKind::Utc) << text;
  }
  // Each text is tried with two defaults, because one that was wrongly read as the expected time
  // would pass the first check.
  for (const auto* text : {"", "0", "-1", "Sun, 31 Feb 1994 08:49:37 GMT", "Sun, 06 Nov 1994", "06 Nov 1994 1:x:3"}) {
    EXPECT_EQ(HttpExtensions::ToDateTime(text, expected), expected) << text;
    EXPECT_FALSE(HttpExtensions::ToDateTime(text, {}).IsSet()) << text;
  }
}

TEST(HttpExtensions, DistinguishesAddressesFromNames) {
  for (const auto* host : {"1.2.3.4", "[::1]"}) {
    EXPECT_TRUE(HttpExtensions::IsHostIPAddress(Uri("http://" + std::string(host)))) << host;
  }
  for (const auto* host : {"1.2.3.400", "1.2.3.4.test", "a.test"}) {
    EXPECT_FALSE(HttpExtensions::IsHostIPAddress(Uri("http://" + std::string(host)))) << host;
  }
  EXPECT_FALSE(HttpExtensions::IsHostIPAddress(Uri()));
}

TEST(HttpExtensions, KeepsSecretsOutOfTheLog) {
  // The lower-case name shows that headers are matched regardless of case.
  EXPECT_EQ(HttpExtensions::Loggable("proxy-authorization", "Basic eDp5"), "***");
  EXPECT_EQ(HttpExtensions::Loggable("Set-Cookie", "id=1"), "***");
  EXPECT_EQ(HttpExtensions::Loggable("X-Api-Key", "1234"), "***");
  EXPECT_EQ(HttpExtensions::Loggable("Referer", "https://a.test/?code=1234"), "***");
  EXPECT_EQ(HttpExtensions::Loggable("Host", "a.test"), "a.test");
}

}  // namespace
}  // namespace net
