// A server for tests: it listens on the loopback address and runs a script for each connection, on a thread of its own.
// It is written independently of the client library, so that the two cannot share a bug.
//
//   TestServer server([](TestConnection& client) {
//     while (const auto request = client.ReadRequest()) client.Send(Answer(200, "hello"));
//   });
//   auto request = std::make_shared<HttpRequest>(Uri(server.Address() + "/a"));
//
// A script may send anything, including late, split or truncated data, and can speak other protocols using Read and
// Send.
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
  std::multimap<std::string, std::string> Headers;  // names as sent
  std::string Body;

  std::string Header(const std::string& name) const;  // the first value, or empty
};

class TestConnection {
 public:
  ~TestConnection();
  TestConnection(const TestConnection&) = delete;

  std::optional<TestRequest> ReadRequest();  // nullopt if the client has disconnected
  bool Read(std::string& target, std::size_t count);
  std::string ReadLine();                                   // without the line ending
  bool Send(std::string_view data);                         // false if the client has disconnected
  void SendPieces(const std::vector<std::string>& pieces);  // each in its own packet
  void WaitForEnd();                                        // until the client closes or the server ends
  void Relay(int port);       // forwards all data in both directions until one side closes
  void SendAlert(int alert);  // a fatal TLS alert
  void BreakOff();            // resets the connection when the script returns, as if the server had crashed
  void HangUp();              // thread-safe; pending reads see the end of the data

  int Number() const { return _number; }      // of the connection, starting at 0
  std::string ServerName() const;             // as announced in TLS
  int Alert() const { return _alert; }        // why the handshake failed, or 0
  std::string ClientCertificateName() const;  // or empty
  bool AskForCertificate();                   // over an established TLS connection
  void ChangeKeys();                          // of both sides, with TLS 1.3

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

// Data to send.
using TestHeaders = std::vector<std::string>;  // "Name: value"
std::string Answer(int status, std::string_view body, const TestHeaders& headers = {});
std::string Chunked(const std::vector<std::string>& chunks);  // including the final one
std::string Gzip(std::string_view text);
std::string Deflate(std::string_view text, bool hasWrapper);

// The text between `start` and the first of the characters in `ends`; empty if `start` does not occur.
std::string Between(const std::string& text, const std::string& start, const std::string& ends);

// A Digest challenge (RFC 2617, qop "auth"), and whether an Authorization header answers it with the right password.
std::string DigestChallenge(const std::string& nonce);
bool IsDigestAnswer(const std::string& authorization, const std::string& method, const std::string& nonce,
                    const std::string& user, const std::string& password);

// Demands authentication, as strict servers and proxies do: each Digest challenge is new and valid for only a few
// responses, and repeated or late ones are rejected. Accepts only "ada" with the password "secret".
class TestGuard {
 public:
  TestGuard(bool wantsDigest, bool isProxy) : _wantsDigest(wantsDigest), _isProxy(isProxy) {}

  // The refusal to send, with this page, or an empty string if the request is accepted.
  std::string Refuse(const TestRequest& request, std::string_view page = "who?");
  int WrongAnswers() const { return _wrongAnswers; }  // with a wrong password, or using a method that was not requested

 private:
  bool Knows(const TestRequest& request, const std::string& authorization);

  const bool _wantsDigest;
  const bool _isProxy;
  std::mutex _lock;
  std::map<std::string, int> _lastCounts;  // by nonce
  std::atomic<int> _wrongAnswers = 0;
};

// A script for a proxy that opens tunnels to the requested port, but always on this machine, whatever the host.
TestServer::Script TunnelProxy(std::function<std::string(const TestRequest&)> refuse = {});

}  // namespace net
