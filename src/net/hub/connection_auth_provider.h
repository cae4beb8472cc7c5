// Authenticates a hub connection: once before it connects, with each request, or both.
//
//   connection->AuthProvider = std::make_shared<HeaderAuthenticator>("ada", password);
#pragma once

#include <functional>
#include <string>

#include "net/hub/hub_request.h"

namespace net {

using ConnectionAuthSucceededHandler = std::function<void()>;
using ConnectionAuthFailedHandler = std::function<void(const std::string& reason)>;

class ConnectionAuthProvider {
 public:
  virtual ~ConnectionAuthProvider() = default;

  // If true, the connection first calls StartAuthentication and waits for one of the two handlers to be called. This
  // must happen on the thread that pumps the library's updates, immediately or at any later time.
  virtual bool NeedsPreAuthentication() const { return false; }
  virtual void StartAuthentication(ConnectionAuthSucceededHandler, ConnectionAuthFailedHandler) {}

  virtual void PrepareRequest(HttpRequest& request, HubRequestKind kind) = 0;
};

// Adds two headers to each request, X-Auth-User and X-Auth-Key. They are not sent to other servers after a redirect.
class HeaderAuthenticator : public ConnectionAuthProvider {
 public:
  HeaderAuthenticator(std::string firstHeaderValue, std::string secondHeaderValue);

  void PrepareRequest(HttpRequest& request, HubRequestKind kind) override;

 private:
  const std::string _firstHeaderValue;
  const std::string _secondHeaderValue;
};

}  // namespace net
