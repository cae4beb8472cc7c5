// Authenticates a hub client: once before it connects, with each request, or both.
//
//   client.AuthenticationProvider = std::make_shared<TokenProvider>("https://server.test/token");
#pragma once

#include <functional>
#include <string>

#include "net/http/types.h"
#include "net/hub/types.h"
#include "net/io/uri.h"

namespace net {

using AuthSucceededHandler = std::function<void()>;
using AuthFailedHandler = std::function<void(const std::string& reason)>;

class HubClientAuthProvider {
 public:
  virtual ~HubClientAuthProvider() = default;

  // If true, the client first calls StartAuthentication and waits for one of the two handlers to be called. This must
  // happen on the thread that pumps the library's updates, immediately or at any later time.
  virtual bool IsPreAuthRequired() const { return false; }
  virtual void StartAuthentication(AuthSucceededHandler, AuthFailedHandler) {}

  virtual void PrepareRequest(const HubClient&, HttpRequest&) {}                    // including the web socket's
  virtual Uri PrepareUri(const HubClient&, const Uri& address) { return address; }  // of the web socket
};

// The default provider: adds the access token, once the server has issued one, to every URI.
class DefaultHubClientAuthProvider : public HubClientAuthProvider {
 public:
  void PrepareRequest(const HubClient& client, HttpRequest& request) override;
  Uri PrepareUri(const HubClient& client, const Uri& address) override;
};

}  // namespace net
