// Talks to a server over TCP, through a proxy and TLS where needed, and keeps the socket for the next request.
#pragma once

#include <mutex>
#include <optional>

#include "net/http/http_connection_base.h"
#include "net/io/tcp_socket_client.h"

namespace net {

class HttpConnection : public HttpConnectionBase {
 public:
  using HttpConnectionBase::HttpConnectionBase;

  bool IsRemovable() const override;
  void Dispose() override;
  int Socket() const override { return _client ? _client->Descriptor() : -1; }

 protected:
  Outcome WorkerMain(const HttpRequestPtr& request) override;
  bool SendAtOnce(const HttpRequestPtr& request) override;
  bool HasAnswer(const HttpRequestPtr& request) override;
  void ShutDown() override;
  bool IsOpen() const override { return _stream != nullptr; }

 private:
  Outcome Serve(const HttpRequestPtr& request);

  // Where the body streams, these two read the head alone: until it is clear that this answer is the last one, nobody
  // may see it. StreamBody then reads the rest; false when the cache had a damaged one.
  ResponseReaderPtr TryLoadAllFromCache(const HttpRequestPtr& request);
  std::exception_ptr SendOut(HttpRequest& request, Stream& stream);
  ResponseReaderPtr Exchange(const HttpRequestPtr& request, bool mayRetry);
  ResponseReaderPtr ExchangeOnKept(const HttpRequestPtr& request, bool mayRetry);
  bool StreamBody(const HttpRequestPtr& request, const ResponseReaderPtr& response);

  // What a secure connection was opened with.
  struct Trust {
    Trust() = default;
    explicit Trust(const HttpRequest& request);
    bool operator==(const Trust& other) const = default;

    std::shared_ptr<CertificateVerifier> verifier;
    std::shared_ptr<ClientCredentialsProvider> credentials;
    std::vector<std::string> serverNames;
    bool usesLibrary = true;
    bool hasHandlers = false;  // which cannot be compared
  };

  void DropLost();  // the server has hung up on it while nobody asked
  bool IsReusable(HttpRequest& request) const;
  void Connect(const HttpRequestPtr& request);
  std::shared_ptr<Stream> OpenProxy(const HttpRequestPtr& request);
  std::shared_ptr<Stream> OpenSocket(HttpRequest& request, const Uri& address);
  std::shared_ptr<Stream> Secure(std::shared_ptr<Stream> stream, const HttpRequestPtr& request);

  bool LoadFromCache(const HttpRequestPtr& request, ResponseReader& notModified);
  void KeepOrClose(const HttpRequest& request, const ResponseReader& response);

  mutable std::mutex _clientLock;  // ShutDown comes from other threads
  std::shared_ptr<TcpSocketClient> _client;
  std::atomic<bool> _isShutDown = false;
  Trust _trust;
  std::shared_ptr<Credentials> _tunnelLogin;  // who the proxy opened its tunnel for
  std::shared_ptr<Stream> _stream;            // the socket's, or TLS over it
  struct Begun {
    std::exception_ptr sendingError;
    ResponseReaderPtr answer;
  };
  std::optional<Begun> _begun;                        // what was done of a request before its worker began
  bool _isLostSoon = false;                           // some proxies hang up after each answer, and do not say so
  TcpSocketClient::Traffic _idleTraffic = {};         // after the last answer
  std::optional<engine::TimeSpan> _keepAliveTimeout;  // how long the server says it keeps an idle connection
};

}  // namespace net
