// Proxies that requests can go through. An address with "https:" is spoken to through TLS.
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

  // Prepares a fresh connection to the proxy for this request. False: the proxy asked who we are and hung up; the same
  // call on a new connection answers it.
  virtual bool Connect(const std::shared_ptr<Stream>& stream, const HttpRequestPtr& request) = 0;
  virtual bool HasTunnel(const Uri& target) const = 0;  // then the proxy reads nothing of the request itself
  virtual std::string GetRequestPath(const Uri& target) const = 0;  // as it stands in the request line

  Uri Address;
  std::shared_ptr<net::Credentials> Credentials;
};

class HttpProxy : public Proxy {
 public:
  // A transparent proxy passes plain requests on without a tunnel. Web sockets need one.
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
