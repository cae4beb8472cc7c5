#include "net/http/authentication.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

using testing::HasSubstr;
using testing::Not;

const Credentials Mufasa("Mufasa", "Circle Of Life");
const std::string Target = "/dir/index.html";

std::string Md5(const std::string& text) { return HttpExtensions::CalculateMD5Hash(text); }

std::string Answer(DigestAuth& digest, const Credentials& credentials = Mufasa) {
  return digest.GenerateResponseHeader(credentials, "GET", Target, {});
}

std::string ParameterOf(const std::string& header, std::string_view name) {
  const AuthenticateHeaderParser parameters(header);
  const HeaderValue* parameter = parameters.TryGet(name);
  return parameter ? parameter->Value : "";
}

TEST(DigestAuth, AnswersAsTheStandardsExampleDoes) {
  DigestAuth digest("a.test");
  digest.ParseChallenge(
      R"(Digest realm="testrealm@host.com", nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093", opaque="5ccc069c403ebaf9f0171e9517f40e41")");
  EXPECT_EQ(ParameterOf(Answer(digest), "response"), "670fd8c2df070c60b045671b8b24ff02");
  EXPECT_THAT(Answer(digest), HasSubstr(R"(username="Mufasa", realm="testrealm@host.com", nonce="dcd98b)"));
  EXPECT_THAT(Answer(digest), HasSubstr(R"(opaque="5ccc069c403ebaf9f0171e9517f40e41")"));
  EXPECT_THAT(Answer(digest), Not(HasSubstr("qop")));
}

TEST(DigestAuth, CountsItsAnswersAndProtectsTheBodyWhereOffered) {
  DigestAuth digest("a.test");
  const std::string challenge = R"(Digest realm="r", nonce="n", qop="auth,auth-int")";
  digest.ParseChallenge(challenge);
  const std::string first = Answer(digest);
  EXPECT_THAT(first, HasSubstr("qop=auth-int, nc=00000001"));
  const std::string ha2 = Md5("GET:" + Target + ":" + Md5(""));
  EXPECT_EQ(ParameterOf(first, "response"),
            Md5(Md5("Mufasa:r:Circle Of Life") + ":n:00000001:" + ParameterOf(first, "cnonce") + ":auth-int:" + ha2));
  EXPECT_THAT(Answer(digest), HasSubstr("nc=00000002"));
  digest.ParseChallenge(challenge);
  EXPECT_THAT(Answer(digest), HasSubstr("nc=00000001"));
}

TEST(DigestAuth, KeepsTheKeyOfASession) {
  DigestAuth digest("a.test");
  digest.ParseChallenge(R"(Digest realm="r", nonce="n", qop="auth", algorithm=MD5-sess)");
  const std::string first = Answer(digest);
  const std::string key = Md5(Md5("Mufasa:r:Circle Of Life") + ":n:" + ParameterOf(first, "cnonce"));
  const std::string second = Answer(digest);
  EXPECT_EQ(ParameterOf(second, "response"),
            Md5(key + ":n:00000002:" + ParameterOf(second, "cnonce") + ":auth:" + Md5("GET:" + Target)));
}

TEST(DigestAuth, HasNoAnswerToWhatItDoesNotKnow) {
  for (const char* challenge : {R"(Digest realm="r", nonce="n", algorithm=SHA-256)",
                                R"(Digest realm="r", nonce="n", qop="other")", "Bearer realm=\"r\""}) {
    DigestAuth digest("a.test");
    digest.ParseChallenge(challenge);
    EXPECT_EQ(Answer(digest), "") << challenge;
  }
  DigestAuth digest("a.test");
  EXPECT_THROW(digest.ParseChallenge("Digest stale=maybe"), engine::FormatError);
}

TEST(DigestAuth, StaysInItsLine) {
  DigestAuth digest("a.test");
  digest.ParseChallenge("Digest realm=\"r\", nonce=\"n\r\nX: y\"");
  EXPECT_THAT(Answer(digest, {"a\"b\\", "x"}), HasSubstr(R"(username="a\"b\\")"));
  EXPECT_THAT(Answer(digest), Not(HasSubstr("\n")));
  EXPECT_THROW(Credentials("a\r\nX: y", "x"), engine::ArgumentError);
}

TEST(DigestAuth, AnswersBasicChallenges) {
  DigestAuth digest("a.test");
  digest.ParseChallenge("Basic realm=\"r\"");
  EXPECT_EQ(Answer(digest), "Basic TXVmYXNhOkNpcmNsZSBPZiBMaWZl");
  EXPECT_EQ(Answer(digest, {"ada", ""}), "Basic YWRhOg==");
}

TEST(DigestStore, RemembersWhichAddressesAHostProtects) {
  DigestStore::Reset();
  EXPECT_EQ(DigestStore::Get(Uri("http://a.test/")), nullptr);
  DigestStore::GetOrCreate(Uri("http://a.test/"))
      ->ParseChallenge(R"(Digest realm="r", domain="/one  /two", stale=TRUE)");
  EXPECT_TRUE(DigestStore::GetOrCreate(Uri("http://a.test/"))->IsStale());
  EXPECT_NE(DigestStore::Get(Uri("http://a.test/two/x")), nullptr);
  EXPECT_EQ(DigestStore::Get(Uri("http://a.test/three")), nullptr);
  EXPECT_EQ(DigestStore::Get(Uri("http://b.test/two")), nullptr);
  DigestStore::GetOrCreate(Uri("http://a.test/"))->ParseChallenge("Digest realm=\"r\"");
  EXPECT_NE(DigestStore::Get(Uri("http://a.test/three")), nullptr);
  DigestStore::Reset();
}

TEST(DigestStore, PrefersDigest) {
  EXPECT_EQ(DigestStore::FindBest({"Basic realm=\"r\"", "DIGEST realm=\"r\""}), "DIGEST realm=\"r\"");
  EXPECT_EQ(DigestStore::FindBest({"Bearer", "Basic"}), "Basic");
  EXPECT_EQ(DigestStore::FindBest({"Bearer"}), "");
}

}  // namespace
}  // namespace net
