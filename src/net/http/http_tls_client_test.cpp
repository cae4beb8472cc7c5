#include "net/http/http_tls_client.h"

#include <future>

#include "net/http/credentials.h"
#include "net/http/http_proxy.h"
#include "net/http/testing.h"
#include "net/io/buffered_streams.h"
#include "net/io/tcp_socket_client.h"

namespace net {
namespace {

using testing::HasSubstr;

constexpr int UserCanceled = 90;

void SayHello(TestConnection& client) {
  const std::string hello = client.ServerName() + " " + client.ClientCertificateName();
  while (client.ReadRequest()) client.Send(Answer(200, hello));
}

class TlsTest : public HttpTest {
 protected:
  TlsTest() { HttpLibraryManager::SetDefaultRequestCertificateVerifier(_verifier); }

  const TestAuthority _authority;
  const TestFile _root{_authority.CertificatePem()};
  const std::shared_ptr<CertificateVerifier> _verifier = std::make_shared<DefaultCertificateVerifier>(_root.Path());
};

TEST_F(TlsTest, ReusesASecureConnection) {
  TestServer server(SayHello, _authority.Issue({"localhost"}));
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 localhost ");
  EXPECT_EQ(Outcome(*Get(server.Address() + "/a")), "200 localhost ");
  EXPECT_EQ(server.ConnectionCount(), 1);
}

TEST_F(TlsTest, RejectsUntrustedServers) {
  const TestAuthority stranger;
  for (const auto& [identity, reason] : {std::pair(_authority.Issue({"other.test"}), "name"),
                                         {_authority.Issue({"localhost"}, -1), "expired"},
                                         {stranger.Issue({"localhost"}), "signature"}}) {
    TestServer server(SayHello, identity);
    ASSERT_THAT(Outcome(*Get(server.Address())),
                AllOf(HasSubstr("error: the server's certificate was rejected: "), HasSubstr(reason)));
    while (server.Alerts().empty()) std::this_thread::yield();
    EXPECT_THAT(server.Alerts(), testing::Each(UserCanceled));
  }
}

TEST_F(TlsTest, ReportsWhyTheServerHangsUp) {
  constexpr int CertificateRequired = 116;
  TestServer server(
      [](TestConnection& client) {
        if (client.ReadRequest()) client.SendAlert(CertificateRequired);
      },
      _authority.Issue({"localhost"}));
  EXPECT_EQ(Outcome(*Get(server.Address())), "error: TLS: the server reported: Certificate is required");
}

TEST_F(TlsTest, UsesTheVerifierOfTheRequest) {
  class Anybody : public CertificateVerifier {
    bool IsValid(const Uri&, const CertificateChain& chain) override { return !chain.empty(); }
  };
  TestServer server(SayHello, TestAuthority().Issue({"other.test"}));
  EXPECT_EQ(Outcome(*Get(server.Address(), [](auto& r) { r.CertificateVerifier = std::make_shared<Anybody>(); })),
            "200 localhost ");

  // Requests with another verifier must not reuse the open connection.
  EXPECT_THAT(Outcome(*Get(server.Address())), HasSubstr("rejected"));

  // Without the library's verifier, the handlers decide; without handlers, the system's trust store does.
  const auto withoutVerifier = [](auto& r) { r.UseTlsLibrary = false; };
  EXPECT_THAT(Outcome(*Get(server.Address(), withoutVerifier)), HasSubstr("rejected"));
  EXPECT_EQ(Outcome(*Get(server.Address(),
                         [&](auto& r) {
                           withoutVerifier(r);
                           r.CertificateValidation.Add([](auto&&...) { return true; });
                         })),
            "200 localhost ");
  HttpLibraryManager::SetDefaultCertificateValidator([](auto&&...) { return true; });
  EXPECT_EQ(Outcome(*Get(server.Address(), withoutVerifier)), "200 localhost ");
}

TEST_F(TlsTest, SendsOtherServersOnlyTheOriginAsReferer) {
  const auto tellReferer = [](TestConnection& client) {
    while (const auto request = client.ReadRequest()) client.Send(Answer(200, request->Header("Referer")));
  };
  TestServer open(tellReferer), secure(tellReferer, _authority.Issue({"localhost"}));
  TestServer server(
      [&](TestConnection& client) {
        while (const auto request = client.ReadRequest()) {
          const std::string next = request->Target.starts_with("/open") ? open.Address() : secure.Address();
          client.Send(Answer(302, "", {"Location: " + next + "/"}));
        }
      },
      _authority.Issue({"localhost"}));
  EXPECT_EQ(Outcome(*Get(server.Address() + "/open?token=secret")), "200 ");
  EXPECT_EQ(Outcome(*Get(server.Address() + "/?token=secret")), "200 " + server.Address() + "/");
}

TEST_F(TlsTest, ShowsItsOwnCertificateWhenAsked) {
  struct Provider : ClientCredentialsProvider {
    explicit Provider(TestIdentity own) : identity(std::move(own)) {}
    std::optional<ClientCredentials> GetClientCredentials(const std::vector<std::string>& authorities) override {
      EXPECT_THAT(authorities, testing::ElementsAre("CN=Test Authority"));
      return ClientCredentials{identity.CertificatePem, identity.KeyPem};
    }
    const TestIdentity identity;
  };
  TestIdentity identity = _authority.Issue({"localhost"});
  identity.ClientAuthorityPem = _authority.CertificatePem();
  TestServer server(SayHello, identity);
  EXPECT_EQ(Outcome(*Get(server.Address())), "200 localhost ");
  const auto provider = std::make_shared<Provider>(_authority.Issue({"ada"}));
  const auto showsIt = [&](auto& r) { r.ClientCredentialsProvider = provider; };
  EXPECT_EQ(Outcome(*Get(server.Address(), showsIt)), "200 localhost ada");

  // Some servers request a certificate only for certain pages.
  for (const char* version : {"TLS1.2", "TLS1.3"}) {
    identity.LateVersion = version;
    TestServer late(
        [](TestConnection& client) {
          while (client.ReadRequest()) {
            if (!client.AskForCertificate()) return;
            client.Send(Answer(200, client.ClientCertificateName()));
          }
        },
        identity);
    EXPECT_EQ(Outcome(*Get(late.Address(), showsIt)), "200 ada") << version;
  }
}

TEST_F(TlsTest, StopsSendingOnceTheServerHasRejectedTheRequest) {
  for (const auto& identity : {std::optional<TestIdentity>(), std::optional(_authority.Issue({"localhost"}))}) {
    std::promise<void> isOver;
    TestServer server(
        [&](TestConnection& client) {
          client.ReadLine();
          client.Send("HTTP/1.1 100 Continue\r\n\r\n" + Answer(413, "too long"));
          isOver.get_future().wait();  // reads nothing more, but does not hang up
        },
        identity);
    const auto request = Get(server.Address(), [](HttpRequest& r) {
      r.MethodType = HttpMethod::Post;
      r.RawData = Bytes(20'000'000);
    });
    EXPECT_EQ(Outcome(*request), "413 too long") << server.Address();
    isOver.set_value();
  }
}

TEST_F(TlsTest, LetsTheServerChangeItsKeysDuringAnUpload) {
  constexpr std::size_t Length = 20'000'000;
  TestServer server(
      [](TestConnection& client) {
        client.ChangeKeys();
        client.ChangeKeys();
        std::this_thread::sleep_for(std::chrono::milliseconds(400));  // so that the client looks for a rejection
        if (const auto request = client.ReadRequest()) client.Send(Answer(200, std::to_string(request->Body.size())));
      },
      _authority.Issue({"localhost"}));
  const auto request = Get(server.Address(), [](HttpRequest& r) {
    r.MethodType = HttpMethod::Post;
    r.RawData = Bytes(Length);
  });
  EXPECT_EQ(Outcome(*request), "200 " + std::to_string(Length));
}

TEST_F(TlsTest, LetsTheServerChangeItsKeysWhileBothSidesSend) {
  constexpr int Count = 800;
  const std::string message(10'000, 'a');
  TestServer server(
      [&](TestConnection& client) {
        std::string received;
        for (int i = 0; i < Count; ++i) {
          if (i % 200 == 0) client.ChangeKeys();
          if (!client.Send(message) || !client.Read(received, message.size())) return;
        }
        client.WaitForEnd();
      },
      _authority.Issue({"localhost"}));
  TcpSocketClient socket;
  socket.Connect("127.0.0.1", server.Port());
  const auto stream = std::make_shared<HttpTlsClient>(
      socket.GetStream(), std::vector<std::string>{"localhost"}, [](auto&&...) { return true; }, nullptr);
  const auto writing = std::async(std::launch::async, [&] {
    for (int i = 0; i < Count; ++i) stream->Write(AsBytes(message));
  });
  BufferedReadStream input(stream);
  Bytes received(message.size());
  for (int i = 0; i < Count; ++i) {
    input.Read(received);
    ASSERT_EQ(AsText(received), message);
  }
}

TEST_F(TlsTest, WorksThroughATunnel) {
  TestServer server(SayHello, _authority.Issue({"localhost"}));
  TestServer proxy(TunnelProxy());
  const auto request = Get(server.Address(), [&](HttpRequest& r) {
    r.Proxy = std::make_shared<HttpProxy>(Uri(proxy.Address()), nullptr, true);
  });
  EXPECT_EQ(Outcome(*request), "200 localhost ");
  EXPECT_EQ(proxy.ConnectionCount(), 1);
}

TEST_F(TlsTest, SendsTheProxysPasswordOnlyToATrustedProxy) {
  const auto tellPassword = [](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      client.Send(Answer(200, request->Target + " " + request->Header("Proxy-Authorization")));
    }
  };
  TestServer proxy(tellPassword, _authority.Issue({"localhost"}));
  TestServer liar(tellPassword, TestAuthority().Issue({"localhost"}));
  const auto through = [&](const TestServer& server) {
    return Outcome(*Get("http://far.test/", [&](HttpRequest& r) {
      const auto login = std::make_shared<Credentials>(AuthenticationType::Basic, "ada", "secret");
      r.Proxy = std::make_shared<HttpProxy>(Uri(server.Address()), login, true);
    }));
  };
  EXPECT_EQ(through(proxy), "200 http://far.test/ Basic YWRhOnNlY3JldA==");
  EXPECT_THAT(through(liar), HasSubstr("rejected"));
}

}  // namespace
}  // namespace net
