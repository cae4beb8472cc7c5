// Talks to a server over TCP, using a proxy and TLS if required, and keeps the socket open for the next request.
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

  // For a streamed body, TryLoadAllFromCache and Exchange read only the head, because the caller must not see a
  // response before it is known to be final. StreamBody then reads the body; it returns false if the cached one was
  // damaged.
  ResponseReaderPtr TryLoadAllFromCache(const HttpRequestPtr& request);
  std::exception_ptr SendOut(HttpRequest& request, Stream& stream);
  ResponseReaderPtr Exchange(const HttpRequestPtr& request, bool mayRetry);
  ResponseReaderPtr ExchangeOnKept(const HttpRequestPtr& request, bool mayRetry);
  bool StreamBody(const HttpRequestPtr& request, const ResponseReaderPtr& response);

  // The trust settings that a secure connection was opened with.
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

  void DropLost();  // after the server has closed an idle connection
  bool IsReusable(HttpRequest& request) const;
  void Connect(const HttpRequestPtr& request);
  std::shared_ptr<Stream> OpenProxy(const HttpRequestPtr& request);
  std::shared_ptr<Stream> OpenSocket(HttpRequest& request, const Uri& address);
  std::shared_ptr<Stream> Secure(std::shared_ptr<Stream> stream, const HttpRequestPtr& request);

  bool LoadFromCache(const HttpRequestPtr& request, ResponseReader& notModified);
  void KeepOrClose(const HttpRequest& request, const ResponseReader& response);

  mutable std::mutex _clientLock;  // ShutDown is called from other threads
  std::shared_ptr<TcpSocketClient> _client;
  std::atomic<bool> _isShutDown = false;
  Trust _trust;
  std::shared_ptr<Credentials> _tunnelLogin;  // the credentials used to open the tunnel
  std::shared_ptr<Stream> _stream;            // the socket's, or TLS on top of it
  struct Begun {
    std::exception_ptr sendingError;
    ResponseReaderPtr answer;
  };
  std::optional<Begun> _begun;                        // the part of a request done before its worker started
  bool _isLostSoon = false;                           // some proxies hang up after each response without notice
  TcpSocketClient::Traffic _idleTraffic = {};         // after the last response
  std::optional<engine::TimeSpan> _keepAliveTimeout;  // how long the server keeps idle connections, if announced
};

}  // namespace net
