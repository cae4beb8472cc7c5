#include "net/http/request_work.h"

#include "net/http/cookie_jar.h"
#include "net/http/testing.h"
#include "net/io/testing.h"

namespace net {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

std::string Written(HttpRequest& request) {
  PieceStream stream;
  request.Work().SendOutTo(stream);
  std::string all;
  for (const std::string& piece : stream.Written) all += piece;
  return all;
}

TEST_F(HttpTest, SendsTheCallersHeadersFirstAndAddsTheRest) {
  HttpRequest request(Uri("http://a.test:8080/b c?d"));
  request.AddHeader("X-A", "1");
  request.AddHeader("X-A", "\xc3\xa4");
  request.SetHeader("X-Empty", "");
  request.SetHeader("user-agent", "me");
  request.OnBeforeHeaderSend = [](HttpRequest& r) { r.SetHeader("X-Late", "2"); };
  const std::string expected =
      "GET /b%20c?d HTTP/1.1\r\nX-A: 1\r\nX-A: ä\r\nuser-agent: me\r\nHost: a.test:8080\r\n"
      "Accept-Encoding: gzip, deflate\r\nConnection: keep-alive\r\nTE: identity\r\nContent-Length: 0\r\nX-Late: "
      "2\r\n\r\n";
  EXPECT_EQ(Written(request), expected);
  EXPECT_EQ(Written(request), expected);
}

TEST_F(HttpTest, HeadersCannotBreakOutOfTheirLine) {
  HttpRequest request(Uri("http://a.test"));
  EXPECT_THROW(request.SetHeader("X-A", "1\r\nX-B: 2"), engine::ArgumentError);
  EXPECT_THROW(request.AddHeader("X-A: 1\nX-B", "2"), engine::ArgumentError);
  EXPECT_THROW(request.SetHeader("", "2"), engine::ArgumentError);
  EXPECT_THAT(Written(request), Not(HasSubstr("X-")));
}

TEST_F(HttpTest, SendsTheFormOrTheRawBody) {
  HttpRequest request(Uri("http://a.test"), HttpMethod::Post);
  request.AddField("a", "1 &");
  EXPECT_THAT(Written(request), testing::EndsWith("Content-Length: 9\r\n\r\na=1%20%26"));
  EXPECT_THAT(Written(request), HasSubstr("Content-Type: application/x-www-form-urlencoded"));
  request.RawData = Bytes(5000, 'x');
  EXPECT_THAT(Written(request), testing::EndsWith("Content-Length: 5000\r\n\r\n" + std::string(5000, 'x')));
  EXPECT_EQ(request.Uploaded, 5000);
  EXPECT_TRUE(request.Work().UploadProgressChanged);
}

TEST_F(HttpTest, CookiesOfTheRequestReplaceStoredOnes) {
  CookieJar::Set(std::make_shared<Cookie>("a", "1"), Uri("http://a.test"));
  CookieJar::Set(std::make_shared<Cookie>("b", "1"), Uri("http://a.test"));
  HttpRequest request(Uri("http://a.test"));
  request.Cookies = {std::make_shared<Cookie>("b", "2"), std::make_shared<Cookie>("c", "2")};
  request.Cookies.push_back(std::make_shared<Cookie>("d", "2"));
  request.Cookies.back()->SecureOnly = true;
  EXPECT_THAT(Written(request), HasSubstr("\r\nCookie: a=1; b=2; c=2\r\n"));
  request.CookiesEnabled = false;
  EXPECT_THAT(Written(request), HasSubstr("\r\nCookie: b=2; c=2\r\n"));
}

TEST_F(HttpTest, OptionsCannotChangeWhileTheRequestIsProcessed) {
  HttpRequest request(Uri("http://a.test"), HttpMethod::Post);
  EXPECT_TRUE(request.DisableCache() && request.DisableRetry);
  EXPECT_THROW(request.SetStreamFragmentSize(0), engine::OutOfRangeError);
  request.Work().SetState(RequestState::Queued);
  request.SetKeepAlive(false);
  request.Work().SetState(RequestState::Processing);
  EXPECT_THROW(request.SetKeepAlive(true), engine::InvalidOperationError);
  EXPECT_THROW(request.SetUseStreaming(true), engine::InvalidOperationError);
  EXPECT_FALSE(request.IsKeepAlive());
}

TEST_F(HttpTest, LogsNoSecrets) {
  struct Listener : LibraryLogger {
    LogLevel Level() const override { return LogLevel::All; }
    void SetLevel(LogLevel) override {}
    void Verbose(std::string_view, std::string_view message) override { Add(message); }
    void Information(std::string_view, std::string_view message) override { Add(message); }
    void Warning(std::string_view, std::string_view message) override { Add(message); }
    void Error(std::string_view, std::string_view message) override { Add(message); }
    void Exception(std::string_view, std::string_view message, const std::exception_ptr&) override { Add(message); }
    void Add(std::string_view message) {
      const std::lock_guard guard(lock);
      text.append(message) += "\n";
    }
    std::mutex lock;
    std::string text;
  };
  const auto listener = std::make_shared<Listener>();
  HttpLibraryManager::SetLogger(listener);
  TestServer server([](TestConnection& client) {
    while (client.ReadRequest()) client.Send(Answer(200, "", {"Set-Cookie: a=secret"}));
  });
  for (int i = 0; i < 2; ++i) {
    Get(server.Address() + "/?access_token=secret", [](HttpRequest& r) {
      r.Credentials = std::make_shared<Credentials>(AuthenticationType::Basic, "ada", "secret");
      r.SetHeader("X-Seen", "yes");
    });
  }
  const std::lock_guard guard(listener->lock);
  EXPECT_THAT(listener->text, HasSubstr("X-Seen: yes"));
  EXPECT_THAT(listener->text, Not(HasSubstr("secret")));
  EXPECT_THAT(listener->text, Not(HasSubstr("YWRhOnNlY3JldA")));
}

}  // namespace
}  // namespace net
