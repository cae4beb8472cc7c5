// Logs a hub client in: once before it begins, with everything that it sends, or both.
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

  // When this is true, the client first starts the authentication and waits for one of the two handlers. They are to be
  // called on the thread that pumps the library's updates, at once or at any time later.
  virtual bool IsPreAuthRequired() const { return false; }
  virtual void StartAuthentication(AuthSucceededHandler, AuthFailedHandler) {}

  virtual void PrepareRequest(const HubClient&, HttpRequest&) {}                    // also that of the web socket
  virtual Uri PrepareUri(const HubClient&, const Uri& address) { return address; }  // of the web socket
};

// What each client has at first: once the server has given it an access token, it shows that in every address.
class DefaultHubClientAuthProvider : public HubClientAuthProvider {
 public:
  void PrepareRequest(const HubClient& client, HttpRequest& request) override;
  Uri PrepareUri(const HubClient& client, const Uri& address) override;
};

}  // namespace net
