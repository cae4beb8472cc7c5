/*
 * Checks the token stream that JsonReader produces for valid text and the JsonError it throws for
 * the rest. TokensOf reads a whole text and pairs each token with its value, and an error passes
 * through it to the test. StringIn builds on it to decode one string literal.
 */
#include "net/json/json_reader.h"

#include <gmock/gmock.h>

namespace net {
namespace {

using enum JsonReaderToken;
using testing::ElementsAre;
using testing::Pair;

std::vector<std::pair<JsonReaderToken, Value>> TokensOf(std::string_view text) {
  std::vector<std::pair<JsonReaderToken, Value>> tokens;
  for (JsonReader reader(text); reader.Read();) tokens.emplace_back(reader.Token(), reader.Value());
  return tokens;
}

// Index 1, because the array start comes first.
std::string StringIn(std::string_view text) { return TokensOf("[" + std::string(text) + "]")[1].second.ToText(); }

// Single quotes are accepted, top-level arrays and objects follow each other without a comma, and
// a blank text has no tokens.
TEST(JsonReader, ReadsTokensInOrder) {
  EXPECT_THAT(TokensOf(R"({"a": [1, true], 'b': null})"),
              ElementsAre(Pair(ObjectStart, Value()), Pair(PropertyName, Value("a")), Pair(ArrayStart, Value()),
                          Pair(Int, Value(1)), Pair(Boolean, Value(true)), Pair(ArrayEnd, Value()),
                          Pair(PropertyName, Value("b")), Pair(Null, Value()), Pair(ObjectEnd, Value())));
  EXPECT_THAT(TokensOf("[] {}"), ElementsAre(Pair(ArrayStart, Value()), Pair(ArrayEnd, Value()),
                                             Pair(ObjectStart, Value()), Pair(ObjectEnd, Value())));
  EXPECT_THAT(TokensOf(" "), ElementsAre());
}

// 3000000000 exceeds 2147483647 and so is a Long. The exponent makes 2e3 a Double although it is
// whole, and 1e-400 is too small for a double and becomes 0 instead of an error.
TEST(JsonReader, PicksTheSmallestTypeForANumber) {
  EXPECT_THAT(TokensOf("[-0, 3000000000, 18446744073709551615, 99999999999999999999, 1.5, 2e3, 1e-400]"),
              ElementsAre(Pair(ArrayStart, Value()), Pair(Int, Value(0)), Pair(Long, Value(3000000000)),
                          Pair(ULong, Value(UINT64_MAX)), Pair(Double, Value(1e20)), Pair(Double, Value(1.5)),
                          Pair(Double, Value(2000.0)), Pair(Double, Value(0.0)), Pair(ArrayEnd, Value())));
}

TEST(JsonReader, DecodesStrings) {
  EXPECT_EQ(StringIn(R"("a\u0041\n\/\"\'")"), "aA\n/\"'");
  EXPECT_EQ(StringIn(R"('say "hi"')"), "say \"hi\"");
  EXPECT_EQ(StringIn(R"("\u00e9 \uD83D\ude00 é")"), "é 😀 é");
  EXPECT_EQ(StringIn(R"("\ud83d x")"), "\xed\xa0\xbd x");  // an unpaired half is kept
}

// The comma and digit in the first comment must not count, and "* /" with a space does not end the
// second.
TEST(JsonReader, SkipsCommentsAndWhitespace) {
  EXPECT_THAT(TokensOf("\xEF\xBB\xBF[ // one, 2\n\v/* * / **/\f] // end"),
              ElementsAre(Pair(ArrayStart, Value()), Pair(ArrayEnd, Value())));
}

TEST(JsonReader, RejectsInvalidJson) {
  const char* texts[] = {
      "\"top\"",   "5 ",         "[1,]",    "[,1]",      "[1 2]",
      "{\"a\" 1}", "{\"a\":1,}", "{1:1}",   "[}",        "[01]",
      "[-a]",      "[1.]",       "[1e+,1]", "[1e400,1]", "[truex]",
      "[tru]",     "[\"\\x\"]",  "[/x]",    "[\"\\u12",  "[\"\\u12g4\"]",
      "[",         "[\"abc",     "[1",      "{\"a\":1",  "{\"a\"",
      "[\"\\",     "[/",         "]",       "[1/**/]",   "[\"\\u-123\"]",
  };
  for (const char* text : texts) EXPECT_THROW(TokensOf(text), JsonError) << text;
}

TEST(JsonReader, LimitsNesting) {
  const auto nested = [](int depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  // One start and one end for each of the 100 levels.
  EXPECT_EQ(TokensOf(nested(100)).size(), 200);
  EXPECT_THROW(TokensOf(nested(101)), JsonError);
}

}  // namespace
}  // namespace net
