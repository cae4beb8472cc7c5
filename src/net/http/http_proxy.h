// Proxies for requests. With an "https:" address, the connection to the proxy itself uses TLS.
//
//   request->Proxy = std::make_shared<HttpProxy>(Uri("http://proxy.test:8080"), credentials, false);
#pragma once

#include "net/http/credentials.h"
#include "net/http/types.h"
#include "net/io/uri.h"

namespace net {

class Proxy {
 public:
  Proxy(Uri address, std::shared_ptr<net::Credentials> credentials);
  virtual ~Proxy() = default;

  // Prepares a new connection to the proxy for this request. False if the proxy demands authentication: the next call,
  // which provides it, needs another new connection, because some proxies never respond to a second request.
  virtual bool Connect(const std::shared_ptr<Stream>& stream, const HttpRequestPtr& request) = 0;
  virtual bool HasTunnel(const Uri& target) const = 0;              // if so, the proxy does not read the request itself
  virtual std::string GetRequestPath(const Uri& target) const = 0;  // for the request line

  Uri Address;
  std::shared_ptr<net::Credentials> Credentials;
};

class HttpProxy : public Proxy {
 public:
  // A transparent proxy forwards plain requests without a tunnel. Web sockets need a tunnel.
  HttpProxy(Uri address, std::shared_ptr<net::Credentials> credentials, bool isTransparent, bool sendWholeUri = true,
            bool nonTransparentForHttps = true);

  bool Connect(const std::shared_ptr<Stream>& stream, const HttpRequestPtr& request) override;
  bool HasTunnel(const Uri& target) const override;
  std::string GetRequestPath(const Uri& target) const override;

  bool IsTransparent;
  bool SendWholeUri;
  bool NonTransparentForHttps;

 private:
  void SendConnect(Stream& stream, HttpRequest& request) const;
};

}  // namespace net
