/*
 * Tests the computation of Digest responses, the choice among several challenges, and the course
 * of a login over several requests. The expected hashes are built step by step with Md5, using the
 * client nonce read back from the header, because that nonce is random. LoginTest plays the
 * server, and its log shows when credentials were sent without being asked for.
 */
#include "net/http/authentication.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

const Credentials Mufasa("Mufasa", "Circle Of Life");
const std::string Target = "/dir/index.html";

std::string Md5(const std::string& text) { return HttpExtensions::CalculateMD5Hash(text); }

// Each call raises the nonce count of the challenge, so tests that expect a certain count depend
// on the number of calls.
std::string Answer(DigestAuth& digest, const Credentials& credentials = Mufasa) {
  return digest.GenerateResponseHeader(credentials, "GET", Target, {});
}

std::string ParameterOf(const std::string& header, std::string_view name) {
  const AuthenticateHeaderParser parameters(header);
  const HeaderValue* parameter = parameters.TryGet(name);
  return parameter ? parameter->Value : "";
}

TEST(DigestAuth, MatchesTheExampleOfTheStandard) {
  const auto digest = DigestAuth::ParseChallenge(
      R"(Digest realm="testrealm@host.com", nonce="dcd98b7102dd2f0e8b11d0f600bfb0c093", opaque="5ccc069c403ebaf9f0171e9517f40e41")");
  // There is no qop, so the random client nonce is not hashed and the response is a fixed value.
  EXPECT_EQ(ParameterOf(Answer(*digest), "response"), "670fd8c2df070c60b045671b8b24ff02");
  EXPECT_THAT(Answer(*digest), HasSubstr(R"(username="Mufasa", realm="testrealm@host.com", nonce="dcd98b)"));
  EXPECT_THAT(Answer(*digest), HasSubstr(R"(opaque="5ccc069c403ebaf9f0171e9517f40e41")"));
  EXPECT_THAT(Answer(*digest), Not(HasSubstr("qop")));
}

TEST(DigestAuth, CountsResponsesAndProtectsTheBodyIfOffered) {
  const auto digest = DigestAuth::ParseChallenge(R"(Digest realm="r", nonce="n", qop="auth,auth-int")");
  const std::string first = Answer(*digest);
  EXPECT_THAT(first, HasSubstr("qop=auth-int, nc=00000001"));
  // With auth-int, the hash of the body is included, and the body is empty here.
  const std::string ha2 = Md5("GET:" + Target + ":" + Md5(""));
  EXPECT_EQ(ParameterOf(first, "response"),
            Md5(Md5("Mufasa:r:Circle Of Life") + ":n:00000001:" + ParameterOf(first, "cnonce") + ":auth-int:" + ha2));
  EXPECT_THAT(Answer(*digest), HasSubstr("nc=00000002"));
}

// Some servers compute the key from the first response, others from each one.
TEST(DigestAuth, KeepsASessionKeyForEachUser) {
  const auto digest = DigestAuth::ParseChallenge(R"(Digest realm="r", nonce="n", qop="auth", algorithm=MD5-sess)");
  const std::string clientNonce = ParameterOf(Answer(*digest), "cnonce");
  // The call above used count 1, so the two users get 2 and 3.
  int count = 1;
  for (const Credentials& user : {Mufasa, Credentials("scar", "Be Prepared")}) {
    const std::string answer = Answer(*digest, user);
    EXPECT_EQ(ParameterOf(answer, "cnonce"), clientNonce);
    const std::string key = Md5(Md5(user.UserName + ":r:" + user.Password) + ":n:" + clientNonce);
    EXPECT_EQ(ParameterOf(answer, "response"),
              Md5(key + ":n:0000000" + std::to_string(++count) + ":" + clientNonce + ":auth:" + Md5("GET:" + Target)));
  }
}

TEST(DigestAuth, IgnoresUnsupportedChallenges) {
  // These fail for different reasons: the algorithm, the qop and the scheme.
  for (const char* challenge : {R"(Digest realm="r", nonce="n", algorithm=SHA-256)",
                                R"(Digest realm="r", nonce="n", qop="other")", "Bearer realm=\"r\""}) {
    EXPECT_EQ(DigestAuth::ParseChallenge(challenge), nullptr) << challenge;
  }
  EXPECT_THROW(DigestAuth::ParseChallenge("Digest stale=maybe"), engine::FormatError);
}

TEST(DigestAuth, CannotBreakOutOfItsHeader) {
  // The line break in the nonce is replaced by spaces when the challenge is parsed, so it cannot
  // start a new header.
  const auto digest = DigestAuth::ParseChallenge("Digest realm=\"r\", nonce=\"n\r\nX: y\"");
  EXPECT_THAT(Answer(*digest, {"a\"b\\", "x"}), HasSubstr(R"(username="a\"b\\")"));
  EXPECT_THAT(Answer(*digest), Not(HasSubstr("\n")));
  EXPECT_THROW(Credentials("a\r\nX: y", "x"), engine::ArgumentError);
}

TEST(DigestStore, PicksTheBestSupportedChallenge) {
  const auto best = [](const std::vector<std::string>& headers) -> std::string {
    const auto question = DigestStore::FindBest(headers);
    return !question ? "none" : (question->IsBasic() ? "basic " : "digest ") + question->Realm();
  };
  EXPECT_EQ(best({"Basic realm=\"a\"", "DIGEST realm=\"b\""}), "digest b");
  // The comma inside the realm does not split it, and charset joins the Basic challenge although
  // spaces surround its equals sign.
  EXPECT_EQ(best({"Negotiate, Basic realm=\"a, Digest\", charset = \"UTF-8\", Bearer"}), "basic a, Digest");
  // The first challenge has an unsupported algorithm, so the search goes on to the second.
  EXPECT_EQ(best({"Digest realm=\"a\", algorithm=SHA-256, Digest realm=\"b\", algorithm=MD5"}), "digest b");
  EXPECT_EQ(best({"Bearer", "Basic"}), "basic ");
  EXPECT_EQ(best({"Basic realm="}), "basic ");
  // The invalid Digest challenge throws, which is logged, and Basic is used instead.
  EXPECT_EQ(best({"Digest stale=maybe, Basic realm=\"a\""}), "basic a");
  EXPECT_EQ(best({"Bearer", ""}), "none");
}

// Simulates a server where each page sends its own challenge, and logs the credentials it receives.
class LoginTest : public testing::Test {
 protected:
  // The store outlives each test, so logins remembered by one would change the log of the next.
  ~LoginTest() override { DigestStore::Reset(); }

  // True if the login was accepted.
  bool Visit(const std::string& address, const std::string& challenge, const std::string& password = "secret") {
    Login login(Login::With::Server);
    while (true) {
      const Uri uri(address);
      const Credentials credentials("ada", password);
      const std::string answer = login.MakeAuthorization(uri, credentials, "GET", uri.Path(), {});
      const std::string scheme = answer.substr(0, answer.find(' '));
      log.push_back(uri.Path() + " " + scheme);
      // Every string starts with an empty one, so a missing answer must be excluded explicitly.
      if (challenge.starts_with(scheme) && !scheme.empty() && password == "secret") {
        login.Confirm();
        return true;
      }
      const std::vector<std::string> headers = {challenge};
      if (!login.AcceptChallenge(&headers, &credentials)) return false;
    }
  }

  std::vector<std::string> log;
};

TEST_F(LoginTest, SendsThePasswordUnaskedOnlyWhereItWasAccepted) {
  EXPECT_TRUE(Visit("http://a.test/files/one", "Basic realm=\"a\""));
  EXPECT_TRUE(Visit("http://a.test/files/two", "Basic realm=\"a\""));
  // This page is outside "/files/", so the password is not sent until the server asks. Only
  // "/basic" itself is then recorded, not the root.
  EXPECT_TRUE(Visit("http://a.test/basic", "Basic realm=\"a\""));
  // "/basic2" merely begins with the same letters as "/basic" and is not within it, so it has to
  // be asked for as well.
  EXPECT_TRUE(Visit("http://a.test/basic2", "Digest realm=\"b\""));
  // The Digest challenge named no domain and was therefore stored for the root, so this page gets
  // an answer at once.
  EXPECT_TRUE(Visit("http://a.test/digest/x", "Digest realm=\"b\""));
  // Both "/" and "/basic" match here, and the closer one wins, so Basic is sent.
  EXPECT_TRUE(Visit("http://a.test/basic/x", "Basic realm=\"a\""));
  // Another port is another origin, for which nothing is remembered yet.
  EXPECT_TRUE(Visit("http://a.test:81/files/one", "Digest realm=\"a\""));
  EXPECT_THAT(log,
              ElementsAre("/files/one ", "/files/one Basic", "/files/two Basic", "/basic ", "/basic Basic", "/basic2 ",
                          "/basic2 Digest", "/digest/x Digest", "/basic/x Basic", "/files/one ", "/files/one Digest"));
}

TEST_F(LoginTest, SendsAWrongPasswordOnce) {
  for (const std::string challenge : {"Basic realm=\"a\"", "Digest realm=\"a\""}) {
    const std::string scheme = challenge.substr(0, challenge.find(' '));
    // The right password is accepted and remembered first, which must not affect the wrong one, as
    // it makes a different visitor.
    EXPECT_TRUE(Visit("http://a.test/", challenge));
    // The second round again starts without credentials, which shows that a rejected answer was
    // not stored.
    for (int i = 0; i < 2; ++i) {
      log.clear();
      EXPECT_FALSE(Visit("http://a.test/", challenge, "wrong"));
      EXPECT_THAT(log, ElementsAre("/ ", "/ " + scheme));
    }
    DigestStore::Reset();
  }
}

}  // namespace
}  // namespace net
