/*
 * Pins down the lenient JSON codec with tables of texts: which sloppy inputs still decode and to
 * what, which ones fail, and what the encoder writes or refuses. The decoding cases check the
 * value and the success flag separately.
 */
#include "net/http/http_json.h"

#include <gtest/gtest.h>

#include <cmath>

namespace net {

TEST(HttpJson, DecodesJsonWithMinorMistakes) {
  // The later of two equal keys wins, and an unknown escape such as \q vanishes together with its
  // character. 9007199254740993 is 2^53 + 1, which no double can hold, so it must stay an integer,
  // while 1e17 becomes a double.
  const std::pair<const char*, Value> cases[] = {
      {R"( {"a": [1, -2.5e1, true, false, null], "b": "x"} )",
       ValueMap{{"a", ValueList{1.0, -25.0, true, false, nullptr}}, {"b", "x"}}},
      {R"({,"a":1 "b":2,})", ValueMap{{"a", 1.0}, {"b", 2.0}}},
      {R"({"a":1,"a":2})", ValueMap{{"a", 2.0}}},
      {"[1,,2]", ValueList{1.0, 2.0}},
      {"1 2", 1.0},
      {"\xEF\xBB\xBF[]", ValueList()},
      {"[9007199254740991,9007199254740993,-9007199254740993,1e17]",
       ValueList{9007199254740991.0, 9007199254740993, -9007199254740993, 1e17}},
      {"truest", true},
      {R"("\"\\\/\b\f\n\r\t")", "\"\\/\b\f\n\r\t"},
      {R"("a\qb\éc")", "abc"},
      {R"("\u00e9\uD83D\uDE00")", "é😀"},
  };
  for (const auto& [text, value] : cases) {
    // Starts with the wrong answer, so a decoder that leaves the flag alone fails.
    bool success = false;
    EXPECT_EQ(HttpJson::TryDecode(text, success), value) << text;
    EXPECT_TRUE(success) << text;
  }
}

TEST(HttpJson, ReturnsNothingForInvalidJson) {
  // The last text is well formed but nests 101 arrays, so it can be rejected for its depth alone.
  const std::string texts[] = {"",
                               " ",
                               "-",
                               "\"abc",
                               "\"\\",
                               "\"\\u12\"",
                               R"("\uzzzz")",
                               "[1",
                               "[1}",
                               "{\"a\"}",
                               "{\"a\":}",
                               "{a:1}",
                               "{5\":1}",
                               "x",
                               "1e999",
                               "1-2",
                               "nul",
                               "'a'",
                               std::string(101, '[') + std::string(101, ']')};
  for (const std::string& text : texts) {
    bool success = true;
    EXPECT_EQ(HttpJson::TryDecode(text, success), Value()) << text;
    EXPECT_FALSE(success) << text;
  }
}

TEST(HttpJson, EncodesOnlyPlainValues) {
  // One list covers several choices of the encoder: é is escaped, a slash is not, and bytes become
  // an array of numbers.
  EXPECT_EQ(
      HttpJson::Encode(ValueMap{{"é", ValueList{1, 0.5, 1e21, "\t/\"", nullptr, true, Bytes{7}}}, {"b", ValueMap()}}),
      R"({"\u00e9":[1,0.5,1E+21,"\t/\"",null,true,[7]],"b":{}})");
  EXPECT_EQ(HttpJson::Encode(76561198000000001), "76561198000000001");  // an id must keep all of its digits
  EXPECT_EQ(HttpJson::Encode(ValueList{engine::Error("no")}), std::nullopt);
  EXPECT_EQ(HttpJson::Encode(NAN), std::nullopt);
}

}  // namespace net
