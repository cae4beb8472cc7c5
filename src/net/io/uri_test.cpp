/*
 * Checks how addresses are parsed, normalized, taken apart, resolved and escaped. Where many
 * inputs share a rule, a table of rows runs through one loop. Invalid texts go through both entry
 * points: TryParse has to report failure and the constructor has to throw.
 */
#include "net/io/uri.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"

namespace net {
namespace {

TEST(Uri, IsNormalized) {
  // The first row names the pair type so that the braced rows can convert to it. In the last row,
  // removing ".." leaves the path "//host/a"; the "/." in front keeps "host" from being read as an
  // authority.
  for (const auto& [text, normal] : {
           std::pair(" HTTPS://Server.TEST:443 ", "https://server.test/"),
           {"http://a:8080?q", "http://a:8080/?q"},
           {"http://a/b c/../d\u00e9%20%zz?x=[1] \"#f f", "http://a/d%C3%A9%20%25zz?x=[1]%20%22#f%20f"},
           {"http://a/x\r\nHost: b", "http://a/x%0D%0AHost:%20b"},
           {"ws://[::1]:80/..", "ws://[::1]/"},
           {"http://u:p@a/", "http://u:p@a/"},
           {"http://B\u00dccher.test/", "http://xn--bcher-kva.test/"},
           {"file:///tmp/a b", "file:///tmp/a%20b"},
           {"h:/..//host/a", "h:/.//host/a"},
       }) {
    EXPECT_EQ(Uri(text).ToString(), normal);
    // A normal form must map to itself: if "%20" were escaped again, it would come back as
    // "%2520".
    EXPECT_EQ(Uri(normal).ToString(), normal);
  }
}

TEST(Uri, HasParts) {
  const Uri uri("http://user:secret@[fe80::1]:81/p/a?q=1#f");
  EXPECT_EQ(uri.Host(), "[fe80::1]");
  EXPECT_EQ(uri.DnsHost(), "fe80::1");
  EXPECT_EQ(uri.Port(), 81);
  EXPECT_EQ(uri.Authority(), "[fe80::1]:81");
  EXPECT_EQ(uri.PathAndQuery(), "/p/a?q=1");
  EXPECT_EQ(uri.Loggable(), "http://[fe80::1]:81/p/a?...#f");
  EXPECT_EQ(Uri("wss://a").Port(), 443);
  EXPECT_EQ(Uri("file:///tmp/a%20b").LocalPath(), "/tmp/a b");
}

TEST(Uri, RejectsInvalidAddresses) {
  // The length is explicit because a view made from the pointer alone would end at the zero byte.
  EXPECT_FALSE(Uri::TryParse(std::string_view("http://[::1\0x]/", 16)));
  for (const auto* text : {"", "/a", "a.test", "http:", "http:///a", "http://a b/", "http://a:99999/", "http://a:1x/",
                           "http://[::1", "http://[x]/", "http://caf\xe9/", "1http://a/"}) {
    EXPECT_FALSE(Uri::TryParse(text)) << text;
    EXPECT_THROW(Uri{text}, engine::FormatError) << text;
  }
}

// The examples of RFC 3986, section 5.4.
TEST(Uri, ResolvesReferences) {
  // A relative path replaces what follows the last slash of "/b/c/d;p", so "../../g" climbs from
  // "/b/c/" to the root, and further ".." steps stay there.
  const Uri base("http://a/b/c/d;p?q");
  for (const auto& [reference, target] : {
           std::pair("g:h", "g:h"),
           {"g", "http://a/b/c/g"},
           {"./g/", "http://a/b/c/g/"},
           {"/g", "http://a/g"},
           {"//g", "http://g/"},
           {"?y", "http://a/b/c/d;p?y"},
           {"g?y#s", "http://a/b/c/g?y#s"},
           {"#s", "http://a/b/c/d;p?q#s"},
           {";x", "http://a/b/c/;x"},
           {"", "http://a/b/c/d;p?q"},
           {".", "http://a/b/c/"},
           {"..", "http://a/b/"},
           {"../../g", "http://a/g"},
           {"../../../../g", "http://a/g"},
           {"/./g/.", "http://a/g/"},
           {"g..", "http://a/b/c/g.."},
           {"g;x=1/../y", "http://a/b/c/y"},
           {"g?y/../x", "http://a/b/c/g?y/../x"},
           {"https://b:444/c?url=http://d", "https://b:444/c?url=http://d"},
       }) {
    EXPECT_EQ(base.Resolve(reference).ToString(), target) << reference;
  }
  // A reference with its own scheme must be complete: the base does not lend it a host.
  EXPECT_FALSE(base.TryResolve("http://"));
  EXPECT_FALSE(Uri().TryResolve("/g"));
}

TEST(Uri, ReplacesParts) {
  const Uri uri("http://a/b?c=1");
  EXPECT_EQ(uri.WithScheme("wss").ToString(), "wss://a/b?c=1");
  // Port 443 is the default under https, so the result must equal an address without a port.
  EXPECT_EQ(uri.WithPort(443).WithScheme("https"), Uri("https://a/b?c=1"));
  // "?" becomes "%3F" in a path, where it would otherwise start the query. The "%20" already in
  // the query stays, and only the bare space is escaped.
  EXPECT_EQ(uri.WithPath("x y?z").WithQuery("d=%20 e").ToString(), "http://a/x%20y%3Fz?d=%20%20e");
  EXPECT_EQ(uri.WithQuery("").ToString(), "http://a/b");
}

TEST(Uri, EscapesTexts) {
  const std::string text = "a-b &=/?%\u00e9";
  EXPECT_EQ(Uri::EscapeDataString(text), "a-b%20%26%3D%2F%3F%25%C3%A9");
  EXPECT_EQ(Uri::EscapeUriString(text), "a-b%20&=/?%25%C3%A9");
  EXPECT_EQ(Uri::Unescape(Uri::EscapeDataString(text)), text);
  // Neither percent sign has two hexadecimal digits after it, so both stay.
  EXPECT_EQ(Uri::Unescape("%4z%"), "%4z%");
}

}  // namespace
}  // namespace net
