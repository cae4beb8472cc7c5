// A server for tests: it listens on the loopback address and plays a script with everybody who connects, each on a
// thread of its own. It is written apart from the client library, so that the two cannot share a mistake.
//
//   TestServer server([](TestConnection& client) {
//     while (const auto request = client.ReadRequest()) client.Send(Answer(200, "hello"));
//   });
//   auto request = std::make_shared<HttpRequest>(Uri(server.Address() + "/a"));
//
// A script may send anything, late, in pieces or cut short, and speak other protocols over Read and Send.
#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "net/testing/test_certificates.h"

namespace net {

struct TestRequest {
  std::string Method;
  std::string Target;
  std::multimap<std::string, std::string> Headers;  // names as they were sent
  std::string Body;

  std::string Header(const std::string& name) const;  // the first value, or nothing
};

class TestConnection {
 public:
  ~TestConnection();
  TestConnection(const TestConnection&) = delete;

  std::optional<TestRequest> ReadRequest();  // none when the client has gone
  bool Read(std::string& target, std::size_t count);
  std::string ReadLine();                                   // without its end
  bool Send(std::string_view data);                         // false when the client has gone
  void SendPieces(const std::vector<std::string>& pieces);  // each in a packet of its own
  void WaitForEnd();                                        // until the client closes or the server ends
  void Relay(int port);                                     // everything, both ways, until one side ends
  void SendAlert(int alert);                                // a fatal one, through TLS
  void BreakOff();                                          // once the handler returns, as if the server had died
  void HangUp();                                            // from any thread; whoever reads here finds the end

  int Number() const { return _number; }      // of the connection: 0 is the first
  std::string ServerName() const;             // announced through TLS
  int Alert() const { return _alert; }        // why the handshake failed, or 0
  std::string ClientCertificateName() const;  // or nothing
  bool AskForCertificate();                   // through TLS, when the connection is open already

 private:
  friend class TestServer;
  TestConnection(int descriptor, int number);
  bool Secure(const TestIdentity& identity);
  bool Fill();

  const int _descriptor;
  const int _number;
  std::string _received;
  int _alert = 0;
  struct Tls;
  std::unique_ptr<Tls> _tls;
};

class TestServer {
 public:
  using Script = std::function<void(TestConnection&)>;

  explicit TestServer(Script script, std::optional<TestIdentity> identity = std::nullopt);
  ~TestServer();
  TestServer(const TestServer&) = delete;

  int Port() const { return _port; }
  std::string Address() const;  // "http://127.0.0.1:1234"; with TLS "https://localhost:1234"
  int ConnectionCount() const { return _connectionCount; }
  std::vector<int> Alerts() const;  // of failed handshakes

 private:
  void Accept();
  void Serve(TestConnection& connection);

  const Script _script;
  const std::optional<TestIdentity> _identity;
  int _listener;
  int _port = 0;
  std::atomic<int> _connectionCount = 0;

  mutable std::mutex _lock;
  std::vector<int> _alerts;
  bool _hasEnded = false;
  std::list<std::unique_ptr<TestConnection>> _connections;
  std::list<std::thread> _threads;
};

// Texts to send.
using TestHeaders = std::vector<std::string>;  // "Name: value"
std::string Answer(int status, std::string_view body, const TestHeaders& headers = {});
std::string Chunked(const std::vector<std::string>& chunks);  // with its end
std::string Gzip(std::string_view text);
std::string Deflate(std::string_view text, bool hasWrapper);

// What follows `start` in a text, up to one of the `ends`; nothing when it does not occur.
std::string Between(const std::string& text, const std::string& start, const std::string& ends);

// Whether an Authorization header answers this Digest challenge (RFC 2617, quality "auth") with the right password.
std::string DigestChallenge(const std::string& nonce);
bool IsDigestAnswer(const std::string& authorization, const std::string& method, const std::string& nonce,
                    const std::string& user, const std::string& password);

// Asks who comes, as strict servers and proxies do: each Digest question is a new one and stands for a few answers, and
// none of these counts twice or too late. Only "ada" with the password "secret" may pass.
class TestGuard {
 public:
  TestGuard(bool wantsDigest, bool isProxy) : _wantsDigest(wantsDigest), _isProxy(isProxy) {}

  // The question to send, with this page; nothing for who may pass.
  std::string Refuse(const TestRequest& request, std::string_view page = "who?");
  int WrongAnswers() const { return _wrongAnswers; }  // by a wrong password, or in a form that was not asked for

 private:
  bool Knows(const TestRequest& request, const std::string& authorization);

  const bool _wantsDigest;
  const bool _isProxy;
  std::mutex _lock;
  std::map<std::string, int> _lastCounts;  // by nonce
  std::atomic<int> _wrongAnswers = 0;
};

// A script for a proxy that opens tunnels, whatever host is asked for, to the port named there on this machine.
TestServer::Script TunnelProxy(std::function<std::string(const TestRequest&)> refuse = {});

}  // namespace net
