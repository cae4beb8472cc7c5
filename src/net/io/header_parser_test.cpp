/*
 * Tests both header parsers by turning the parsed list back into a compact text and comparing
 * that. The cases cover separators, quotes, empty items, key lookup and broken input.
 */
#include "net/io/header_parser.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace net {
namespace {

// "a=1 {b=2 c} | d" for items with their options.
std::string Shown(const HeaderValueList& list) {
  std::string text;
  for (const auto& item : list.Values) {
    // Comparing addresses finds the first item, which gets no separator, even if others have equal
    // content.
    text += (&item == &list.Values.front() ? "" : " | ") + item.ToString();
    for (const auto& option : item.Options) text += " {" + option.ToString() + "}";
  }
  return text;
}

TEST(HeaderParser, ReadsItemsWithOptions) {
  for (const auto& [text, items] : {
           // A quoted value hides the rest up to the comma, so e=3 disappears. Spaces before a
           // word are dropped, but those before '=' stay in the key. A final ';' adds no option,
           // while a second one adds an empty option.
           std::pair("timeout=5, max=100", "timeout=5 | max=100"),
           {"a=1; b=2; c, d=\"x y\"; e=3, f", "a=1 {b=2} {c} | d=x y | f"},
           {"a; b; c", "a {b} {c}"},
           {"timeout = 5", "timeout =5"},
           {"", ""},
           {",,", " | "},
           {"a=1;", "a=1"},
           {"a;;", "a {}"},
       }) {
    EXPECT_EQ(Shown(HeaderParser(text)), items) << text;
  }
}

TEST(HeaderParser, KeepsTheItemsBeforeAMistake) {
  engine::LogCapture log;
  EXPECT_EQ(Shown(HeaderParser("a=1, b=")), "a=1");
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("a=1, b=")));
}

TEST(HeaderParser, FindsKeys) {
  const HeaderParser extensions("permessage-deflate; client_max_window_bits; server_no_context_takeover=1");
  // Item keys must match exactly, while option keys ignore case.
  EXPECT_EQ(extensions.TryGet("Permessage-Deflate"), nullptr);
  const HeaderValue* deflate = extensions.TryGet("permessage-deflate");
  ASSERT_NE(deflate, nullptr);
  EXPECT_EQ(deflate->TryGetOption("Server_No_Context_Takeover")->Value, "1");
  EXPECT_EQ(deflate->TryGetOption("other"), nullptr);
}

TEST(AuthenticateHeaderParser, ReadsAChallenge) {
  // The comma inside the quotes must not split qop, and only keys become lower case: TRUE stays.
  EXPECT_EQ(Shown(AuthenticateHeaderParser("Digest Realm=\"a b\", nonce= \"x\",qop=\"auth,auth-int\", stale=TRUE")),
            "digest | realm=a b | nonce=x | qop=auth,auth-int | stale=TRUE");
  EXPECT_EQ(Shown(AuthenticateHeaderParser("Basic")), "basic");
  EXPECT_EQ(Shown(AuthenticateHeaderParser("")), "");
  EXPECT_THROW(AuthenticateHeaderParser("Digest realm="), engine::OutOfRangeError);
}

}  // namespace
}  // namespace net
